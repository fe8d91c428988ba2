using System.Numerics;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Tweens;

/// <summary>
/// A change of a value over time, or a sequence of such changes. It starts by itself, in the next frame at the latest,
/// unless it has been added to a <see cref="Sequence"/> by then. A running tween allocates nothing.
/// </summary>
public abstract class Tween
{
    /// <summary>
    /// Time of a tween that hasn't started. The first step begins here instead of at 0, so that it also runs the
    /// callbacks of a sequence at time 0.
    /// </summary>
    internal const float BeforeStart = -1f;

    private float _delay;
    private Action? _onUpdate;
    private Action? _onComplete;
    private TaskCompletionSource? _finished;

    /// <summary>
    /// Whether the tween has neither finished nor been killed. In a sequence, a tween finishes only with the whole
    /// sequence.
    /// </summary>
    public bool IsActive { get; private set; } = true;

    /// <summary>
    /// The object that the tween belongs to, for <see cref="TweenRunner.Kill"/>. If it is a node or component,
    /// destroying it ends the tween. For a sequence, set the target of the sequence itself, not of its parts.
    /// </summary>
    public object? Target { get; private set; }

    /// <summary>Length with the delay, in seconds.</summary>
    public float FullLength => _delay + Length;

    /// <summary>
    /// A task that completes when the tween finishes or is killed. In a sequence, a tween finishes only with the whole
    /// sequence.
    /// </summary>
    public Task Finished
    {
        get
        {
            if (!IsActive)
            {
                return _finished?.Task ?? Task.CompletedTask;
            }

            return (_finished ??= new TaskCompletionSource()).Task;
        }
    }

    internal bool IsRealTime { get; private set; }

    internal bool IsPart { get; set; }

    internal bool HasStarted => Time > BeforeStart;

    internal float Time { get; private set; } = BeforeStart;

    /// <summary>Length without the delay, in seconds.</summary>
    protected abstract float Length { get; }

    public static Tween To(Func<float> get, Action<float> set, float end, float seconds) =>
        Start(new ValueTween<float>(get, set, end, seconds, float.Lerp));

    public static Tween To(Func<int> get, Action<int> set, int end, float seconds) =>
        Start(new ValueTween<int>(get, set, end, seconds, static (a, b, t) => (int)Math.Round(a + ((b - (double)a) * t))));

    public static Tween To(Func<Vector2> get, Action<Vector2> set, Vector2 end, float seconds) =>
        Start(new ValueTween<Vector2>(get, set, end, seconds, Vector2.Lerp));

    public static Tween To(Func<Vector3> get, Action<Vector3> set, Vector3 end, float seconds) =>
        Start(new ValueTween<Vector3>(get, set, end, seconds, Vector3.Lerp));

    public static Tween To(Func<Rgba> get, Action<Rgba> set, Rgba end, float seconds) =>
        Start(new ValueTween<Rgba>(get, set, end, seconds, Rgba.Lerp));

    /// <summary>Starts an empty sequence. Add its items at once.</summary>
    public static Sequence Sequence() => Start(new Sequence());

    public Tween SetDelay(float seconds)
    {
        _delay = seconds;
        return this;
    }

    public virtual Tween SetEase(Ease ease) => this;

    /// <summary>
    /// Makes the value return to its start, the given number of times. Each way takes as long as the whole tween did
    /// before. Has no effect on sequences.
    /// </summary>
    public virtual Tween SetRoundTrips(int count) => this;

    public Tween SetTarget(object target)
    {
        Target = target;
        return this;
    }

    /// <summary>
    /// Uses real time, so that the tween continues while the game's time is stopped. Has no effect on parts of a
    /// sequence.
    /// </summary>
    public Tween UseRealTime()
    {
        IsRealTime = true;
        return this;
    }

    /// <summary>Adds a callback that runs after each step of the tween.</summary>
    public Tween OnUpdate(Action action)
    {
        _onUpdate += action;
        return this;
    }

    public Tween OnComplete(Action action)
    {
        _onComplete += action;
        return this;
    }

    /// <summary>
    /// Ends the tween. If <paramref name="complete"/> is true, first sets the end value and calls the completion
    /// callbacks; otherwise the value stays as it is.
    /// </summary>
    public void Kill(bool complete = false)
    {
        if (!IsActive)
        {
            return;
        }

        if (complete)
        {
            GoTo(Time, FullLength);
        }

        End();
    }

    /// <summary>Returns everything to its start value and ends the tween, without callbacks.</summary>
    public void KillAtStart()
    {
        if (IsActive)
        {
            Restore();
            End();
        }
    }

    /// <summary>Advances a tween that isn't part of a sequence.</summary>
    internal void Advance(float seconds)
    {
        var from = Time;
        var to = Math.Max(from, 0f) + seconds;
        Time = to;
        GoTo(from, to);
        if (to >= FullLength)
        {
            End();
        }
    }

    /// <summary>Moves the tween from one time to a later one, and runs its callbacks.</summary>
    internal void GoTo(float from, float to)
    {
        if (!IsActive || to < _delay)
        {
            return;
        }

        var end = FullLength;
        Pass(from - _delay, to < end ? to - _delay : Length);
        _onUpdate?.Invoke();
        if (to >= end && from < end)
        {
            _onComplete?.Invoke();
        }
    }

    /// <summary>Returns everything to its start value.</summary>
    internal abstract void Restore();

    /// <summary>Moves from one time to a later one. Both are without the delay.</summary>
    protected abstract void Pass(float from, float to);

    private static T Start<T>(T tween)
        where T : Tween
    {
        TweenRunner.Current.Add(tween);
        return tween;
    }

    /// <summary>Ends the tween without changing any values.</summary>
    internal virtual void End()
    {
        IsActive = false;
        _finished?.TrySetResult();
    }
}
