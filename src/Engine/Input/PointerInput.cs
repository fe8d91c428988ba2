using System.Numerics;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Input;

/// <summary>Turns touches and mouse input into presses, clicks and drags of UI elements.</summary>
public sealed class PointerInput
{
    public const double LongPressSeconds = 0.5;

    /// <summary>Distance that a pointer has to move to start a drag, in points.</summary>
    private const float DragDistance = 10f;

    /// <summary>
    /// Number of frames between checks of what is under a resting pointer. UI elements may move there by themselves.
    /// </summary>
    private const int FramesBetweenLooks = 6;

    private readonly Stage _stage;
    private readonly HitTester _hits;
    private readonly TapSeries _taps;
    private readonly TouchTracker _touch = new();
    private readonly List<Press> _presses = [];
    private int _locks;
    private Node? _hovered;
    private bool _hovers;
    private int _hoverStep;

    internal PointerInput(Stage stage)
    {
        _stage = stage;
        _hits = new HitTester(stage);
        _taps = new TapSeries(stage, _hits);
    }

    /// <summary>
    /// Whether the UI is locked. Only nodes for which <see cref="IsUsable"/> is true can then be touched.
    /// </summary>
    public bool IsLocked => _locks > 0;

    /// <summary>This frame's state of the first touch, or null.</summary>
    public Touch? Touch => _touch.Current;

    /// <summary>
    /// Number of touches that have begun so far. <see cref="Touch"/> may report the latest of them only in one of the
    /// next frames.
    /// </summary>
    public int TouchesBegun => _touch.Begun;

    /// <summary>
    /// Raised when the player presses something, before the press has any effect. If a handler locks the UI, the press
    /// does nothing.
    /// </summary>
    public event Action? Pressing;

    /// <summary>
    /// Raised when the system takes pointers away, for example because the player changes to another window. Handlers
    /// should cancel what the player is dragging; otherwise it is dropped.
    /// </summary>
    public event Action? Interrupted;

    /// <summary>
    /// Raised when the player turns the wheel over an element that neither scrolls nor is inside one that does.
    /// </summary>
    public event Action<Vector2>? WheelUnused;

    /// <summary>Number of pointers that are pressed now. The mouse counts as one.</summary>
    public int TouchCount => _touch.Count;

    /// <summary>Position of the pointer that last moved, was pressed or was released, in window pixels.</summary>
    public Vector2 Position { get; private set; }

    /// <summary>
    /// Cancels all presses and locks the UI until this and all other locks are disposed. <see cref="Touch"/> isn't
    /// affected.
    /// </summary>
    public IDisposable Lock()
    {
        _locks++;
        CancelAll();
        return new OpenLock(this);
    }

    /// <summary>
    /// Call this when a click on a node gets another meaning, for example because a popup opens again with another
    /// question. This keeps presses and quick taps that were meant for the previous question from answering the new
    /// one.
    /// </summary>
    public void Renew(Node node)
    {
        _taps.Renew(node);
        for (var i = _presses.Count - 1; i >= 0 && i < _presses.Count; i--)
        {
            _presses[i].Renew(node);
        }
    }

    public bool IsUsable(Node node) => !IsLocked || node.GetInParents<IAboveLocks>() is { IsAboveLocks: true };

    /// <summary>
    /// Returns the topmost node that catches touches at a point in window pixels, or null. It may be locked.
    /// </summary>
    public Node? Top(Vector2 point) => _hits.Top(point);

    /// <summary>
    /// Finds all nodes that catch touches at a point in window pixels, and adds them to the list, the topmost first.
    /// They may be locked.
    /// </summary>
    public void HitTest(Vector2 point, List<Node> found) => _hits.All(point, found);

