using System.Numerics;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;

namespace Kesh.Engine.Ui.Controls;

/// <summary>
/// Shows a part of its content, which the player moves by dragging or with the wheel. Content that is dragged beyond
/// its end returns. To hide everything outside, add a <see cref="RectMask"/> to the same node.
/// </summary>
public sealed class ScrollArea : Component, IDragged, IWheelTurned, IUpdated
{
    /// <summary>Share of the speed that rolling content still has after a second.</summary>
    private const float Roll = 0.135f;

    private const float SlowestSpeed = 4f;

    /// <summary>
    /// Speed of the content, in canvas units per second, above which a press stops it but can't become a click. Players
    /// can't aim at faster content.
    /// </summary>
    private const float FastestToHit = 100f;

    /// <summary>How quickly content returns from beyond its end. A higher number is faster.</summary>
    private const float Return = 14f;

    /// <summary>How quickly content reaches its place after a turn of the wheel. A higher number is faster.</summary>
    private const float Glide = 18f;

    private UiRect? _content;
    private Vector2 _speed;

    /// <summary>Distance that the content still has to glide after a turn of the wheel, in canvas units.</summary>
    private Vector2 _ahead;

    /// <summary>
    /// Where the content would be if it followed the pointer even beyond its ends. It is a local position, like that of
    /// the content.
    /// </summary>
    private Vector2 _pulledTo;

    /// <summary>Where the content was after the latest movement of the drag.</summary>
    private Vector2 _draggedTo;

    /// <summary>Distance that the content was dragged since the latest frame.</summary>
    private Vector2 _draggedBy;

    /// <summary>Latest position of the dragging pointer, in window pixels.</summary>
    private Vector2 _pointer;
    private bool _isDragged;
    private bool _isMoving;

    /// <summary>Whether the area's size has changed, so that there may be a gap beside the content.</summary>
    private bool _isResized;

    /// <summary>Raised after the area has moved its content.</summary>
    public event Action? Scrolled;

    /// <summary>Raised when the wheel or keys scroll the content, which may still have to glide to its place.</summary>
    public event Action? WheelTurned;

    public bool IsHorizontal { get; set; }

    public bool IsVertical { get; set; } = true;

    /// <summary>Distance for one step of the wheel, in canvas units.</summary>
    public float Sensitivity { get; set; } = 80f;

    /// <summary>The element that moves. It has to be a child of this node.</summary>
    public UiRect? Content
    {
        get => _content;
        set
        {
            if (_content != null)
            {
                _content.SizeChanged -= StayInside;
            }

            _content = value;
            if (value != null)
            {
                value.SizeChanged += StayInside;
            }
        }
    }

    /// <summary>
    /// An animation that scrolls the content to a place. The player can't aim at anything meanwhile, so a press, key or
    /// turn of the wheel only brings the content to that place at once.
    /// </summary>
    public Tween? Slide { get; set; }

    /// <summary>
    /// Speed of dragged or rolling content, in canvas units per second. Setting it ends all other movements.
    /// </summary>
    public Vector2 Speed
    {
        get => _speed;
        set
        {
            _speed = value;
            _ahead = Vector2.Zero;
            _isMoving |= value != Vector2.Zero;
        }
    }

    /// <summary>
    /// The part that is shown: (0, 0) is the bottom left end of the content, and (1, 1) the top right end.
    /// </summary>
    public Vector2 Position
    {
        get => new(PositionOn(0), PositionOn(1));
        set
        {
            var hidden = Hidden;
            var wanted = View.Min - (Vector2.Max(hidden, Vector2.Zero) * value);
            var move = wanted - ContentBox.Min;
            Speed = Vector2.Zero;
            Move(new Vector2(hidden.X > 0f ? move.X : 0f, hidden.Y > 0f ? move.Y : 0f));
        }
    }

    /// <summary>How much of the content is hidden to the left and above, in canvas units.</summary>
    public Vector2 Offset
    {
        get
        {
            if (_content == null)
            {
                return Vector2.Zero;
            }

            var (view, content) = (View, ContentBox);
            return new Vector2(view.Min.X - content.Min.X, content.Max.Y - view.Max.Y);
        }

        set
        {
            var move = Offset - value;
            Speed = Vector2.Zero;
            Move(new Vector2(move.X, -move.Y));
        }
    }

    public bool IsDragged => _isDragged;

    /// <summary>Whether the content is dragged, rolls on or returns from beyond its end.</summary>
    public bool IsMoving => _isMoving;

