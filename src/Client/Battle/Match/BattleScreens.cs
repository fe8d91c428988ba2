using Kesh.Client.Foundation;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Battle.Match;

/// <summary>Screens for whose end a battle waits. Without a window, or a player to close it, it goes on at once.</summary>
public sealed class BattleScreens(GameOptions options)
{
    /// <param name="screen">Raises the callback itself when it has closed.</param>
    /// <param name="context">Holds the callback.</param>
    /// <param name="afterClose">The same callback.</param>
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

    /// <param name="screen">Knows nothing of the callback.</param>
    /// <param name="afterClose">Called when it has closed.</param>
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
