/*
 * Lets a view's state change layout: rectangles, preferred sizes, line layouts and the padding of
 * lists. Each description pairs one target with one value, and Apply writes that value to the
 * target. Only rectangles take a detour: if their node has a ShapedRect, the description is handed
 * to it instead of being applied, and Change stays available for writing the value later. Describe
 * returns a short text about the change and alters nothing.
 */
using System.Numerics;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Layout;
using Kesh.Engine.Ui.Lists;
using static Kesh.Client.Ui.States.RectImpactType;

namespace Kesh.Client.Ui.States;

/// <summary>
/// The names matter, not just the values: RectDescription builds its texts by cutting the first
/// three letters, "Set", from them. Undefined is -1, so the default value of this enum is
/// SetPosition.
/// </summary>
public enum RectImpactType
{
    Undefined = -1, SetPosition, SetSize, SetRotation, SetScale, SetWidth, SetHeight, SetTop, SetBottom, SetLeft, SetRight,
    SetAnchors, SetPivot, ForceRebuildLayout,
}

/// <summary>Changes one property of a rectangle, such as its position or size, or rebuilds its layout.</summary>
/// <param name="value">
/// The new value. Only anchors use all four numbers. A position, for example, uses the first two.
/// </param>
public sealed class RectDescription(UiRect? rect, RectImpactType impact, Vector4 value = default)
    : StateDescription<UiRect>(rect)
{
    public override StateDescriptionTargetType Type => StateDescriptionTargetType.Rect;

    /// <summary>
    /// The change that is applied instead of this one while the game's window is wide; null to apply this one in wide
    /// windows, too.
    /// </summary>
    public RectDescription? Wide { get; init; }

    /// <summary>
    /// The lower anchor for SetAnchors, and the whole value for position, size, scale and pivot.
    /// Changes of a single number read X alone.
    /// </summary>
    private Vector2 First => new(value.X, value.Y);

    /// <summary>
    /// Needed only for SetAnchors, as the upper anchor.
    /// </summary>
    private Vector2 Second => new(value.Z, value.W);

    protected override void Apply(UiRect target, ReferenceView view)
    {
        // A ShapedRect gets the whole description, along with the kind of change, so that it can
        // also reach Wide. Nothing is written to the rectangle here in that case. Without a
        // ShapedRect this value is written at once, whatever Wide holds.
        if (target.Node.Get<ShapedRect>() is { } shaped)
        {
            shaped.Keep(impact, this);
        }
        else
        {
            Change(target);
        }
    }

    /// <summary>Applies this value, whatever the window's shape.</summary>
    internal void Change(UiRect target)
    {
        // Undefined has no case, so it leaves the rectangle as it is.
        switch (impact)
        {
            case SetPosition:
                target.AnchoredPosition = First;
                break;
            case SetSize:
                target.RelativeSize = First;
                break;
            case SetRotation:
                // Rotation is set in world terms, so the parents' rotation doesn't add to it,
                // whereas the scale below is local and combines with that of the parents.
                target.Node.WorldRotation = value.X;
                break;
            case SetScale:
                target.Node.LocalScale = First;
                break;
            case SetWidth:
                // Only one axis changes: a relative size of (100, 40) and an X of 60 give (60,
                // 40). SetHeight also takes its number from X, not from Y.
                target.RelativeSize = target.RelativeSize with { X = value.X };
                break;
            case SetHeight:
                target.RelativeSize = target.RelativeSize with { Y = value.X };
                break;
            case SetTop:
                target.Top = value.X;
                break;
            case SetBottom:
                target.Bottom = value.X;
                break;
            case SetLeft:
                target.Left = value.X;
                break;
            case SetRight:
                target.Right = value.X;
                break;
            case SetAnchors:
                (target.AnchorMin, target.AnchorMax) = (First, Second);
                break;
            case SetPivot:
                target.Pivot = First;
                break;
            case ForceRebuildLayout:
                // Uses no value; it acts on the node and what is laid out there, not on a property
                // of the rectangle.
                target.Node.ForceRebuildLayout();
                break;
        }
    }

    /// <summary>
    /// The slice drops "Set", so SetWidth with an X of 60 reads "set width 60" after the name.
    /// Impacts that use two numbers print First, those that use one print X. A new impact without
    /// the "Set" prefix needs its own arm, as ForceRebuildLayout has.
    /// </summary>
    protected override string Describe() => impact switch
    {
        Undefined => "undefined",
        ForceRebuildLayout => $"{Name} Force Rebuild Layout",
        SetAnchors => $"{Name} set anchors {First} {Second}",
        SetPosition or SetSize or SetScale or SetPivot => $"{Name} set {impact.ToString()[3..].ToLowerInvariant()} {First}",
        _ => $"{Name} set {impact.ToString()[3..].ToLowerInvariant()} {value.X}",
    };
}

public enum LayoutElementImpactType { LayoutElementPreferredWidth, LayoutElementPreferredHeight }

public sealed class LayoutElementDescription(LayoutElement? element, LayoutElementImpactType impact, float value)
    : StateDescription<LayoutElement>(element)
{
    public override StateDescriptionTargetType Type => StateDescriptionTargetType.LayoutElement;

    /// <summary>
    /// Anything but the width counts as the height, both in Apply and in Describe.
    /// </summary>
    private bool IsWidth => impact == LayoutElementImpactType.LayoutElementPreferredWidth;

    protected override void Apply(LayoutElement target, ReferenceView view)
    {
        if (IsWidth)
        {
            target.PreferredWidth = value;
        }
        else
        {
            target.PreferredHeight = value;
        }
    }

    protected override string Describe() => $"{Name} set preferred {(IsWidth ? "width" : "height")} {value}";
}

public enum LayoutGroupImpactType { SetReverseArrangement, BottomPadding }

public sealed class LayoutGroupDescription(LineLayout? group, LayoutGroupImpactType impact, int value)
    : StateDescription<LineLayout>(group)
{
    public override StateDescriptionTargetType Type => StateDescriptionTargetType.LayoutGroup;

    /// <summary>
    /// The meaning of the value depends on the impact: it is an amount for the bottom padding, but
    /// a flag for the arrangement, where 0 means normal order and any other number means reversed.
    /// </summary>
    protected override void Apply(LineLayout target, ReferenceView view)
    {
        if (impact == LayoutGroupImpactType.BottomPadding)
        {
            // Copies the padding with a new bottom, so the other three sides keep their present
            // values.
            target.Padding = target.Padding with { Bottom = value };
        }
        else
        {
            target.IsReversed = value != 0;
        }
    }

    protected override string Describe() => impact == LayoutGroupImpactType.BottomPadding
        ? $"{Name} set bottom padding {value}"
        : $"{Name} set reverse arrangement {value != 0}";
}

public sealed class ScrollerPaddingDescription(ListView? list, Padding padding) : StateDescription<ListView>(list)
{
    public override StateDescriptionTargetType Type => StateDescriptionTargetType.ScrollerPadding;

    /// <summary>
    /// Replaces the padding on all sides, unlike LayoutGroupDescription, which touches only the
    /// bottom.
    /// </summary>
    protected override void Apply(ListView target, ReferenceView view) => target.Padding = padding;

    protected override string Describe() => $"undefined {nameof(StateDescriptionTargetType)}";
}
