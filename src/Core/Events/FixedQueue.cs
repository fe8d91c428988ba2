namespace Kesh.Core.Events;

/// <summary>A queue that drops its oldest items when it exceeds the limit.</summary>
public sealed class FixedQueue<T>(int limit)
{
    private readonly Lock _gate = new();

    public int Limit => limit;

    public Queue<T> Queue { get; } = new();

    public void Enqueue(T item)
    {
        lock (_gate)
        {
            Queue.Enqueue(item);
            while (Queue.Count > limit)
            {
                Queue.Dequeue();
            }
        }
    }

    public void Clear() => Queue.Clear();

    public bool IsFull() => Queue.Count == limit;
}
