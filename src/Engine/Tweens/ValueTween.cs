namespace Kesh.Engine.Tweens;

/// <summary>Changes a value from what it is when the tween begins to an end value.</summary>
internal sealed class ValueTween<T>(Func<T> get, Action<T> set, T end, float seconds, Func<T, T, float, T> mix) : Tween
{
    private Ease _ease = Ease.OutQuad;
    private bool _knowsStart;
    private T _start = default!;

    /// <summary>Number of ways between start and end: 1, or an even number if the value returns.</summary>
    private int _ways = 1;

    protected override float Length => Math.Max(seconds, 0f) * _ways;

    public override Tween SetEase(Ease ease)
    {
        _ease = ease;
        return this;
    }

    public override Tween SetRoundTrips(int count)
    {
        _ways = 2 * count;
        return this;
    }

    protected override void Pass(float from, float to)
    {
        if (!_knowsStart)
        {
            _start = get();
            _knowsStart = true;
        }

        // Set exactly the last value, without rounding errors.
        if (to >= Length)
        {
            set(_ways == 1 ? end : _start);
            return;
        }

        var share = to / seconds % 2f;
        set(mix(_start, end, _ease.At(share > 1f ? 2f - share : share)));
    }

    internal override void Restore()
    {
        if (_knowsStart)
        {
            set(_start);
        }
    }
}
