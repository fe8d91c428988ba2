using System.Numerics;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Tree;

namespace Kesh.Client.Meta.Home.Tabs;

/// <summary>The background of all tabs: a picture with the player's castle in the middle.</summary>
[UiScreen(ScreenType.Base)]
public sealed class BaseBackgroundWindow : Window
{
    /// <summary>
    /// Smallest ratio of width to height at which a wide window shows the castle. In narrower ones, the panels of home
    /// would cover parts of it.
    /// </summary>
    private const float LeastAspect = 1.48f;

    /// <summary>
    /// How far the picture extends beyond the window's right and bottom edges to hide the castle, as fractions of the
    /// window's width and height.
    /// </summary>
    private static readonly Vector2 Overhang = new(1.36f, 0.444f);

    private Stage? _stage;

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

    protected override void OnOpen(object? context) => SkipDeactivating = true;

    private void PlacePicture()
    {
        var window = Stage.Size;
        var hidesCastle = WindowShape.IsWide(window) && window.X < window.Y * LeastAspect;
        var overhang = hidesCastle ? Overhang : Vector2.Zero;
        var picture = GetObject(ObjectRole.Panel)!.Rect!;
        picture.AnchorMin = new Vector2(0f, -overhang.Y);
        picture.AnchorMax = new Vector2(1f + overhang.X, 1f);
    }
}
