using System.Numerics;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Engine.Input;

/// <summary>A pointer from its press to its release. Calls the components that handle it.</summary>
internal sealed class Press
{
    private delegate void Call<in T>(T receiver, in PointerEvent happened);

    private readonly Node _hit;
    private readonly Node? _clicked;
    private readonly Vector2 _start;
    private Node? _pressed;
    private Node? _dragged;
    private Vector2 _position;
    private bool _canOnlyDrag;
    private bool _looksPressed;
    private double _longPressAt;

    /// <param name="hit">The topmost node under the pointer.</param>
    public Press(int pointer, Vector2 start, Node hit, double longPressAt)
    {
        Pointer = pointer;
        _start = _position = start;
        _hit = hit;
        _longPressAt = longPressAt;
        _clicked = hit.FindUpwards<IClicked>();
        _pressed = hit.FindUpwards<IPressed>();
    }

    public int Pointer { get; }

    public Vector2 Position => _position;

    public required float DragDistance { get; init; }

    public bool IsDrag => _dragged != null;

    /// <summary>
    /// Whether the press can still become a click. It can't after a drag, if it has stopped a fast list, or if the
    /// player couldn't see what they pressed.
    /// </summary>
    public bool CanClick => _clicked != null && !IsDrag && !_canOnlyDrag;

    /// <param name="isAccepted">
    /// Whether the player could see what they pressed. If not, only components that handle drags learn of the press.
    /// </param>
    public void Begin(bool isAccepted)
    {
        _canOnlyDrag = !isAccepted;
        Tell<IDragged>(FindDragged(Vector2.Zero), default, (IDragged r, in PointerEvent _) => _canOnlyDrag |= r.Grab());
        if (_canOnlyDrag)
        {
            (_pressed, _longPressAt) = (null, double.PositiveInfinity);
        }

        ShowPress(true);
        Tell<IPressed>(_pressed, default, static (IPressed r, in PointerEvent e) => r.PointerDown(e));
    }

    public void MoveTo(Vector2 position)
    {
        var movement = position - _position;
        _position = position;
        if (_dragged == null && (position - _start).Length() >= DragDistance)
        {
            BeginDrag(position - _start);
        }
        else if (movement != Vector2.Zero)
        {
            Tell<IDragged>(_dragged, movement, static (IDragged r, in PointerEvent e) => r.Drag(e));
        }
    }

    public void Step(double now)
    {
        if (now >= _longPressAt)
        {
            _longPressAt = double.PositiveInfinity;
            Tell<ILongPressed>(_hit.FindUpwards<ILongPressed>(), default, static (ILongPressed r, in PointerEvent e) => r.LongPressed(e));
        }
    }

    /// <summary>Updates whether the node looks pressed.</summary>
    /// <param name="under">The node under the pointer now, or null.</param>
    public void Look(Node? under) => ShowPress(IsDrag || _pressed != _clicked || IsClick(under));

    /// <param name="under">
    /// The node under the pointer now, or null. The press becomes a click only if it began on the same clickable node.
    /// </param>
    public void End(Node? under)
    {
        ReleasePressed();
        if (IsClick(under))
        {
            Tell<IClicked>(_clicked, default, static (IClicked r, in PointerEvent e) => r.Clicked(e));
        }

        Tell<IDragged>(_dragged, default, static (IDragged r, in PointerEvent e) => r.EndDrag(e));
    }

    private bool IsClick(Node? under) => under != null && under.FindUpwards<IClicked>() == _clicked;

    private void ReleasePressed()
    {
        ShowPress(false);
        Tell<IPressed>(_pressed, default, static (IPressed r, in PointerEvent e) => r.PointerUp(e));
    }

    private void ShowPress(bool isPressed)
    {
        if (isPressed != _looksPressed)
        {
            _looksPressed = isPressed;
            Tell<IPressed>(_pressed, default, (IPressed r, in PointerEvent _) => r.ShowPress(_looksPressed));
        }
    }

    private void BeginDrag(Vector2 direction)
    {
        // Several nested nodes may accept drags, such as a scroll area inside another. Choose the innermost one that
        // accepts this direction. If there is none, choose the innermost one that accepts any drag.
        _dragged = FindDragged(direction) ?? FindDragged(Vector2.Zero);
        if (_dragged == null)
        {
            return;
        }

        _longPressAt = double.PositiveInfinity;
        if (_dragged != _pressed)
        {
            ReleasePressed();
            _pressed = null;
        }

        Tell<IDragged>(_dragged, default, static (IDragged r, in PointerEvent e) => r.BeginDrag(e));
        Tell<IDragged>(_dragged, direction, static (IDragged r, in PointerEvent e) => r.Drag(e));
    }

    private Node? FindDragged(Vector2 direction)
    {
        for (var node = _hit; node != null; node = node.Parent)
        {
            foreach (var component in node.ComponentList)
            {
                if (component is IDragged dragged && component.IsRunning && dragged.AcceptsDrag(direction))
                {
                    return node;
                }
            }
        }

        return null;
    }

    private void Tell<T>(Node? receiver, Vector2 movement, Call<T> call)
        where T : class
    {
        if (receiver is not { IsActive: true })
        {
            return;
        }

        var happened = new PointerEvent(Pointer, _position, _start, movement);
        var components = receiver.ComponentList;
        for (var i = 0; i < components.Count; i++)
        {
            if (components[i] is T told && components[i].IsRunning)
            {
                try
                {
                    call(told, happened);
                }
                catch (Exception error)
                {
                    Log.Error($"#app# {told.GetType().Name} on {receiver} failed on a touch", error);
                }
            }
        }
    }
}