    /// <summary>How much larger the content is than the area.</summary>
    private Vector2 Hidden => _content == null ? Vector2.Zero : ContentBox.Size - View.Size;

    private Box View => Node.Rect!.LocalBox;

    private Box ContentBox => _content!.LocalBox.Transform(_content.Node.LocalMatrix);

    public bool AcceptsDrag(Vector2 movement)
    {
        if (_content == null || !AlphaGroup.AreInteractable(Node))
        {
            return false;
        }

        return movement == Vector2.Zero
            ? IsHorizontal || IsVertical
            : Math.Abs(movement.X) > Math.Abs(movement.Y) ? IsHorizontal : IsVertical;
    }

    /// <summary>
    /// Scrolls by a distance in canvas units, down or to the right, but not beyond the end of the content.
    /// </summary>
    public void ScrollBy(float units)
    {
        if (EndSlide())
        {
            return;
        }

        var axis = IsVertical ? 1 : 0;
        var offset = Offset;
        offset[axis] = Math.Clamp(offset[axis] + units, 0f, Math.Max(Hidden[axis], 0f));
        Offset = offset;
        WheelTurned?.Invoke();
    }

    /// <summary>Like <see cref="ScrollBy"/>, but the content glides to its place.</summary>
    public void GlideBy(float units)
    {
        var hidden = Math.Max(Hidden[IsVertical ? 1 : 0], 0f);
        units = Math.Clamp(units, -hidden, hidden);
        TryGlide(IsVertical ? new Vector2(0f, units) : new Vector2(-units, 0f));
    }

    /// <summary>
    /// Called when the content is pressed. Stops all its movements, and returns true if it was too fast for the player
    /// to aim at.
    /// </summary>
    public bool Grab()
    {
        if (EndSlide())
        {
            return true;
        }

        // Add the movements that _speed doesn't include: the return from beyond an end, and the glide after a turn of
        // the wheel.
        var wasFlying = !_isDragged && _content != null &&
            (_speed - (Beyond(Vector2.Zero) * Return) + (_ahead * Glide)).Length() > FastestToHit;
        Speed = Vector2.Zero;
        return wasFlying;
    }

    public void BeginDrag(in PointerEvent pointer)
    {
        _isDragged = true;
        _isMoving = true;
        _speed = _ahead = Vector2.Zero;
        _draggedBy = Vector2.Zero;
        _pointer = pointer.Start;
        _pulledTo = _draggedTo = _content!.Node.LocalPosition;
    }

    public void Drag(in PointerEvent pointer)
    {
        if (!_isDragged || _content == null)
        {
            return;
        }

        // Add only this movement of the pointer. If the window has got another size since the previous movement, the
        // layout has moved the content, and the drag continues from there.
        var place = _content.Node.LocalPosition;
        var pulledTo = _pulledTo + place - _draggedTo + Canvas.ToLocal(Node, pointer.Position) - Canvas.ToLocal(Node, _pointer);
        _pulledTo = new Vector2(IsHorizontal ? pulledTo.X : place.X, IsVertical ? pulledTo.Y : place.Y);
        _pointer = pointer.Position;
        var move = _pulledTo - place;
        var beyond = Beyond(move);

        // The further the content is beyond its end, the less it follows the pointer.
        beyond -= new Vector2(Stretch(beyond.X, View.Size.X), Stretch(beyond.Y, View.Size.Y));
        Move(move - beyond);
        _draggedTo = _content.Node.LocalPosition;
        _draggedBy += _draggedTo - place;
    }

    public void EndDrag(in PointerEvent pointer) => _isDragged = false;

    public bool TurnWheel(Vector2 steps)
    {
        if (_content == null || !AlphaGroup.AreInteractable(Node))
        {
            return false;
        }

        // Most wheels turn only up and down. If an area scrolls only sideways, such a turn scrolls it sideways.
        return TryGlide(new Vector2(
            IsHorizontal ? -steps.X + (IsVertical ? 0f : steps.Y) : 0f, IsVertical ? -steps.Y : 0f) * Sensitivity);
    }

