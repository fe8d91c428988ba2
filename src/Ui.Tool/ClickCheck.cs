using System.Numerics;
using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Ui.Tool;

/// <summary>What a click at some point would do, compared with what the player sees there.</summary>
internal enum ClickEffect
{
    /// <summary>Nothing, and nothing there looks as if it would react.</summary>
    None,

    /// <summary>Something reacts.</summary>
    Reacts,

    /// <summary>Something reacts, but it neither lights up under the mouse nor moves when it is pressed.</summary>
    ReactsUnseen,

    /// <summary>Nothing, although the picture there is one that buttons have.</summary>
    LooksAlive,
}

/// <summary>
/// Compares what reacts to clicks with what looks like it. It can't tell whether a handler decides to do nothing.
/// </summary>
/// <remarks>It describes the moment at which it was created. Create another one when the picture has changed.</remarks>
internal sealed class ClickCheck
{
    /// <summary>
    /// Share of the window from which a button counts as its background, which closes something and needs no look.
    /// </summary>
    private const float LeastBackground = 0.4f;

    private readonly Stage _stage;
    private readonly bool _isPreview;
    private readonly List<Image> _buttonPictures;

    /// <param name="isPreview">
    /// Whether the windows are shown without their code. Then all buttons count as useful.
    /// </param>
    public ClickCheck(Stage stage, bool isPreview = false)
    {
        (_stage, _isPreview) = (stage, isPreview);
        var images = new List<Image>();
        stage.Root.GetAllInChildren(images, includeInactive: true);

        // A picture looks like a button if most of the elements that show it are buttons.
        var faces = images.Where(static image => image.Sprite != null).GroupBy(static image => image.Sprite!)
            .Where(static uses => uses.Count(static image => image.Node.Get<Button>() != null) * 2 > uses.Count())
            .Select(static uses => uses.Key).ToHashSet();
        _buttonPictures = images.FindAll(
            image => image.IsRunning && image.Sprite != null && faces.Contains(image.Sprite) && Canvas.Of(image.Node) is { Camera: null }
                && !IsBackground(image.Node));
    }

    /// <param name="point">A point in window pixels, with y up.</param>
    public ClickEffect Test(Vector2 point)
    {
        var top = _stage.Pointers.Top(point);
        if (top?.FindUpwards<IPressed>() is { } pressed && Reacts(pressed))
        {
            return ShowsPress(pressed) || IsBackground(pressed) ? ClickEffect.Reacts : ClickEffect.ReactsUnseen;
        }

        var window = top?.GetInParents<Window>();
        return _buttonPictures.Exists(image => IsSeen(image, point) && IsOn(image) && (window == null || image.Node.GetInParents<Window>() == window))
            ? ClickEffect.LooksAlive
            : ClickEffect.None;
    }

    /// <summary>Whether the wheel would scroll something at this point.</summary>
    public bool Scrolls(Vector2 point) => _stage.Pointers.Top(point)?.FindUpwards<IWheelTurned>() != null;

    private bool Reacts(Node pressed) =>
        pressed.Get<Control>() is { } control ? control.Reacts || (_isPreview && control.IsUsable) : pressed.Get<PointerEvents>() is { HasHandler: true };

    private static bool ShowsPress(Node pressed)
    {
        var pictures = new List<Image>();
        pressed.Get<Button>()?.FindPictures(pictures);
        return pictures.Count > 0 || pressed.Get<Button>() == null || pressed.Get<ButtonAnimation>() != null;
    }

    private bool IsBackground(Node pressed)
    {
        var size = Vector2.Min(pressed.Rect!.WorldBox.Size, _stage.Size) / _stage.Size;
        return size.X * size.Y >= LeastBackground;
    }

    /// <summary>Whether the picture isn't part of a control that is switched off, which looks pale.</summary>
    private static bool IsOn(Image image) => image.Node.GetInParents<Control>() is not { IsUsable: false };

    private static bool IsSeen(Image image, Vector2 point)
    {
        if (!image.Node.Rect!.WorldBox.Contains(point))
        {
            return false;
        }

        for (var node = image.Node; node != null; node = node.Parent)
        {
            if (node.Get<AlphaGroup>() is { Alpha: < 0.1f } || (node.Get<RectMask>() != null && !node.Rect!.WorldBox.Contains(point)))
            {
                return false;
            }
        }

        return true;
    }
}
