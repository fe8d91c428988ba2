using System.Numerics;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Tree;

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
    /// Parts of the window's width and height by which the picture continues to the right of and below such windows. The kettle
    /// is then behind the deck, the castle beyond the right edge, and the animals before it are behind the tabs.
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
