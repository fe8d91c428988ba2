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

    /// <summary>
    /// Components that have learned that the press began. They also learn how it ends, even if they are hidden by then.
    /// </summary>
    private readonly List<IPressed> _pressListeners = [];

    /// <summary>Like <see cref="_pressListeners"/>, but for the drag.</summary>
    private readonly List<IDragged> _dragListeners = [];
    private Node? _pressed;
    private Node? _dragged;
    private Vector2 _position;
    private bool _canOnlyDrag;
    private bool _looksPressed;
    private bool _isOver;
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
        Tell(FindDragged(Vector2.Zero), (IDragged r, in PointerEvent _) => _canOnlyDrag |= r.Grab());
        if (_canOnlyDrag)
        {
            (_pressed, _longPressAt) = (null, double.PositiveInfinity);
        }

        _looksPressed = true;
        TellBeginning(_pressed, _pressListeners, static (IPressed r, in PointerEvent e) =>
        {
            r.ShowPress(true);
            r.PointerDown(e);
        });
    }

    /// <summary>
    /// Called when a click on a node gets another meaning. A press on it was meant for the previous one, so it can only
    /// become a drag.
    /// </summary>
    public void Renew(Node node)
    {
        if (!IsDrag && _hit.IsUnder(node))
        {
            ReleasePressed();
            (_canOnlyDrag, _pressed, _longPressAt) = (true, null, double.PositiveInfinity);
        }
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
            TellMore(_dragListeners, movement, static (IDragged r, in PointerEvent e) => r.Drag(e));
        }
    }

    public void Step(double now)
    {
        if (now >= _longPressAt)
        {
            _longPressAt = double.PositiveInfinity;
            Tell(_hit.FindUpwards<ILongPressed>(), static (ILongPressed r, in PointerEvent e) => r.LongPressed(e));
        }
    }

    /// <summary>Updates whether the node looks pressed.</summary>
    /// <param name="under">The node under the pointer now, or null.</param>
    public void Look(Node? under) =>
        ShowPress(_pressed is { IsActive: true } && (IsDrag || _pressed != _clicked || IsClick(under)));

    /// <param name="under">
    /// The node under the pointer now, or null. The press becomes a click only if it began on the same clickable node.
    /// </param>
    public void End(Node? under)
    {
        _isOver = true;
        ReleasePressed();
        if (IsClick(under))
        {
            Tell(_clicked, static (IClicked r, in PointerEvent e) => r.Clicked(e));
        }

        TellEnd(_dragListeners, static (IDragged r, in PointerEvent e) => r.EndDrag(e));
    }

    private bool IsClick(Node? under) => under != null && under.FindUpwards<IClicked>() == _clicked;

    private void ReleasePressed()
    {
        ShowPress(false);
        TellEnd(_pressListeners, static (IPressed r, in PointerEvent e) => r.PointerUp(e));
    }

    private void ShowPress(bool isPressed)
    {
        if (isPressed != _looksPressed)
        {
            _looksPressed = isPressed;
            TellMore(_pressListeners, default, (IPressed r, in PointerEvent _) => r.ShowPress(_looksPressed));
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

        TellBeginning(_dragged, _dragListeners, static (IDragged r, in PointerEvent e) => r.BeginDrag(e));
        TellMore(_dragListeners, direction, static (IDragged r, in PointerEvent e) => r.Drag(e));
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

    /// <summary>Calls the node's running components and adds them to the list.</summary>
    private void TellBeginning<T>(Node? node, List<T> listeners, Call<T> call)
        where T : class => Tell(node, (T receiver, in PointerEvent happened) =>
        {
            // The call of an earlier component may have ended the press, for example by locking the UI.
            if (!_isOver)
            {
                listeners.Add(receiver);
                call(receiver, happened);
            }
        });

    private void TellMore<T>(List<T> listeners, Vector2 movement, Call<T> call)
        where T : class
    {
        for (var i = 0; i < listeners.Count; i++)
        {
            Tell(listeners[i], movement, call);
        }
    }

    private void TellEnd<T>(List<T> listeners, Call<T> call)
        where T : class
    {
        while (listeners.Count > 0)
        {
            var listener = listeners[0];
            listeners.RemoveAt(0);
            Tell(listener, default, call);
        }
    }

    private void Tell<T>(Node? node, Call<T> call)
        where T : class
    {
        for (var i = 0; i < node?.ComponentList.Count; i++)
        {
            if (node.ComponentList[i] is T receiver && node.ComponentList[i].IsRunning)
            {
                Tell(receiver, default, call);
            }
        }
    }

    private void Tell<T>(T receiver, Vector2 movement, Call<T> call)
        where T : class
    {
        if (receiver is not Component { IsDestroyed: false } component)
        {
            return;
        }

        try
        {
            call(receiver, new PointerEvent(Pointer, _position, _start, movement));
        }
        catch (Exception error)
        {
            Log.Error($"#app# {component.GetType().Name} on {component.Node} failed on a touch", error);
        }
    }
}
