using System.Numerics;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui.Layout;

/// <summary>Inner margins of a group.</summary>
public readonly record struct Padding(float Left, float Right, float Top, float Bottom)
{
    public Padding(float all)
        : this(all, all, all, all)
    {
    }

    /// <summary>Both margins along an axis together.</summary>
    public float Along(int axis) => axis == 0 ? Left + Right : Top + Bottom;

    /// <summary>The margin from which places along an axis count: left or top.</summary>
    public float Before(int axis) => axis == 0 ? Left : Top;
}

/// <summary>Places the active children of its node. It does so only after something changed.</summary>
public abstract class LayoutGroup : Component, ILayoutSource
{
    private Padding _padding;
    private Vector2 _align = At.TopLeft;

    public Padding Padding
    {
        get => _padding;
        set => Set(ref _padding, value);
    }

    /// <summary>Where the children stand in room that is left over; see <see cref="At"/>.</summary>
    public Vector2 Align
    {
        get => _align;
        set => Set(ref _align, value);
    }

    protected UiRect Rect => Node.Rect ?? throw new InvalidOperationException($"{Node} needs a rectangle for its layout.");

    /// <summary>The children of the present pass, in order.</summary>
    protected List<UiRect> Members { get; } = [];

    protected int Pass => Stage.Layout.Pass;

    public abstract LayoutWish Measure(int axis);

    protected internal abstract void Arrange(int axis);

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

    /// <summary>How far from the left or the top something of this length begins, inside the margins.</summary>
    protected float StartOf(int axis, float length)
    {
        var room = Rect.Size[axis] - Padding.Along(axis) - length;
        return Padding.Before(axis) + (room * (axis == 0 ? _align.X : 1f - _align.Y));
    }
}
