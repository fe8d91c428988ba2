using System.Numerics;
using Kesh.Engine.Input;

namespace Kesh.Engine.Ui.Controls;

/// <summary>
/// A value between two limits, shown by a bar, a handle or both. A slider that isn't interactable is a progress bar.
/// </summary>
public sealed class Slider : Control, IDragged
{
    private float _min;
    private float _max = 1f;
    private float _value;
    private bool _isWhole;
    private bool _isVertical;
    private UiRect? _fill;
    private UiRect? _handle;

    public event Action<float>? Changed;

    public float Min
    {
        get => _min;
        set
        {
            _min = value;
            Take(_value, notify: true);
        }
    }

    public float Max
    {
        get => _max;
        set
        {
            _max = value;
            Take(_value, notify: true);
        }
    }

    /// <summary>Whether the value is rounded to a whole number.</summary>
    public bool IsWhole
    {
        get => _isWhole;
        set
        {
            _isWhole = value;
            Take(_value, notify: true);
        }
    }

    public bool IsVertical
    {
        get => _isVertical;
        set
        {
            _isVertical = value;
            Show();
        }
    }

    public float Value
    {
        get => _value;
        set => Take(value, notify: true);
    }

    /// <summary>The value as a share of the range: 0 at <see cref="Min"/> and 1 at <see cref="Max"/>.</summary>
    public float Share
    {
        get => _max > _min ? (_value - _min) / (_max - _min) : 0f;
        set => Value = _min + ((_max - _min) * value);
    }

    /// <summary>Bar that reaches from the left or lower end of its parent to the value.</summary>
    public UiRect? Fill
    {
        get => _fill;
        set
        {
            _fill = value;
            Show();
        }
    }

    /// <summary>Element that is shown at the value, between the ends of its parent.</summary>
    public UiRect? Handle
    {
        get => _handle;
        set
        {
            _handle = value;
            Show();
        }
    }

    public void SetWithoutNotify(float value) => Take(value, notify: false);

    public override void PointerDown(in PointerEvent pointer) => MoveTo(pointer.Position);

    public bool AcceptsDrag(Vector2 movement) =>
        IsUsable && (movement == Vector2.Zero || Math.Abs(movement.Y) > Math.Abs(movement.X) == _isVertical);

    public void BeginDrag(in PointerEvent pointer)
    {
    }

    public void Drag(in PointerEvent pointer) => MoveTo(pointer.Position);

    public void EndDrag(in PointerEvent pointer)
    {
    }

    protected override void Awake()
    {
        base.Awake();
        Show();
    }

    private void MoveTo(Vector2 screen)
    {
        var track = (_handle ?? _fill)?.Node.Parent?.Rect ?? Node.Rect;
        if (track == null || !IsUsable)
        {
            return;
        }

        var axis = _isVertical ? 1 : 0;
        var box = track.LocalBox;
        Share = (Canvas.ToLocal(track.Node, screen)[axis] - box.Min[axis]) / Math.Max(box.Size[axis], 1e-3f);
    }

    private void Take(float value, bool notify)
    {
        value = float.IsNaN(value) ? _min : Math.Clamp(value, _min, Math.Max(_min, _max));
        value = _isWhole ? MathF.Round(value) : value;
        var isNew = _value != value;
        _value = value;
        Show();
        if (isNew && notify)
        {
            Changed?.Invoke(value);
        }
    }

    private void Show()
    {
        var (share, axis) = (Share, _isVertical ? 1 : 0);
        if (_fill is { } fill)
        {
            var (min, max) = (fill.AnchorMin, fill.AnchorMax);
            (min[axis], max[axis]) = (0f, share);
            (fill.AnchorMin, fill.AnchorMax) = (min, max);
        }

        if (_handle is { } handle)
        {
            var (min, max) = (handle.AnchorMin, handle.AnchorMax);
            min[axis] = max[axis] = share;
            (handle.AnchorMin, handle.AnchorMax) = (min, max);
        }
    }
}
