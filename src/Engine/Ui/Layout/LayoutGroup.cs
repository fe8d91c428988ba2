using System.Numerics;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui.Layout;

/// <summary>Margins inside a UI element.</summary>
public readonly record struct Padding(float Left, float Right, float Top, float Bottom)
{
    public Padding(float all)
        : this(all, all, all, all)
    {
    }

    /// <summary>Returns the sum of both margins along an axis.</summary>
    public float Along(int axis) => axis == 0 ? Left + Right : Top + Bottom;

    /// <summary>Returns the margin at the start of an axis, which is left or top.</summary>
    public float Before(int axis) => axis == 0 ? Left : Top;
}

/// <summary>Arranges the active children of its node, for example in a row or a grid.</summary>
public abstract class LayoutGroup : Component, ILayoutSource
{
    private Padding _padding;
    private Vector2 _align = At.TopLeft;

    public Padding Padding
    {
        get => _padding;
        set => Set(ref _padding, value);
    }

    /// <summary>Where the children are if there is spare room; see <see cref="At"/>.</summary>
    public Vector2 Align
    {
        get => _align;
        set => Set(ref _align, value);
    }

    protected UiRect Rect => Node.Rect ?? throw new InvalidOperationException($"{Node} needs a rectangle for its layout.");

    /// <summary>The children that take part in the current layout, in order.</summary>
    protected List<UiRect> Members { get; } = [];

    public abstract LayoutWish Measure(int axis);

    protected internal abstract void Arrange(int axis);

    /// <summary>
    /// Gives the children back the places and sizes that they had before a layout group arranged them. Call this before
    /// another group replaces this one.
    /// </summary>
    public void Release()
    {
        foreach (var child in Node.ChildList)
        {
            child.Rect?.LeaveLayout();
        }
    }

    protected override void OnEnable()
    {
        Rect.Group = this;
        Rect.MarkForLayout();
    }

    protected override void OnDisable()
    {
        if (Node.Rect is { } rect)
        {
            rect.Group = null;
            rect.MarkForLayout();
        }
    }

    protected void Set<T>(ref T field, T value)
    {
        if (!EqualityComparer<T>.Default.Equals(field, value))
        {
            field = value;
            if (IsRunning)
            {
                Rect.MarkForLayout();
            }
        }
    }

    protected void FindMembers()
    {
        Members.Clear();
        foreach (var child in Node.ChildList)
        {
            if (child is { ActiveSelf: true, Rect: { } rect } && child.Get<LayoutElement>() is not { IsIgnored: true, Enabled: true })
            {
                Members.Add(rect);
            }
        }
    }

    /// <summary>Returns the distance from the left or top edge at which children of this total length begin.</summary>
    protected float StartOf(int axis, float length)
    {
        var room = Rect.Size[axis] - Padding.Along(axis) - length;
        return Padding.Before(axis) + (room * (axis == 0 ? _align.X : 1f - _align.Y));
    }
}
