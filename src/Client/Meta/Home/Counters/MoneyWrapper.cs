using Kesh.Client.User.Rewards;
using R3;

namespace Kesh.Client.Meta.Home.Counters;

/// <summary>
/// The shown amount of a currency. While icons fly, it doesn't follow the real amount: it changes with each icon that
/// lands.
/// </summary>
public abstract class MoneyWrapper : IDisposable
{
    private readonly ReactiveProperty<int> _value = new(0);
    private readonly ReactiveProperty<int> _outcomeValue = new(0);
    private readonly MoneyCounter _incomeCounter;
    private readonly MoneyCounter _outcomeCounter;
    private readonly IDisposable _disposable;
    private bool _isLock;
    private int _holds;

    protected MoneyWrapper(ReadOnlyReactiveProperty<int> source)
    {
        (_incomeCounter, _outcomeCounter) = (new MoneyCounter(_value), new MoneyCounter(_outcomeValue));
        _disposable = source.Subscribe(OnChange);
    }

    public abstract CurrencyType Currency { get; }

    public ReadOnlyReactiveProperty<int> Value => _value;

    /// <summary>Like <see cref="Value"/>, but changes when an icon leaves its source, not when it lands.</summary>
    public ReadOnlyReactiveProperty<int> OutcomeValue => _outcomeValue;

    /// <summary>The real amount, even while icons fly.</summary>
    public int LastValue { get; private set; }

    /// <summary>Whether the shown amount waits for icons and doesn't follow the real one.</summary>
    public bool IsWaiting => _isLock || _holds > 0;

    /// <summary>
    /// Lets the amount count from one value to the other while icons fly. Until the last icon has landed, changes of
    /// the real amount aren't shown.
    /// </summary>
    /// <param name="count">Number of icons.</param>
    public void Start(int count, int startValue, int endValue)
    {
        _isLock = true;
        _incomeCounter.Add(count, startValue, endValue);
        _outcomeCounter.Add(count, startValue, endValue);
    }

    /// <summary>
    /// Keeps the shown amount as it is until the result is disposed, so that a change of the real amount isn't visible
    /// before its icons fly. If they have started by then, the amount waits for them.
    /// </summary>
    public IDisposable Hold()
    {
        _holds++;
        return Disposable.Create(() =>
        {
            _holds--;
            OnChange(LastValue);
        });
    }

    /// <summary>Called when an icon leaves its source.</summary>
    public void HitOutcome() => _outcomeCounter.Tick();

    /// <summary>Called when an icon lands.</summary>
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
        if (!IsWaiting)
        {
            (_value.Value, _outcomeValue.Value) = (value, value);
        }
    }
}
