using Kesh.Client.DevTools;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;

namespace Kesh.Ui.Tool;

/// <summary>Base class of tools that play a part of the game as a new player and take pictures on the way.</summary>
internal abstract class GameSheet(int width, int height, string language) : IDisposable
{
    private readonly PictureSheet _sheet = new();

    protected PaintedGame Painted { get; } = new(width, height, language);

    protected UserInfo User => Painted.User;

    public virtual void Dispose()
    {
        Painted.Dispose();
        _sheet.Dispose();
    }

    protected void Save(string picture) => _sheet.Save(picture);

    protected void Take(string label, float seconds = 1f) => Painted.Take(_sheet, label, seconds);

    protected Window Open(ScreenType screen, object? context = null)
    {
        screen.Open(context);
        Painted.Game.Until(() => screen.IsOpened(), $"{screen}");
        return Window.GetWindow(screen)!;
    }

    protected void Show(ScreenType screen, object? context, string label)
    {
        Open(screen, context);
        Take(label);
        screen.Close();
        Painted.Game.Step(0.3f);
    }

    /// <summary>Runs developers' commands on the home screen.</summary>
    protected void Run(params string[] commands)
    {
        MainMenuTabs.Home.Activate();
        var running = CommandLine.Run(commands);
        Painted.Game.Until(() => running.IsCompleted, commands[0]);
    }
}