    internal void Take(in InputEvent happened)
    {
        _touch.Take(happened);
        if (happened.Kind <= InputKind.PointerCancel)
        {
            Position = happened.Position;
            _hovers = happened.Kind == InputKind.PointerMove && _touch.Count == 0;
            _hoverStep = 0;
        }

        switch (happened.Kind)
        {
            case InputKind.PointerDown:
                Down(happened);
                break;
            case InputKind.PointerMove:
                Find(happened.Pointer)?.MoveTo(happened.Position);
                break;
            case InputKind.PointerUp:
                Up(happened);
                break;
            case InputKind.PointerCancel:
                Interrupted?.Invoke();
                Cancel(happened.Pointer);
                break;
            case InputKind.FocusLost:
                Interrupted?.Invoke();
                CancelAll();
                break;
            case InputKind.Wheel:
                Turn(happened.Position);
                break;
        }
    }

    internal void Step()
    {
        _touch.Step();
        _taps.Step();
        var now = _stage.Loop.Clock.RealTime;
        for (var i = _presses.Count - 1; i >= 0 && i < _presses.Count; i--)
        {
            _presses[i].Step(now);
        }

        if (_hoverStep-- <= 0)
        {
            _hoverStep = FramesBetweenLooks;
            Hover(_hovers && TopUsable(Position) is { } hit ? hit.FindUpwards<IHovered>() : null);
            foreach (var press in _presses)
            {
                press.Look(TopUsable(press.Position));
            }
        }
    }

    private void Hover(Node? node)
    {
        if (node == _hovered)
        {
            return;
        }

        var before = _hovered;
        _hovered = node;
        Tell(before, isOver: false);
        Tell(node, isOver: true);

        static void Tell(Node? receiver, bool isOver)
        {
            foreach (var component in receiver?.ComponentList ?? [])
            {
                if (component is IHovered hovered)
                {
                    if (isOver)
                    {
                        hovered.PointerEntered();
                    }
                    else
                    {
                        hovered.PointerLeft();
                    }
                }
            }
        }
    }

    private void Down(in InputEvent happened)
    {
        // Cancel the pointer's previous press, in case its release was missed.
        Cancel(happened.Pointer);
        var isAccepted = _taps.IsAccepted(happened.Position, _hits.Top(happened.Position));
        Pressing?.Invoke();
        var hit = TopUsable(happened.Position);
        if (_stage.Keyboard.Focused is Component focused && (hit == null || !hit.IsUnder(focused.Node)))
        {
            _stage.Keyboard.Focused = null;
        }

        if (hit != null)
        {
            var press = new Press(happened.Pointer, happened.Position, hit, _stage.Loop.Clock.RealTime + LongPressSeconds)
            {
                DragDistance = DragDistance * _stage.PixelsPerPoint,
            };
            _presses.Add(press);
            press.Begin(isAccepted);
        }
    }

    private void Up(in InputEvent happened)
    {
        if (Find(happened.Pointer) is { } press)
        {
            press.MoveTo(happened.Position);
            _presses.Remove(press);
            if (press.IsDrag)
            {
                _taps.End();
            }

            press.End(press.CanClick ? TopUsable(happened.Position) : null);
        }
    }

    private Node? TopUsable(Vector2 point) => _hits.Top(point) is { } hit && IsUsable(hit) ? hit : null;

    private void Cancel(int pointer)
    {
        if (Find(pointer) is { } press)
        {
            _presses.Remove(press);
            press.End(null);
        }
    }

    private void CancelAll()
    {
        while (_presses.Count > 0)
        {
            Cancel(_presses[^1].Pointer);
        }
    }

    private void Turn(Vector2 steps)
    {
        var isUsed = false;
        for (var node = TopUsable(Position); node != null; node = node.Parent)
        {
            foreach (var component in node.ComponentList)
            {
                if (component is IWheelTurned { } turned && component.IsRunning)
                {
                    if (turned.TurnWheel(steps))
                    {
                        return;
                    }

                    isUsed = true;
                }
            }
        }

        if (!isUsed && !IsLocked)
        {
            WheelUnused?.Invoke(steps);
        }
    }

    private Press? Find(int pointer)
    {
        foreach (var press in _presses)
        {
            if (press.Pointer == pointer)
            {
                return press;
            }
        }

        return null;
    }

    private sealed class OpenLock(PointerInput pointers) : IDisposable
    {
        private bool _isOver;

        public void Dispose()
        {
            pointers._locks -= _isOver ? 0 : 1;
            _isOver = true;
        }
    }
}
