/*
 * Turns a virtual touch from a debug event into a pointer press on the stage, and releases it at
 * the same position once its ticks run out.
 */
using Kesh.Core.Events;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Input;

/// <summary>Simulates touches for UI tests. They have the same effect as those of a finger.</summary>
public sealed class InputController : ITickable, IDisposable
{
    /// <summary>Id that no finger or mouse has.</summary>
    private const int VirtualPointer = 1000;

    private readonly Stage _stage;
    private readonly IDisposable _subscription;
    private VirtualTouchInfo? _touch;
    private int _framesLeft;

    public InputController(Stage stage)
    {
        _stage = stage;
        _subscription = Streams.Subscribe<VirtualTouchInfo>(DebugEvent.AddVirtualTouch, Press);
    }

    public void Tick()
    {
        // The count is compared before it drops, so a duration of 2 lifts on the third tick and 0
        // on the first.
        if (_touch != null && _framesLeft-- <= 0)
        {
            Lift();
        }
    }

    public void Dispose()
    {
        // Unsubscribing first keeps a new press from starting after the last lift.
        _subscription.Dispose();
        Lift();
    }

    private void Press(VirtualTouchInfo touch)
    {
        // All touches share one pointer id, so one that is still held must end first.
        Lift();
        (_touch, _framesLeft) = (touch, touch.Duration);
        Send(InputKind.PointerDown, touch);
    }

    private void Lift()
    {
        if (_touch is { } touch)
        {
            _touch = null;
            Send(InputKind.PointerUp, touch);
        }
    }

    private void Send(InputKind kind, VirtualTouchInfo touch) =>
        _stage.Send(new InputEvent(kind, VirtualPointer, touch.ScreenPosition));
}
