/*
 * Splits the events of one enum into two streams, Payloads for records and Bare for plain enum
 * values. Deliver sets a stream's value at once, while Enqueue stores the event until ProcessQueue
 * takes it out. Subscribe adds nodes that compare each value with their own event before calling
 * the action, and the Where methods wrap Payloads in a source that reads and filters for each
 * observer. The constructor registers the channel with Streams.
 */
using R3;

namespace Kesh.Core.Events;

/// <summary>
/// One channel of the event bus. Events without a payload are delivered separately from those with one.
/// </summary>
internal sealed class Channel<TEvent, TRecord> : IQueuedChannel
    where TEvent : struct, Enum
    where TRecord : BaseEvent<TEvent>
{
    /// <summary>
    /// Starting value of Payloads, kept so that ForgetPayload can put it back in place of the last
    /// record.
    /// </summary>
    private readonly TRecord _noRecord;
    private readonly Queue<TRecord> _payloadQueue = new();
    private readonly Queue<TEvent> _bareQueue = new();

    public Channel(TEvent none, TRecord noRecord)
    {
        _noRecord = noRecord;
        (Payloads, Bare) = (new(noRecord), new(none));
        Streams.Registry.Channels.Add(this);
    }

    public ReactiveStream<TRecord> Payloads { get; }

    public ReactiveStream<TEvent> Bare { get; }

    public bool IsQueueEmpty => _payloadQueue.Count == 0 && _bareQueue.Count == 0;

    /// <summary>
    /// Whether any subscriber may want this event with a payload. If not, callers can skip creating the payload.
    /// </summary>
    public bool IsHeard(TEvent e)
    {
        for (var node = Payloads.First; node != null; node = node.Next)
        {
            // A node from a Where method doesn't show its event here, so it counts as interested
            // in all of them. With only a Subscribe to event A, the answer for B is false; after a
            // Where on A, it is true.
            if (node is not PayloadListener listener || Is(listener.Event, e))
            {
                return true;
            }
        }

        return false;
    }

    public void Deliver(TEvent e) => Bare.Value = e;

    public void Deliver(TRecord record) => Payloads.Value = record;

    public void Enqueue(TEvent e) => _bareQueue.Enqueue(e);

    public void Enqueue(TRecord record) => _payloadQueue.Enqueue(record);

    /// <summary>
    /// The order between the two queues isn't kept: a bare event queued before a record is still
    /// delivered after it. Emptying the channel takes as many calls as the longer queue has events,
    /// so three records and one bare event need three.
    /// </summary>
    public void ProcessQueue()
    {
        if (_payloadQueue.TryDequeue(out var record))
        {
            Payloads.Value = record;
        }

        if (_bareQueue.TryDequeue(out var e))
        {
            Bare.Value = e;
        }
    }

    public void ForgetPayload() => Payloads.Replace(_noRecord);

    public IDisposable Subscribe(TEvent e, Action action) => Bare.Add(new BareNode(e, action));

    public IDisposable Subscribe<T>(TEvent e, Action<T> action) => Payloads.Add(new PayloadNode<T>(e, action));

    public IDisposable Subscribe<T1, T2>(TEvent e, Action<T1, T2> action) =>
        Payloads.Add(new TwoPayloadsNode<T1, T2>(e, action));

    public Observable<TEvent> AsObservable(TEvent e) => Bare.Where(value => Is(value, e));

    public Observable<T> Where<T>(TEvent e, Func<T, bool> predicate) =>
        new PayloadSource<T>(Payloads, e, static record => record.Get<T>(), predicate);

    /// <summary>
    /// The first payload isn't passed on, but T1 must still match, because Get looks for a payload
    /// pair of exactly these types.
    /// </summary>
    public Observable<T2> Where<T1, T2>(TEvent e, Func<T2, bool> predicate) =>
        new PayloadSource<T2>(Payloads, e, static record => record.Get<T1, T2>(), predicate);

    public Observable<TRecord> WhereRecord<T>(TEvent e, Func<T, bool> predicate) =>
        new PayloadSource<TRecord>(Payloads, e, static record => record, record => predicate(record.Get<T>()));

    private static bool Is(TEvent a, TEvent b) => EqualityComparer<TEvent>.Default.Equals(a, b);

    private sealed class BareNode(TEvent e, Action action) : ObserverNode<TEvent>
    {
        public override void OnNext(TEvent value)
        {
            if (Is(value, e))
            {
                action();
            }
        }
    }

    /// <summary>A subscription to one event with a payload.</summary>
    private abstract class PayloadListener(TEvent e) : ObserverNode<TRecord>
    {
        public TEvent Event => e;
    }

    private sealed class PayloadNode<T>(TEvent e, Action<T> action) : PayloadListener(e)
    {
        public override void OnNext(TRecord value)
        {
            if (Is(value.Type, Event))
            {
                action(value.Get<T>());
            }
        }
    }

    private sealed class TwoPayloadsNode<T1, T2>(TEvent e, Action<T1, T2> action) : PayloadListener(e)
    {
        public override void OnNext(TRecord value)
        {
            if (Is(value.Type, Event))
            {
                action(value.Get<T1>(), value.Get<T1, T2>());
            }
        }
    }

    private sealed class PayloadSource<T>(
        ReactiveStream<TRecord> records, TEvent e, Func<TRecord, T> read, Func<T, bool> predicate) : Observable<T>
    {
        protected override IDisposable SubscribeCore(Observer<T> observer) => records.Add(new Node(this, observer));

        private bool TryRead(TRecord record, out T data)
        {
            // The event is compared before reading, because records of other events share the
            // stream and Get throws if their payload has another type. The default never reaches
            // the predicate, because the second comparison fails first.
            data = Is(record.Type, e) ? read(record) : default!;
            return Is(record.Type, e) && predicate(data);
        }

        private sealed class Node(PayloadSource<T> source, Observer<T> observer) : ObserverNode<TRecord>
        {
            public override void OnNext(TRecord value)
            {
                T data;
                try
                {
                    if (!source.TryRead(value, out data))
                    {
                        return;
                    }
                }
                catch (Exception error)
                {
                    // An exception in a filter ends the filtered sequence. If the subscriber has no error handler, the
                    // exception reaches the code that delivers the event.
                    observer.OnCompleted(Result.Failure(error));
                    return;
                }

                // Stays outside the try block, so that an exception from the subscriber isn't
                // taken for a failed filter.
                observer.OnNext(data);
            }

            public override void OnCompleted() => observer.OnCompleted();
        }
    }
}

/// <summary>
/// Has no type parameters, so that channels of different event enums can be handled alike.
/// </summary>
internal interface IQueuedChannel
{
    bool IsQueueEmpty { get; }

    /// <summary>Delivers at most one event with a payload and then at most one without.</summary>
    void ProcessQueue();

    /// <summary>Drops the latest payload; see <see cref="Streams.ForgetPayloads"/>.</summary>
    void ForgetPayload();
}
