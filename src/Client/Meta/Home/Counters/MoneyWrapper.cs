using Kesh.Client.User.Rewards;
using R3;

namespace Kesh.Client.Meta.Home.Counters;

/// <summary>
/// An amount as the bars show it: the player's, but held back while icons fly and raised with each one that lands.
/// </summary>
public abstract class MoneyWrapper : IDisposable
{
    private readonly ReactiveProperty<int> _value = new(0);
    private readonly ReactiveProperty<int> _outcomeValue = new(0);
    private readonly MoneyCounter _incomeCounter;
    private readonly MoneyCounter _outcomeCounter;
    private readonly IDisposable _disposable;
    private bool _isLock;

    protected MoneyWrapper(ReadOnlyReactiveProperty<int> source)
    {
        (_incomeCounter, _outcomeCounter) = (new MoneyCounter(_value), new MoneyCounter(_outcomeValue));
        _disposable = source.Subscribe(OnChange);
    }

    public abstract CurrencyType Currency { get; }

    public ReadOnlyReactiveProperty<int> Value => _value;

    /// <summary>Counts the icons that leave their source.</summary>
    public ReadOnlyReactiveProperty<int> OutcomeValue => _outcomeValue;

    /// <summary>What the player really has.</summary>
    public int LastValue { get; private set; }

    /// <summary>That many icons begin to fly.</summary>
    public void Start(int count, int startValue, int endValue)
    {
        _isLock = true;
        _incomeCounter.Add(count, startValue, endValue);
        _outcomeCounter.Add(count, startValue, endValue);
    }

    /// <summary>An icon leaves its source.</summary>
    public void HitOutcome() => _outcomeCounter.Tick();

    /// <summary>An icon lands.</summary>
    public void HitIncome()
    {
        _incomeCounter.Tick();
        if (_incomeCounter.IsExpired)
        {
            _incomeCounter.Reset();
            _outcomeCounter.Reset();
            Unlock();
        }
    }

    public void Unlock()
    {
        _isLock = false;
        OnChange(LastValue);
    }

    public virtual void Dispose()
    {
        _disposable.Dispose();
        GC.SuppressFinalize(this);
    }

    private void OnChange(int value)
    {
        LastValue = value;
        if (!_isLock)
        {
            (_value.Value, _outcomeValue.Value) = (value, value);
        }
    }
}
