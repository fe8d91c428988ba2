using Kesh.Core.Rooms;
using R3;

namespace Kesh.Core.Events;

/// <summary>
/// The event bus of the game's main thread. The type of an event's enumeration selects its channel; see there for
/// the events. <c>Raise(e)</c> reaches <c>Subscribe(e, () => …)</c>; <c>Raise(e, data)</c> reaches
/// <c>Subscribe&lt;T>(e, data => …)</c>, where T is exactly the type that the raise declared.
/// </summary>
/// <remarks>The overloads for each channel are generated from the enumerations marked with [Channel].</remarks>
public static partial class Streams
{
    public static bool IsQueueEmpty() => !NetworkUtils.HasReceived && Pump.AreEmpty(Pump.Channels);

    /// <summary>One pass of the pump: at most one payload event and one bare event of each channel.</summary>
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
    /// Each channel keeps its last payload, and that all that it leads to. Call it when a scene is gone, which would stay in
    /// memory otherwise. What waits in the queues is still delivered.
    /// </summary>
    public static void ForgetPayloads() => Registry.Channels.ForEach(static channel => channel.ForgetPayload());

    public static void AddRange(ICollection<IDisposable> set, params ReadOnlySpan<IDisposable> handles)
    {
        foreach (var handle in handles)
        {
            set.Add(handle);
        }
    }

    /// <summary>The records of this event, if the condition holds for it.</summary>
    public static Observable<SceneEventParam> Where(SceneEvent e, Func<SceneEvent, bool> predicate) =>
        Scene.Where(record => record.Type == e && predicate(e));

    /// <summary>Like <c>Where</c> on the payload, but gives the records.</summary>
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

    // Of its own too: the first channel already enters itself here.
    internal static class Registry
    {
        public static readonly List<IQueuedChannel> Channels = [];
    }

    // A class of its own, so that the channels stand before it does.
    private static class Pump
    {
        // The order in which a pass serves them.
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
