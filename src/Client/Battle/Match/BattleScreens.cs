using Kesh.Client.Foundation;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Battle.Match;

/// <summary>
/// Opens windows that a battle waits for. If a window doesn't exist, or the game runs without a display, the battle
/// continues at once.
/// </summary>
public sealed class BattleScreens(GameOptions options)
{
    /// <param name="screen">Window that calls the callback in <paramref name="context"/> when it has closed.</param>
    /// <param name="context">
    /// Content of the window, with the callback. If the window asks a question but can't open, the first answer is
    /// chosen.
    /// </param>
    /// <param name="afterClose">
    /// The callback that <paramref name="context"/> contains. It is called at once if the window can't open.
    /// </param>
    public void Open(ScreenType screen, object? context, Action afterClose)
    {
        if (HasWindow(screen))
        {
            screen.Open(context);
        }
        else
        {
            (context as IQuestionContext)?.Decide();
            afterClose();
        }
    }

    /// <param name="screen">Window that doesn't call <paramref name="afterClose"/> itself.</param>
    /// <param name="afterClose">Called when the window has closed.</param>
    public void Open(ScreenType screen, Action afterClose)
    {
        if (HasWindow(screen))
        {
            screen.OpenWithOnCloseCallback<Window>(_ => afterClose());
        }
        else
        {
            afterClose();
        }
    }

    private bool HasWindow(ScreenType screen) => !options.IsUnwatched && screen.Exists();
}
