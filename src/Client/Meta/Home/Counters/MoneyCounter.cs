using R3;

namespace Kesh.Client.Meta.Home.Counters;

/// <summary>Moves a shown amount to its final value in steps, one for each flying icon.</summary>
public sealed class MoneyCounter(ReactiveProperty<int> value)
{
    private int _restValue;
    private int _count;

    /// <summary>Whether all steps are done.</summary>
    public bool IsExpired => _count <= 0;

    /// <summary>
    /// Adds steps and sets the final value. If no earlier steps remain, the amount starts at
    /// <paramref name="startValue"/>.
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
