using System.Numerics;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Tweens;

/// <summary>
/// Something that changes over time and then ends. It starts by itself in the next update of the frame loop, unless it
/// becomes a part of a <see cref="Sequence"/> before. Running one allocates nothing.
/// </summary>
public abstract class Tween
{
    /// <summary>A moment before the first: so that what lies at time 0 is passed too.</summary>
    internal const float BeforeStart = -1f;

    /// <summary>Shorter passes than this can't repeat: a frame would hold endlessly many.</summary>
    private const float ShortestCycle = 1e-4f;

    private float _delay;
    private int _loops = 1;
    private bool _isYoyo;
    private Action? _onUpdate;
    private Action? _onComplete;
    private TaskCompletionSource? _finished;

    /// <summary>Neither finished nor killed.</summary>
    public bool IsActive { get; private set; } = true;

    /// <summary>Whom it moves, for <see cref="TweenRunner.Kill"/>. A destroyed node or component ends its tweens.</summary>
    public object? Target { get; private set; }

    /// <summary>From the start of its delay to the end of its last loop.</summary>
    public float FullLength => _delay + (_loops < 0 ? float.PositiveInfinity : Math.Max(CycleLength, 0f) * _loops);

    /// <summary>Ends when the tween does, whether completed or killed.</summary>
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

    /// <summary>Seconds of one pass.</summary>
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

    /// <summary>An empty sequence, to be filled in this frame.</summary>
    public static Sequence Sequence() => Start(new Sequence());

    public Tween SetDelay(float seconds)
    {
        _delay = seconds;
        return this;
    }

    /// <param name="count">How often it plays; -1 is for ever.</param>
    /// <param name="yoyo">Every second pass goes backwards.</param>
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

    /// <summary>Goes on while game time stands still.</summary>
    public Tween UseRealTime()
    {
        IsRealTime = true;
        return this;
    }

    /// <summary>Called after every step.</summary>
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

    /// <summary>Ends it, where it is or at its goal. Only the latter counts as completed.</summary>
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
                // The goal of an endless one is the end of the pass that it is in.
                _loops = Math.Max(1, (int)MathF.Ceiling((Time - _delay) / Math.Max(CycleLength, ShortestCycle)));
                end = FullLength;
            }

            GoTo(Time, end, isSilent: false);
        }

        End();
    }

    /// <summary>Ends it with everything where it began, without telling anybody.</summary>
    public void KillAtStart()
    {
        if (HasStarted)
        {
            GoTo(Time, 0f, isSilent: true);
        }

        Kill();
    }

    /// <summary>One step of a tween that runs by itself.</summary>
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
            // Endless ones stay near the start, where time is exact. Two passes, so that yoyo keeps its direction.
            Time = _delay + ((to - _delay) % (2f * CycleLength)) + (2f * CycleLength);
        }
    }

    /// <summary>Goes from one time to another, either way, and lets everything on the way happen.</summary>
    /// <param name="isSilent">Only moves, without telling anybody: the way back before the next loop.</param>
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

    /// <summary>Shows one pass at a time, coming from another one.</summary>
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
            // Passes that lie wholly between two frames show nothing.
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

    /// <summary>Nothing more will happen to it.</summary>
    internal virtual void End()
    {
        IsActive = false;
        _finished?.TrySetResult();
    }
}
