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

    /// <summary>Length of a loop, in seconds, below which the tween plays one loop per frame.</summary>
    private const float ShortestCycle = 1e-4f;

    private float _delay;
    private int _loops = 1;
    private bool _isYoyo;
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

    /// <summary>
    /// Length from the start of the delay to the end of the last loop, in seconds; infinite if the tween loops for
    /// ever.
    /// </summary>
    public float FullLength => _delay + (_loops < 0 ? float.PositiveInfinity : Math.Max(CycleLength, 0f) * _loops);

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

    /// <summary>Length of one loop, in seconds.</summary>
    protected abstract float CycleLength { get; }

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

    /// <param name="count">Number of times the tween plays, at least 1; -1 repeats it for ever.</param>
    /// <param name="yoyo">Whether every second loop plays backwards.</param>
    public Tween SetLoops(int count, bool yoyo = false)
    {
        _loops = count == 0 ? 1 : count;
        _isYoyo = yoyo;
        return this;
    }

    public virtual Tween SetEase(Ease ease) => this;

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
            var end = FullLength;
            if (float.IsInfinity(end))
            {
                // An endless tween ends with its current loop.
                _loops = Math.Max(1, (int)MathF.Ceiling((Time - _delay) / Math.Max(CycleLength, ShortestCycle)));
                end = FullLength;
            }

            GoTo(Time, end, isSilent: false);
        }

        End();
    }

    /// <summary>Returns everything to its start value and ends the tween, without callbacks.</summary>
    public void KillAtStart()
    {
        if (HasStarted)
        {
            GoTo(Time, 0f, isSilent: true);
        }

        Kill();
    }

    /// <summary>Advances a tween that isn't part of a sequence.</summary>
    internal void Advance(float seconds)
    {
        var from = Time;
        var to = Math.Max(from, 0f) + seconds;
        Time = to;
        GoTo(from, to, isSilent: false);
        if (to >= FullLength)
        {
            End();
        }
        else if (_loops < 0 && to - _delay > 4f * CycleLength && CycleLength > ShortestCycle)
        {
            // Keep the time of endless tweens small, because large times are less exact. Remove an even number of
            // loops, so that a tween that plays every second loop backwards keeps its direction.
            Time = _delay + ((to - _delay) % (2f * CycleLength)) + (2f * CycleLength);
        }
    }

    /// <summary>Moves the tween from one time to another, forwards or backwards, and runs its callbacks.</summary>
    /// <param name="isSilent">Whether to change only the values, without callbacks.</param>
    internal void GoTo(float from, float to, bool isSilent)
    {
        var end = FullLength;
        from -= _delay;
        to -= _delay;
        if (!IsActive || (to < 0f && from < 0f))
        {
            return;
        }

        var cycle = CycleLength;
        if (cycle < ShortestCycle)
        {
            Pass(to >= from ? BeforeStart : 1f, to >= from ? cycle : 0f, isSilent);
        }
        else
        {
            GoThroughCycles(from, to, cycle, isSilent);
        }

        if (isSilent)
        {
            return;
        }

        _onUpdate?.Invoke();
        if (to + _delay >= end && from + _delay < end)
        {
            _onComplete?.Invoke();
        }
    }

    /// <summary>Moves from one time to another within a single loop.</summary>
    protected abstract void Pass(float from, float to, bool isSilent);

    private static T Start<T>(T tween)
        where T : Tween
    {
        TweenRunner.Current.Add(tween);
        return tween;
    }

    private void GoThroughCycles(float from, float to, float cycle, bool isSilent)
    {
        var first = CycleAt(from, cycle);
        var last = CycleAt(to, cycle);
        if (first != last)
        {
            // Loops that begin and end between two frames are skipped.
            var isForward = to > from;
            Pass(Local(from, first, cycle), Local(isForward ? float.MaxValue : 0f, first, cycle), isSilent);
            if (!_isYoyo)
            {
                Pass(isForward ? cycle : 0f, isForward ? 0f : cycle, isSilent: true);
            }

            from = isForward ? (last * cycle) + (_isYoyo ? 0f : BeforeStart) : (last + 1) * cycle;
        }

        Pass(Local(from, last, cycle), Local(to, last, cycle), isSilent);
    }

    private int CycleAt(float time, float cycle)
    {
        var index = (int)Math.Max(0f, MathF.Floor(time / cycle));
        return _loops < 0 ? index : Math.Min(index, _loops - 1);
    }

    private float Local(float time, int index, float cycle)
    {
        var local = Math.Min(time - (index * cycle), cycle);
        return _isYoyo && index % 2 == 1 ? cycle - Math.Max(local, 0f) : Math.Max(local, BeforeStart);
    }

    /// <summary>Ends the tween without changing any values.</summary>
    internal virtual void End()
    {
        IsActive = false;
        _finished?.TrySetResult();
    }
}
