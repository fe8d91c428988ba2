using R3;

namespace Kesh.Client.Meta.Home.Counters;

/// <summary>
/// Changes a value to a new one in a number of steps, so that an amount counts up while icons land on it.
/// </summary>
public sealed class MoneyCounter(ReactiveProperty<int> value)
{
    private int _restValue;
    private int _count;

    /// <summary>Whether all steps are done.</summary>
    public bool IsExpired => _count <= 0;

    /// <summary>
    /// Adds steps and sets the value to reach. If other steps are still to come, the value continues from where it is;
    /// otherwise it starts at <paramref name="startValue"/>.
    /// </summary>
    public void Add(int count, int startValue, int endValue)
    {
        if (IsExpired)
        {
            value.Value = startValue;
        }

        _restValue = endValue - value.Value;
        _count += count;
    }

    /// <summary>Does one step. The last one reaches the final value exactly.</summary>
    public void Tick()
    {
        if (IsExpired)
        {
            return;
        }

        var step = _restValue / _count;
        _restValue -= step;
        _count--;
        value.Value += step;
    }

    public void Reset() => _restValue = _count = 0;
}
