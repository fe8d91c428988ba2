using System.Numerics;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Engine.Ui;

/// <summary>
/// The rectangle of a UI element. Its position and size are relative to two anchors: points of the parent's rectangle,
/// given as shares of the parent's size.
/// </summary>
/// <remarks>The rectangle follows every change of its parent at once. The node's own origin is the pivot.</remarks>
public sealed class UiRect : Component
{
    private Vector2 _anchorMin = At.Center;
    private Vector2 _anchorMax = At.Center;
    private Vector2 _pivot = At.Center;
    private Vector2 _anchoredPosition;
    private Vector2 _relativeSize = new(100f, 100f);
    private Vector2 _size = new(100f, 100f);
    private Vector2 _shownPivot = At.Center;

    /// <summary>Where the rectangle was along an axis before a layout group arranged it; null if none has.</summary>
    private Along? _beforeLayoutX;
    private Along? _beforeLayoutY;

    /// <summary>Raised after the size has changed, for whatever reason.</summary>
    public event Action? SizeChanged;

    public Vector2 AnchorMin
    {
        get => _anchorMin;
        set => Set(ref _anchorMin, value);
    }

    public Vector2 AnchorMax
    {
        get => _anchorMax;
        set => Set(ref _anchorMax, value);
    }

    /// <summary>
    /// The point that <see cref="AnchoredPosition"/> refers to, as a share of the size. Scaling and rotating leave it
    /// in place.
    /// </summary>
    public Vector2 Pivot
    {
        get => _pivot;
        set => Set(ref _pivot, value);
    }

    /// <summary>Position of the pivot relative to the anchors.</summary>
    public Vector2 AnchoredPosition
    {
        get => _anchoredPosition;
        set => Set(ref _anchoredPosition, value);
    }

    /// <summary>How much larger the rectangle is than the area between its anchors.</summary>
    public Vector2 RelativeSize
    {
        get => _relativeSize;
        set
        {
            // A size that is set now replaces the one from before the layout.
            _beforeLayoutX = value.X == _relativeSize.X ? _beforeLayoutX : null;
            _beforeLayoutY = value.Y == _relativeSize.Y ? _beforeLayoutY : null;
            Set(ref _relativeSize, value);
        }
    }

    /// <summary>Size of the rectangle. Setting it keeps the anchors.</summary>
    public Vector2 Size
    {
        get => _size;
        set => RelativeSize += value - _size;
    }

    /// <summary>Position of the bottom left corner relative to the lower anchor.</summary>
    public Vector2 OffsetMin
    {
        get => _anchoredPosition - (_relativeSize * _pivot);
        set => SetOffsets(value, OffsetMax);
    }

    /// <summary>Position of the top right corner relative to the upper anchor.</summary>
    public Vector2 OffsetMax
    {
        get => _anchoredPosition + (_relativeSize * (Vector2.One - _pivot));
        set => SetOffsets(OffsetMin, value);
    }

    /// <summary>
    /// Distance of the left edge from the left anchor. A positive value moves the edge inwards, as for the other three
    /// edges.
    /// </summary>
    public float Left
    {
        get => OffsetMin.X;
        set => OffsetMin = OffsetMin with { X = value };
    }

    public float Bottom
    {
        get => OffsetMin.Y;
        set => OffsetMin = OffsetMin with { Y = value };
    }

    public float Right
    {
        get => -OffsetMax.X;
        set => OffsetMax = OffsetMax with { X = -value };
    }

    public float Top
    {
        get => -OffsetMax.Y;
        set => OffsetMax = OffsetMax with { Y = -value };
    }

    /// <summary>The rectangle in the node's own units, relative to the pivot.</summary>
    public Box LocalBox => new(-_pivot * _size, (Vector2.One - _pivot) * _size);

    /// <summary>The bounding box of the rectangle, in world units.</summary>
    public Box WorldBox => LocalBox.Transform(Node.WorldMatrix);

    /// <summary>The size that the node's components and <see cref="Wish"/> ask for at the current width.</summary>
    public Vector2 PreferredSize => new(LayoutWish.Of(this, 0).Preferred, LayoutWish.Of(this, 1).Preferred);

    /// <summary>
    /// The size that the rectangle wants when a layout group or a <see cref="ContentFit"/> measures it. NaN leaves it
    /// to the content.
    /// </summary>
    public Vector2 Wish { get; set; } = new(float.NaN);

    /// <summary>Whether the rectangle keeps the size of <see cref="Wish"/> even if there is too little room.</summary>
    public bool IsWishFirm { get; set; }

    internal LayoutGroup? Group { get; set; }

    internal ContentFit? Fit { get; set; }

    /// <summary>Whether the rectangle is waiting for the stage's layout queue to arrange it.</summary>
    internal bool IsQueued { get; set; }

    /// <summary>Creates a node with a rectangle, as the last child of the parent.</summary>
    public static UiRect Create(string name, Node? parent = null) => new Node(name, parent).Add(new UiRect());

