using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Tree;
using System.Numerics;

namespace Kesh.Client.Meta.Home.Tabs;

/// <summary>What all tabs stand before: a picture with the player's castle in the middle.</summary>
[UiScreen(ScreenType.Base)]
public sealed class BaseBackgroundWindow : Window
{
    /// <summary>
    /// Width by height. In wide windows that are narrower, home's panels leave only gaps in the middle, and slivers of the
    /// castle would show there.
    /// </summary>
    private const float LeastAspect = 1.48f;

    /// <summary>
    /// Part of the window's width by which the picture continues to the right of such windows: its middle is behind the deck.
    /// </summary>
    private const float Overhang = 0.6f;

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
        GetObject(ObjectRole.Panel)!.Rect!.AnchorMax = new Vector2(hidesCastle ? 1f + Overhang : 1f, 1f);
    }
}
