using System.Numerics;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Home.Tabs;

/// <summary>
/// The background of all tabs: a picture of a valley with the player's castle in the middle. If there is no room for
/// this castle between the panels of home, the window shows another part of the valley, and home has a smaller castle
/// below its panels.
/// </summary>
[UiScreen(ScreenType.Base)]
public sealed class BaseBackgroundWindow : Window
{
    /// <summary>
    /// Smallest ratio of width to height at which a wide window shows the valley's castle. In narrower ones, the panels
    /// of home would cover parts of it.
    /// </summary>
    private const float LeastAspect = 1.48f;

    /// <summary>
    /// Smallest width of a wide window that shows the valley's castle, in units of the panels. The panels don't shrink
    /// in a small window, but the valley does.
    /// </summary>
    private const float LeastWidth = 1500f;

    /// <summary>
    /// How far the picture extends beyond the window's right and bottom edges to hide the castle, as fractions of the
    /// window's width and height.
    /// </summary>
    private static readonly Vector2 Overhang = new(1.56f, 0.5f);

    private Stage? _stage;
    private bool _isHome = true;

    protected override void OnEnable()
    {
        base.OnEnable();
        _stage = Stage;
        _stage.Resized += PlacePicture;
        PlacePicture();
    }

    protected override void OnDisable()
    {
        _stage!.Resized -= PlacePicture;
        base.OnDisable();
    }

    protected override void OnOpen(object? context)
    {
        SkipDeactivating = true;
        WhileOpened.Add(Streams.Subscribe<MainMenuTabs>(UiEvent.MainMenuTabActivated, tab =>
        {
            _isHome = tab == MainMenuTabs.Home;
            PlacePicture();
        }));
    }

    private void PlacePicture()
    {
        var window = Stage.Size;
        var hidesCastle = WindowShape.IsWide(window) && (window.X < window.Y * LeastAspect || window.X < LeastWidth * Canvas.ReadableIn(Stage));
        var overhang = hidesCastle ? Overhang : Vector2.Zero;
        var picture = GetObject(ObjectRole.Panel)!.Rect!;
        picture.AnchorMin = new Vector2(0f, -overhang.Y);
        picture.AnchorMax = new Vector2(1f + overhang.X, 1f);
        GetObject(ObjectRole.Decor)!.ActiveSelf = hidesCastle && _isHome;
    }
}
