using R3;

namespace Kesh.Client.Meta.Home.Counters;

/// <summary>Spreads a difference over a number of hits, so that a figure counts up while icons land on it.</summary>
public sealed class MoneyCounter(ReactiveProperty<int> value)
{
    private int _restValue;
    private int _count;

    /// <summary>No more hits are expected.</summary>
    public bool IsExpired => _count <= 0;

    /// <summary>A run that goes on already keeps the value that shows.</summary>
    public void Add(int count, int startValue, int endValue)
    {
        if (IsExpired)
        {
            value.Value = startValue;
        }

        _restValue = endValue - value.Value;
        _count += count;
    }

    /// <summary>The last hit adds whatever is left.</summary>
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
