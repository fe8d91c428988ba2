using R3;

namespace Kesh.Core.Events;

/// <summary>
/// A value that notifies all observers of every assignment, even if the value is the same. A new observer gets nothing
/// until the next assignment, unless it subscribes while a value is being delivered.
/// </summary>
public sealed class ReactiveStream<T> : Observable<T>, IDisposable
{
    private ObserverNode<T>? _root;
    private ObserverNode<T>? _last;
    private T _value;
    private bool _isDisposed;

    /// <summary>
    /// Number of running deliveries. There can be several, because an observer can assign another value.
    /// </summary>
    private int _deliveries;

    /// <summary>Subscriptions that ended during a delivery.</summary>
    private readonly List<ObserverNode<T>> _ended = [];

    public ReactiveStream()
        : this(default!)
    {
    }

    public ReactiveStream(T value) => _value = value;

    public T Value
    {
        get => _value;
        set
        {
            _value = value;
            _deliveries++;
            try
            {
                // Next is read after the call, because the handler can add subscriptions.
                for (var node = _root; node != null; node = node.Next)
                {
                    if (node.IsSubscribed)
                    {
                        node.OnNext(value);
                    }
                }
            }
            finally
            {
                EndDelivery();
            }
        }
    }

    internal ObserverNode<T>? First => _root;

    /// <summary>Replaces the value without notifying the observers.</summary>
    internal void Replace(T value) => _value = value;

    /// <summary>Completes all observers in order. Observers that subscribe afterwards are completed at once.</summary>
    public void Dispose()
    {
        if (_isDisposed)
        {
            return;
        }

        _isDisposed = true;
        var node = _root;
        _root = _last = null;
        _deliveries++;
        try
        {
            for (; node != null; node = node.Next)
            {
                if (node.IsSubscribed)
                {
                    node.OnCompleted();
                }
            }
        }
        finally
        {
            EndDelivery();
        }
    }

    public override string ToString() => _value?.ToString() ?? "(null)";

    internal IDisposable Add(ObserverNode<T> node)
    {
        if (_isDisposed)
        {
            node.OnCompleted();
            return Disposable.Empty;
        }

        node.Attach(this, _last);
        _root ??= node;
        _last = node;
        return node;
    }

    /// <summary>
    /// Removes a subscription. Its links to other subscriptions stay until all deliveries have ended, because a
    /// delivery may need them to continue. Then they are cleared, so that they don't keep later subscriptions in
    /// memory.
    /// </summary>
    internal void Remove(ObserverNode<T> node)
    {
        if (node == _root)
        {
            _root = node.Next;
        }

        if (node == _last)
        {
            _last = node.Previous;
        }

        node.Unlink();
        if (_deliveries == 0)
        {
            node.ForgetLinks();
        }
        else
        {
            _ended.Add(node);
        }
    }

    protected override IDisposable SubscribeCore(Observer<T> observer) => Add(new Forward(observer));

    private void EndDelivery()
    {
        if (--_deliveries == 0 && _ended.Count > 0)
        {
            _ended.ForEach(static node => node.ForgetLinks());
            _ended.Clear();
        }
    }

    private sealed class Forward(Observer<T> observer) : ObserverNode<T>
    {
        public override void OnNext(T value) => observer.OnNext(value);

        public override void OnCompleted() => observer.OnCompleted();
    }
}
