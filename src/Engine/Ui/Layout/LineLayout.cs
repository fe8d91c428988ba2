namespace Kesh.Engine.Ui.Layout;

/// <summary>Arranges children side by side, from left to right.</summary>
public sealed class RowLayout : LineLayout
{
    protected override int Axis => 0;
}

/// <summary>Arranges children one below the other, from top to bottom.</summary>
public sealed class ColumnLayout : LineLayout
{
    protected override int Axis => 1;
}

/// <summary>Arranges children in a single line. By default, they keep their own sizes.</summary>
public abstract class LineLayout : LayoutGroup
{
    private float _spacing;
    private bool _isReversed;
    private bool _controlsWidth;
    private bool _controlsHeight;
    private bool _expandsWidth;
    private bool _expandsHeight;

    public float Spacing
    {
        get => _spacing;
        set => Set(ref _spacing, value);
    }

    /// <summary>Whether the last child comes first.</summary>
    public bool IsReversed
    {
        get => _isReversed;
        set => Set(ref _isReversed, value);
    }

    /// <summary>
    /// If true, the children get the widths that they want, or less if there is too little room. If false, they keep
    /// their own widths.
    /// </summary>
    public bool ControlsWidth
    {
        get => _controlsWidth;
        set => Set(ref _controlsWidth, value);
    }

    public bool ControlsHeight
    {
        get => _controlsHeight;
        set => Set(ref _controlsHeight, value);
    }

    /// <summary>
    /// Whether to distribute spare width. With <see cref="ControlsWidth"/>, the children become wider; without it, the
    /// space around them does. In a column, this has no effect on a child with its own <see cref="UiRect.Wish"/>.
    /// </summary>
    public bool ExpandsWidth
    {
        get => _expandsWidth;
        set => Set(ref _expandsWidth, value);
    }

    public bool ExpandsHeight
    {
        get => _expandsHeight;
        set => Set(ref _expandsHeight, value);
    }

    protected abstract int Axis { get; }

    public override LayoutWish Measure(int axis)
    {
        FindMembers();
        var (min, preferred, flexible) = (0f, 0f, 0f);
        foreach (var child in Members)
        {
            var wish = WishOf(child, axis);
            if (axis == Axis)
            {
                min += wish.Min;
                preferred += wish.Preferred;
                flexible += wish.Flexible;
            }
            else
            {
                min = Math.Max(min, wish.Min);
                preferred = Math.Max(preferred, wish.Preferred);
                flexible = Math.Max(flexible, wish.Flexible);
            }
        }

        var around = Padding.Along(axis) + (axis == Axis ? _spacing * Math.Max(Members.Count - 1, 0) : 0f);
        return new LayoutWish(min + around, preferred + around, flexible);
    }

    protected internal override void Arrange(int axis)
    {
        if (axis == Axis)
        {
            ArrangeAlong(axis, Measure(axis));
        }
        else
        {
            FindMembers();
            ArrangeAcross(axis);
        }
    }

    private void ArrangeAlong(int axis, LayoutWish all)
    {
        var size = Rect.Size[axis];
        var spare = size - all.Preferred;
        var perShare = spare > 0f && all.Flexible > 0f ? spare / all.Flexible : 0f;
        var at = perShare > 0f ? Padding.Before(axis) : StartOf(axis, all.Preferred - Padding.Along(axis));
        var shrink = 1f;
        if (spare < 0f)
        {
            // If there is too little room, the children shrink, but not below their minimum sizes. What still doesn't
            // fit extends beyond the end.
            at = Padding.Before(axis);
            shrink = all.Preferred > all.Min ? Math.Clamp((size - all.Min) / (all.Preferred - all.Min), 0f, 1f) : 1f;
        }

        for (var i = 0; i < Members.Count; i++)
        {
            var child = Members[_isReversed ? Members.Count - 1 - i : i];
            var wish = WishOf(child, axis);
            var length = wish.Min + ((wish.Preferred - wish.Min) * shrink) + (wish.Flexible * perShare);
            Place(child, axis, at, length);
            at += length + _spacing;
        }
    }

    private void ArrangeAcross(int axis)
    {
        var inner = Rect.Size[axis] - Padding.Along(axis);
        foreach (var child in Members)
        {
            var wish = WishOf(child, axis);
            var length = wish.Flexible > 0f ? Math.Max(inner, wish.Min) : Math.Clamp(inner, wish.Min, wish.Preferred);
            Place(child, axis, StartOf(axis, length), length);
        }
    }

    private void Place(UiRect child, int axis, float start, float room)
    {
        if (Controls(axis))
        {
            child.SetAlong(axis, start, room);
            return;
        }

        var length = LengthOf(child, axis);
        var share = axis == 0 ? Align.X : 1f - Align.Y;
        child.SetAlong(axis, start + ((room - length) * share), length);
    }

    private bool Controls(int axis) => axis == 0 ? _controlsWidth : _controlsHeight;

    private LayoutWish WishOf(UiRect child, int axis)
    {
        var expands = axis == 0 ? _expandsWidth : _expandsHeight;
        if (!Controls(axis))
        {
            var length = LengthOf(child, axis);
            return new LayoutWish(length, length, expands ? 1f : 0f);
        }

        var wish = LayoutWish.Of(child, axis);
        return expands && (axis == Axis || float.IsNaN(child.Wish[axis])) ? wish with { Flexible = Math.Max(wish.Flexible, 1f) } : wish;
    }

    /// <summary>
    /// Returns the length of a child. If the child has a <see cref="ContentFit"/>, this is the length that it will get
    /// after this layout.
    /// </summary>
    private float LengthOf(UiRect child, int axis) =>
        child.Fit is { } fit && fit.Fits(axis) ? LayoutWish.Of(child, axis).Preferred : child.Size[axis];
}
