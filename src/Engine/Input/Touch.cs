using System.Numerics;

namespace Kesh.Engine.Input;

public enum TouchPhase : byte
{
    Began,
    Moved,
    Ended,
}

/// <summary>State of the first touch, or of the left mouse button, in the current frame.</summary>
/// <param name="Position">Position in window pixels with y up.</param>
public readonly record struct Touch(TouchPhase Phase, Vector2 Position);

/// <summary>
/// Tracks the first touch for the game. It reports one phase per frame, so a tap that begins and ends within a frame
/// takes two frames.
/// </summary>
internal sealed class TouchTracker
{
    private readonly Queue<Touch> _phases = new();
    private readonly HashSet<int> _held = [];
    private int? _pointer;
    private Vector2 _position;

    public Touch? Current { get; private set; }

    /// <summary>Number of touches that have begun so far, including those that aren't reported yet.</summary>
    public int Begun { get; private set; }

    /// <summary>Number of pointers that are pressed now.</summary>
    public int Count => _held.Count;

    public void Take(in InputEvent happened)
    {
        if (happened.Kind == InputKind.PointerDown)
        {
            _held.Add(happened.Pointer);
        }
        else if (happened.Kind is InputKind.PointerUp or InputKind.PointerCancel)
        {
            _held.Remove(happened.Pointer);
        }

        if (happened.Kind == InputKind.PointerDown && _pointer == null)
        {
            _pointer = happened.Pointer;
            Begun++;
            _phases.Enqueue(new Touch(TouchPhase.Began, happened.Position));
        }
        else if (happened.Pointer != _pointer)
        {
            return;
        }
        else if (happened.Kind is InputKind.PointerUp or InputKind.PointerCancel)
        {
            _pointer = null;
            _phases.Enqueue(new Touch(TouchPhase.Ended, happened.Position));
        }

        if (happened.Kind <= InputKind.PointerCancel)
        {
            _position = happened.Position;
        }
    }

    /// <summary>Called after the frame's input was processed.</summary>
    public void Step()
    {
        if (_phases.TryDequeue(out var next))
        {
            Current = next;
        }
        else
        {
            Current = _pointer == null ? null : new Touch(TouchPhase.Moved, _position);
        }
    }
}
