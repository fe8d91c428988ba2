namespace Kesh.Core.Events;

/// <summary>
/// A subscription to a <see cref="ReactiveStream{T}"/>. The nodes form a list in the order in which they were created.
/// </summary>
internal abstract class ObserverNode<T> : IDisposable
{
    private ReactiveStream<T>? _list;

    public ObserverNode<T>? Previous { get; private set; }

    public ObserverNode<T>? Next { get; private set; }

    public bool IsSubscribed => _list != null;

    public abstract void OnNext(T value);

    public virtual void OnCompleted()
    {
    }

    public void Dispose() => Interlocked.Exchange(ref _list, null)?.Remove(this);

    internal void Attach(ReactiveStream<T> list, ObserverNode<T>? last)
    {
        _list = list;
        Previous = last;
        if (last != null)
        {
            last.Next = this;
        }
    }

    internal void Unlink()
    {
        if (Previous != null)
        {
            Previous.Next = Next;
        }

        if (Next != null)
        {
            Next.Previous = Previous;
        }
    }

    internal void ForgetLinks() => Previous = Next = null;
}