    public void Update()
    {
        if (_isResized)
        {
            _isResized = false;
            StayInside();
        }

        if ((!_isMoving && _ahead == Vector2.Zero) || _content == null)
        {
            return;
        }

        var seconds = Stage.Loop.Clock.RealDelta;
        if (seconds <= 0f)
        {
            return;
        }

        if (_ahead != Vector2.Zero)
        {
            // The content may have become shorter in the meantime.
            _ahead -= Beyond(_ahead);
            var step = _ahead.Length() < 0.5f ? _ahead : _ahead * (1f - MathF.Exp(-seconds * Glide));
            _ahead -= step;
            Move(step);
        }

        if (!_isMoving)
        {
            return;
        }

        if (_isDragged)
        {
            // Average the speed over a few frames, so that a single frame without movement before the release doesn't
            // stop the content.
            _speed = Vector2.Lerp(_speed, _draggedBy / seconds, Math.Min(1f, seconds * 10f));
            _draggedBy = Vector2.Zero;
            return;
        }

        var beyond = Beyond(Vector2.Zero);
        var back = -beyond * (1f - MathF.Exp(-seconds * Return));
        _speed *= MathF.Pow(Roll, seconds);
        _speed = new Vector2(Slow(_speed.X, beyond.X), Slow(_speed.Y, beyond.Y));
        var move = (_speed * seconds) + back;
        if (_speed == Vector2.Zero && beyond.Length() < 0.5f)
        {
            move = -beyond;
            _isMoving = false;
        }

        Move(move);

        float Slow(float speed, float over) =>
            Math.Abs(speed) < SlowestSpeed ? 0f : over == 0f ? speed : speed * MathF.Exp(-seconds * Return);
    }

    protected override void Awake()
    {
        // The gaps between rows have to catch touches, too, so that the content can be dragged there.
        if (Node.Get<Graphic>() == null)
        {
            Node.Add(new TouchArea());
        }

        Node.Rect!.SizeChanged += () => _isResized = true;
    }

    protected override void OnDisable()
    {
        _isDragged = false;
        _speed = _ahead = Vector2.Zero;
        StayInside();
    }

    /// <summary>Brings the content to the end of its <see cref="Slide"/>. Returns false if it isn't sliding.</summary>
    private bool EndSlide()
    {
        if (Slide is not { IsActive: true } slide)
        {
            return false;
        }

        Stage.Dissolve.Begin();
        slide.Kill(complete: true);

        // Something else is under the pointer now, so ignore the second click of a double click.
        Stage.Pointers.Renew(Node);
        return true;
    }

    private static float Stretch(float beyond, float size) =>
        Math.Sign(beyond) * (1f - (1f / ((Math.Abs(beyond) * 0.55f / Math.Max(size, 1f)) + 1f))) * size;

    private float PositionOn(int axis)
    {
        var hidden = Hidden[axis];
        return hidden <= 0f ? axis : (View.Min[axis] - ContentBox.Min[axis]) / hidden;
    }

    /// <summary>
    /// Lets the content glide by a distance, in addition to what it still has to glide. Returns false if it is at its
    /// end.
    /// </summary>
    private bool TryGlide(Vector2 by)
    {
        if (EndSlide())
        {
            return true;
        }

        var ahead = _ahead + by;
        ahead -= Beyond(ahead);
        if ((ahead - _ahead).LengthSquared() < 1e-4f)
        {
            return false;
        }

        Speed = Vector2.Zero;
        _ahead = ahead;
        WheelTurned?.Invoke();
        return true;
    }

    private void Move(Vector2 by)
    {
        if (by != Vector2.Zero && _content != null)
        {
            _content.Node.LocalPosition += by;
            Scrolled?.Invoke();
        }
    }

    /// <summary>
    /// Returns how far the content would be beyond its end if it moved by this distance. Content that is smaller than
    /// the area belongs at the left and the top.
    /// </summary>
    private Vector2 Beyond(Vector2 move)
    {
        var (view, content) = (View, ContentBox);
        return new Vector2(
            IsHorizontal ? Gap(view.Min.X, view.Max.X, content.Min.X + move.X, content.Max.X + move.X, false) : 0f,
            IsVertical ? Gap(view.Min.Y, view.Max.Y, content.Min.Y + move.Y, content.Max.Y + move.Y, true) : 0f);

        static float Gap(float low, float high, float min, float max, bool keepsMax)
        {
            if (max - min <= high - low)
            {
                return keepsMax ? max - high : min - low;
            }

            return min > low ? min - low : Math.Min(max - high, 0f);
        }
    }

    private void StayInside()
    {
        if (!_isDragged && _content is { Node.IsDestroyed: false } && Node.Rect != null)
        {
            Move(-Beyond(Vector2.Zero));
        }
    }
}