    /// <summary>
    /// Aligns a point of this rectangle, such as its top left corner, with the same point of the parent, and then moves
    /// the rectangle by <paramref name="position"/>.
    /// </summary>
    public UiRect Place(Vector2 at, Vector2 size, Vector2 position = default)
    {
        (_anchorMin, _anchorMax, _pivot, _relativeSize, _anchoredPosition) = (at, at, at, size, position);
        _beforeLayoutX = _beforeLayoutY = null;
        Changed();
        return this;
    }

    /// <summary>Fills the parent's rectangle except for these margins.</summary>
    public UiRect Stretch(float left = 0f, float bottom = 0f, float right = 0f, float top = 0f)
    {
        (_anchorMin, _anchorMax) = (Vector2.Zero, Vector2.One);
        SetOffsets(new Vector2(left, bottom), new Vector2(-right, -top));
        return this;
    }

    /// <summary>
    /// Makes the layout groups that affect this rectangle arrange their elements again before the next drawing.
    /// </summary>
    public void MarkForLayout() => Node.Stage?.Layout.Mark(this);

    /// <summary>Arranges everything from this node down at once.</summary>
    public void RebuildLayout() => Node.Stage?.Layout.Rebuild(this);

    /// <summary>Arranges the outermost layout group that affects this rectangle at once.</summary>
    public void RebuildLayoutAround() => Node.Stage?.Layout.Rebuild(LayoutQueue.RootOf(this) ?? this);

    protected override void OnAttached()
    {
        var position = Node.LocalPosition;
        Follow();
        if (position != Vector2.Zero)
        {
            Node.LocalPosition = position;
        }

        foreach (var child in Node.ChildList)
        {
            child.Rect?.Follow();
        }
    }

    /// <summary>Updates the anchored position after the node's own position was set.</summary>
    internal void KeepLocalPosition() => _anchoredPosition = Node.LocalPosition - AnchorPoint(Node.Parent?.Rect);

    /// <summary>Updates size and position from the parent's rectangle, and then those of the children.</summary>
    internal void Follow()
    {
        var parent = Node.Parent?.Rect;
        Node.SetLocalPosition(AnchorPoint(parent) + _anchoredPosition);
        var size = ((_anchorMax - _anchorMin) * (parent?._size ?? Vector2.Zero)) + _relativeSize;
        var isResized = size != _size;
        if (!isResized && _shownPivot == _pivot)
        {
            return;
        }

        _size = size;
        _shownPivot = _pivot;
        MarkChanged();
        var children = Node.ChildList;
        for (var i = 0; i < children.Count; i++)
        {
            children[i].Rect?.Follow();
        }

        if (isResized)
        {
            if (Group != null || Fit != null)
            {
                Node.Stage?.Layout.MarkResized(this);
            }

            SizeChanged?.Invoke();
        }
    }

    /// <summary>
    /// Sets position and length along one axis, for a layout group. The start is the distance from the left or top
    /// edge.
    /// </summary>
    public void SetAlong(int axis, float start, float length)
    {
        ref var before = ref axis == 0 ? ref _beforeLayoutX : ref _beforeLayoutY;
        before ??= new Along(_anchorMin[axis], _anchorMax[axis], _relativeSize[axis], _anchoredPosition[axis]);
        _anchorMin[axis] = _anchorMax[axis] = axis;
        _relativeSize[axis] = length;
        _anchoredPosition[axis] = axis == 0 ? start + (length * _pivot.X) : -start - (length * (1f - _pivot.Y));
        Follow();
    }

    /// <summary>
    /// Returns the rectangle to the place and size that it had before a layout group arranged it. Keeps a width or
    /// height that was set since then.
    /// </summary>
    internal void LeaveLayout()
    {
        if (_beforeLayoutX is { } x)
        {
            (_anchorMin.X, _anchorMax.X, _relativeSize.X, _anchoredPosition.X) = x;
        }

        if (_beforeLayoutY is { } y)
        {
            (_anchorMin.Y, _anchorMax.Y, _relativeSize.Y, _anchoredPosition.Y) = y;
        }

        _beforeLayoutX = _beforeLayoutY = null;
        Changed();
    }

    internal void SetLength(int axis, float length)
    {
        if (_size[axis] != length)
        {
            _relativeSize[axis] += length - _size[axis];
            Follow();
        }
    }

    internal void SetOffsets(Vector2 min, Vector2 max)
    {
        _relativeSize = max - min;
        _anchoredPosition = min + (_relativeSize * _pivot);
        _beforeLayoutX = _beforeLayoutY = null;
        Changed();
    }

    private Vector2 AnchorPoint(UiRect? parent) => parent == null
        ? Vector2.Zero
        : parent._size * (_anchorMin + ((_anchorMax - _anchorMin) * _pivot) - parent._pivot);

    private void Set(ref Vector2 field, Vector2 value)
    {
        if (field != value)
        {
            field = value;
            Changed();
        }
    }

    private void Changed()
    {
        if (!HasNode)
        {
            return;
        }

        var before = _size;
        Follow();
        if (_size != before)
        {
            MarkForLayout();
        }
    }

    /// <summary>Place and size along one axis.</summary>
    private readonly record struct Along(float AnchorMin, float AnchorMax, float RelativeSize, float Position);
}
