namespace Kesh.Engine.Tweens;

/// <summary>Changes a value from what it is when the tween begins to an end value.</summary>
internal sealed class ValueTween<T>(Func<T> get, Action<T> set, T end, float seconds, Func<T, T, float, T> mix) : Tween
{
    private Ease _ease = Ease.OutQuad;
    private bool _knowsStart;
    private T _start = default!;

    protected override float CycleLength => seconds;

    public override Tween SetEase(Ease ease)
    {
        _ease = ease;
        return this;
    }

    protected override void Pass(float from, float to, bool isSilent)
    {
        if (!_knowsStart)
        {
            _start = get();
            _knowsStart = true;
        }

        // At the end, set exactly the end value, without rounding errors.
        set(to <= 0f && to < from ? _start : to >= seconds ? end : mix(_start, end, _ease.At(Math.Max(to, 0f) / seconds)));
    }
}
