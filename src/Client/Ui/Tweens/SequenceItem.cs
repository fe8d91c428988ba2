using System.Numerics;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Client.Ui.Tweens;

/// <summary>What a step of a sequence changes.</summary>
public enum AnimType
{
    Delay, ChangeImageAlpha, RectPosY, GroupAlpha, RectPosX, RectWidth, RectHeight, Scale, Top, Anchors, Pivot,

    /// <summary>The horizontal position, in multiples of the element's width.</summary>
    RectWidthPos,
    LayoutElementPreferredWidth, LayoutElementPreferredHeight,
}

/// <summary>A step of a sequence: a change to a UI element, or a delay.</summary>
public sealed class SequenceItem
{
    private Graphic? _picture;
    private AlphaGroup? _group;
    private LayoutElement? _element;

    public AnimType Type { get; init; }

    public float Duration { get; init; }

    /// <summary>The element to change; null for a delay.</summary>
    public Node? Item { get; init; }

    /// <summary>
    /// Value at the start of the step. If it is null, the step starts from the present value, and its speed isn't
    /// constant.
    /// </summary>
    public float? From { get; init; }

    public float To { get; init; }

    /// <summary>The lower left anchor or the pivot.</summary>
    public Vector2 Min { get; init; }

    /// <summary>The upper right anchor.</summary>
    public Vector2 Max { get; init; }

    private UiRect Rect => Item!.Rect!;

    /// <param name="t">Progress of the step, from 0 to 1.</param>
    public void Play(float t)
    {
        if (Item is not { IsDestroyed: false })
        {
            return;
        }

        switch (Type)
        {
            case AnimType.ChangeImageAlpha:
                _picture ??= Item.Get<Graphic>()!;
                _picture.Color = _picture.Color.WithAlpha(Way(_picture.Color.A / 255f));
                break;
            case AnimType.GroupAlpha:
                _group ??= Item.GetOrAdd<AlphaGroup>();
                _group.Alpha = Way(_group.Alpha);
                break;
            case AnimType.RectPosX:
                Rect.AnchoredPosition = Rect.AnchoredPosition with { X = Way(Rect.AnchoredPosition.X) };
                break;
            case AnimType.RectPosY:
                Rect.AnchoredPosition = Rect.AnchoredPosition with { Y = Way(Rect.AnchoredPosition.Y) };
                break;
            case AnimType.RectWidthPos:
                var width = Rect.Size.X;
                var from = From is { } share ? share * width : Rect.AnchoredPosition.X;
                Rect.AnchoredPosition = Rect.AnchoredPosition with { X = from + (((To * width) - from) * t) };
                break;
            case AnimType.RectWidth:
                Rect.RelativeSize = Rect.RelativeSize with { X = Way(Rect.RelativeSize.X) };
                break;
            case AnimType.RectHeight:
                Rect.RelativeSize = Rect.RelativeSize with { Y = Way(Rect.RelativeSize.Y) };
                break;
            case AnimType.Scale:
                Item.LocalScale = new Vector2(Way(Item.LocalScale.X));
                break;
            case AnimType.Top:
                Rect.Top = Way(Rect.Top);
                break;
            case AnimType.Anchors:
                (Rect.AnchorMin, Rect.AnchorMax) = (Min, Max);
                break;
            case AnimType.Pivot:
                Rect.Pivot = Min;
                break;
            case AnimType.LayoutElementPreferredWidth:
                _element ??= Item.GetOrAdd<LayoutElement>();
                _element.PreferredWidth = Way(_element.PreferredWidth ?? Rect.Size.X);
                break;
            case AnimType.LayoutElementPreferredHeight:
                _element ??= Item.GetOrAdd<LayoutElement>();
                _element.PreferredHeight = Way(_element.PreferredHeight ?? Rect.Size.Y);
                break;
        }

        float Way(float now) => (From ?? now) + ((To - (From ?? now)) * t);
    }

    public void ShowFirstFrame() => Play(0f);

    public void ShowLastFrame() => Play(1f);
}
