using Kesh.Core.Rooms;
using R3;

namespace Kesh.Core.Events;

/// <summary>
/// The event bus of the main thread. An event's enumeration determines its channel. <c>Raise(e)</c> reaches
/// <c>Subscribe(e, () => …)</c>; <c>Raise(e, data)</c> reaches <c>Subscribe&lt;T>(e, data => …)</c> if T is exactly the
/// declared type.
/// </summary>
/// <remarks>The overloads for each channel are generated from the enumerations marked with [Channel].</remarks>
public static partial class Streams
{
    public static bool IsQueueEmpty() => !NetworkUtils.HasReceived && Pump.AreEmpty(Pump.Channels);

    /// <summary>Delivers at most one event with a payload and one without from each channel that has a queue.</summary>
    public static void ProcessQueue()
    {
        if (NetworkUtils.HasReceived && Pump.AreEmpty(Pump.RoomChannels))
        {
            NetworkUtils.RaiseReceived();
        }

        foreach (var channel in Pump.Channels)
        {
            channel.ProcessQueue();
        }
    }

    /// <summary>
    /// Drops the latest payload of every channel, because it would keep everything that it refers to in memory. Call it
    /// when a scene has been unloaded. Queued events are still delivered.
    /// </summary>
    public static void ForgetPayloads() => Registry.Channels.ForEach(static channel => channel.ForgetPayload());

    public static void AddRange(ICollection<IDisposable> set, params ReadOnlySpan<IDisposable> handles)
    {
        foreach (var handle in handles)
        {
            set.Add(handle);
        }
    }

    /// <summary>
    /// Returns an observable of this event. Occurrences without a payload are left out, and so are those for which the
    /// condition is false.
    /// </summary>
    public static Observable<SceneEventParam> Where(SceneEvent e, Func<SceneEvent, bool> predicate) =>
        Scene.Where(record => record.Type == e && predicate(e));

    /// <summary>
    /// Returns an observable of this event that leaves out payloads for which the condition is false. Observers get the
    /// whole record instead of only its payload.
    /// </summary>
    public static Observable<SceneEventParam> WhereRecord<T>(SceneEvent e, Func<T, bool> predicate) =>
        SceneChannel.WhereRecord(e, predicate);

    public static IDisposable Subscribe<T>(Observable<SceneEventParam> source, Action<T> action) =>
        source.Subscribe(record => action(record.Get<T>()));

    private static void RaiseInRoom<TEvent>(TEvent e, byte code)
        where TEvent : struct, Enum
    {
        NetworkUtils.Log($"Raise {typeof(TEvent).Name}.{e} ({code})");
        NetworkUtils.Send(code, null);
    }

    private static void RaiseInRoom<TEvent, T>(TEvent e, byte code, T data)
        where TEvent : struct, Enum
    {
        if (NetEventExt.IsLogged(code))
        {
            NetworkUtils.Log($"Raise {typeof(TEvent).Name}.{e} ({code}), data = {data}");
        }

        NetworkUtils.Send(code, data);
    }

    // Registry is a class of its own, so that its list already exists when the first channel adds itself.
    internal static class Registry
    {
        public static readonly List<IQueuedChannel> Channels = [];
    }

    // Pump is a class of its own, so that its arrays are created after the channels.
    private static class Pump
    {
        // The channels in the order in which they are processed.
        public static readonly IQueuedChannel[] Channels =
            [ServerChannel, SceneChannel, NetMasterChannel, NetOpponentChannel, NetGlobalChannel, NetPlayerChannel];

        public static readonly IQueuedChannel[] RoomChannels = Channels[2..];

        public static bool AreEmpty(IQueuedChannel[] channels)
        {
            foreach (var channel in channels)
            {
                if (!channel.IsQueueEmpty)
                {
                    return false;
                }
            }

            return true;
        }
    }
}
