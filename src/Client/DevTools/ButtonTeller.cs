using Kesh.Client.Foundation;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.DevTools;

/// <summary>
/// Logs where the buttons of the top window are, once they have stopped moving. A script that only reads the log can
/// then press them in any window.
/// </summary>
public sealed class ButtonTeller(AppContext appContext) : Component, IUpdated
{
    private const double RestSeconds = 0.3;

    private string _seen = "";
    private string _told = "";
    private double _next;

    public void Update()
    {
        if (Stage.Loop.Clock.RealTime < _next)
        {
            return;
        }

        _next = Stage.Loop.Clock.RealTime + RestSeconds;
        var places = Describe(appContext.TopScreen.Value);
        if (places == _seen && places != _told)
        {
            Log.Info(_told = places);
        }

        _seen = places;
    }

    /// <summary>
    /// Returns the buttons' positions as shares of the window's size, measured from its bottom left corner.
    /// </summary>
    private string Describe(ScreenType screen)
    {
        var views = new List<ReferenceView>();
        Window.GetWindow(screen)?.Node.GetAllInChildren(views);
        var buttons = views.SelectMany(static view => view.Buttons)
            .Where(static button => button is { IsExported: false, Interactable: true, Button.Node.IsActive: true })
            .Select(button => (button.Role, At: button.Button.Node.Rect!.WorldBox.Center / Stage.Size))
            .Select(static button => FormattableString.Invariant($" {button.Role} {button.At.X:F3} {button.At.Y:F3}"));
        return $"#buttons# {screen}:{string.Concat(buttons)}";
    }
}
