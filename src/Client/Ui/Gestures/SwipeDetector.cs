/*
 * Turns the first finger's track into at most one UiEvent.Swipe per touch. Step drives it: a Began
 * phase resets the track, and later steps follow it until _swipeFailed is set, after which only a
 * new Began starts another attempt. The pointer lock taken with the swipe outlives such a failure
 * and is held until the finger lifts or swiping becomes unavailable.
 */
using System.Numerics;
using Kesh.Client.Ui.Views;
using Kesh.Content.App;
using Kesh.Core.Events;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Gestures;

/// <summary>
/// Recognizes quick sideways movements of the first finger. After that, UI elements ignore the finger, so that lifting
/// it clicks nothing.
/// </summary>
internal sealed class SwipeDetector(Stage stage, AppContext appContext)
{
    /// <summary>The tabs between which the player can swipe.</summary>
    public static readonly ScreenType[] CompatibleScreens = [ScreenType.Bank, ScreenType.Deck, ScreenType.Home];

    private readonly List<Node> _raycastBuffer = [];
    private IDisposable? _lock;
    private bool _swipeFailed;
    private Vector2 _startPosition;
    private Vector2 _lastPosition;
    private Vector2 _lastPositionDelta;
    private double _swipeStartTime;

    public UiSettings? Settings { get; set; }

    public bool IsActive { get; set; } = true;

    public void Step()
    {
        if (Settings == null)
        {
            return;
        }

        if (stage.Pointers.Touch is not { } touch || !IsActive || !CompatibleScreens.Contains(appContext.TopScreen.Value))
        {
            // A finger that is already down when swiping becomes available again stays ignored
            // until it begins a new touch.
            _swipeFailed = true;
            Release();
        }
        else if (touch.Phase == TouchPhase.Began)
        {
            Begin(touch.Position);
        }
        else if (!_swipeFailed)
        {
            Follow(touch, Settings);
        }
        else if (touch.Phase == TouchPhase.Ended)
        {
            Release();
        }
    }

    private void Begin(Vector2 position)
    {
        _swipeFailed = stage.Pointers.IsLocked || stage.Pointers.Top(position)?.GetInParents<SwipeBarrier>() is { IsNeeded: true };
        (_startPosition, _lastPosition, _lastPositionDelta) = (position, position, Vector2.Zero);
        _swipeStartTime = stage.Loop.Clock.Time;
    }

    private void Follow(Touch touch, UiSettings settings)
    {
        // The minimum length is a share of the stage's width: at 0.2 and a width of 1000, the
        // finger must move more than 200. The held lock stops the same touch from raising a second
        // swipe.
        if (MathF.Abs(touch.Position.X - _startPosition.X) > settings.MinSwipeLength * stage.Size.X && _lock == null)
        {
            _lock = stage.Pointers.Lock();
            Streams.Raise(UiEvent.Swipe, new SwipeData(
                touch.Position.X > _startPosition.X ? SwipeDirection.FromLeftToRight : SwipeDirection.FromRightToLeft,
                FindContext(touch.Position)));
        }

        if (touch.Phase != TouchPhase.Ended && IsStillSwipe(touch.Position, settings))
        {
            return;
        }

        _swipeFailed = true;
        if (touch.Phase == TouchPhase.Ended)
        {
            Release();
        }
    }

    private bool IsStillSwipe(Vector2 position, UiSettings settings)
    {
        var movement = position - _lastPosition;
        // Without a previous movement, the current one is compared with itself, so the reversal
        // test below passes. A finger that rests stores a zero movement and gets the same fresh
        // start.
        if (_lastPositionDelta.LengthSquared() < 1e-10f)
        {
            _lastPositionDelta = movement;
        }

        var direction = new Vector2(_lastPositionDelta.X < 0f ? -1f : 1f, 0f);
        // The angle is measured from the horizontal and divided by 90, so a movement of (10, 10)
        // gives 0.5 and a vertical one gives 1. A negative dot product means that the finger has
        // turned back.
        var isValid = stage.Loop.Clock.Time - _swipeStartTime <= settings.MaxSwipeDuration
            && GetAngle(movement, direction) / 90f <= settings.MaxSwipeHorizontalOffset
            && Vector2.Dot(movement, _lastPositionDelta) >= 0f;
        if (isValid)
        {
            (_lastPosition, _lastPositionDelta) = (position, movement);
        }

        return isValid;
    }

    private static float GetAngle(Vector2 a, Vector2 b)
    {
        // A zero movement counts as angle 0 instead of dividing by zero, and the clamp keeps
        // rounding errors from making Acos return NaN.
        var lengths = MathF.Sqrt(a.LengthSquared() * b.LengthSquared());
        return lengths < 1e-15f ? 0f : MathF.Acos(Math.Clamp(Vector2.Dot(a, b) / lengths, -1f, 1f)) * (180f / MathF.PI);
    }

    /// <summary>
    /// Finds out what a swipe at this position changes. The topmost <see cref="SwipableObject"/> there decides. If
    /// there is none, the swipe changes the tab.
    /// </summary>
    private SwipeContext FindContext(Vector2 position)
    {
        _raycastBuffer.Clear();
        stage.Pointers.HitTest(position, _raycastBuffer);
        foreach (var node in _raycastBuffer)
        {
            if (node.GetInParents<SwipableObject>() is { } marked)
            {
                return marked.Context;
            }
        }

        return SwipeContext.Global;
    }

    private void Release()
    {
        _lock?.Dispose();
        _lock = null;
    }
}
