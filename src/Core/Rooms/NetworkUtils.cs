using System.Globalization;
using System.Reflection;
using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Core.Rooms;

/// <summary>
/// Connects the event bus with the room. An event's numeric value is its code, and each channel has its own range of
/// codes. Received events with a code of 200 or more are ignored.
/// </summary>
public static class NetworkUtils
{
    public const string Tag = "photon";

    public static readonly ReceiverOptions OptionsMaster = new(Receivers.MasterClient);
    public static readonly ReceiverOptions OptionsSlaves = new(Receivers.Others);
    public static readonly ReceiverOptions OptionsGlobal = new(Receivers.All);

    public static readonly IReadOnlyDictionary<byte, ReceiverOptions> PlayerGroupOptions =
        new byte[] { 3, 4, 5, 6 }.ToDictionary(group => group, group => new ReceiverOptions(Receivers.Others, group));

    // Received events that haven't been passed to their channels. They are passed on one at a time, to keep their order
    // across channels. Otherwise, the start of a round could be delivered before the end of the previous one.
    private static readonly Queue<(RoomMessage Message, Predicate<RoomMessage>? Admits)> Received = [];

    private const byte LastGroup = 6;
    private const byte LastCode = 199;

    /// <summary>The client that is used to send events.</summary>
    public static IRoomClient Client { get; set; } = new OfflineRoomClient();

    public static bool IsNetMasterEvent(byte code) => code <= 49;

    public static bool IsNetOpponentEvent(byte code) => code is >= 50 and <= 99;

    public static bool IsNetPlayerEvent(byte code) => code is >= 100 and <= 149;

    public static bool IsNetGlobalEvent(byte code) => code >= 150;

    public static ReceiverOptions GetReceiverGroup(byte code)
    {
        if (IsNetMasterEvent(code))
        {
            return OptionsMaster;
        }

        if (IsNetOpponentEvent(code))
        {
            return Client.IsMasterClient ? OptionsSlaves : OptionsMaster;
        }

        return OptionsGlobal;
    }

    internal static bool HasReceived => Received.Count > 0;

    /// <summary>
    /// Queues an event from the room if it is valid. It is delivered later, in this frame or one of the next.
    /// </summary>
    /// <param name="admits">
    /// Called when it is the event's turn. If it returns false, the event is dropped. Null admits every event.
    /// </param>
    public static void RoutePhotonEvent(RoomMessage message, Predicate<RoomMessage>? admits = null)
    {
        if (message.Code <= LastCode && HasRightPayload(message.Code, message.Content))
        {
            Received.Enqueue((message, admits));
        }
    }

    /// <summary>Drops all received events that haven't been passed to their channels yet.</summary>
    public static void ForgetReceived() => Received.Clear();

    /// <summary>
    /// Passes the oldest admitted event to its channel and drops all events before it. If it dropped only one event per
    /// call, another client could delay valid events by sending many invalid ones.
    /// </summary>
    internal static void RaiseReceived()
    {
        while (Received.TryDequeue(out var received))
        {
            if (received.Admits?.Invoke(received.Message) != false)
            {
                LogReceived(received.Message);
                Raise(received.Message.Code, received.Message.Content);
                return;
            }
        }
    }

    private static void Raise(byte code, object? data)
    {
        if (IsNetMasterEvent(code))
        {
            Streams.RaiseLocal((NetMasterEvent)code, data);
        }
        else if (IsNetOpponentEvent(code))
        {
            Streams.RaiseLocal((NetOpponentEvent)code, data);
        }
        else if (IsNetPlayerEvent(code))
        {
            Streams.RaiseLocal((NetPlayerEvent)code, data);
        }
        else
        {
            Streams.RaiseLocal((NetGlobalEvent)code, data);
        }
    }

    public static void Log(string message) =>
        Runtime.Log.Info($"#{Tag}# [{FrameLoop.CurrentFrame % 10000:0000}] {message}");

    /// <summary>
    /// Logs a message, which is built only if a log sink wants it, because the text of a record can be long.
    /// </summary>
    public static void Log(ref NewsText message)
    {
        if (Runtime.Log.IsNewsHeard)
        {
            Log(message.ToStringAndClear());
        }
    }

    /// <summary>Returns the group for messages to one seat of the battle.</summary>
    public static byte GetInterestGroup(int team, int order) => (byte)((team * 2) - order + 4);

    /// <summary>
    /// Makes this client receive the messages for its own seat and its own team, and none for other seats or teams.
    /// </summary>
    public static void SetInterestGroups(int team, int order)
    {
        var own = GetInterestGroup(team, order);
        var disable = new List<byte>();
        var enable = new List<byte>();
        for (byte group = 1; group <= LastGroup; group++)
        {
            (group == team + 1 || group == own ? enable : disable).Add(group);
        }

        Client.SetInterestGroups([.. disable], [.. enable]);
    }

    /// <summary>Must be called before connecting.</summary>
    public static void Setup(string appId, string gameVersion)
    {
        Client.AppId = appId;
        Client.GameVersion = gameVersion;
    }

    public static void Stop(IRoomEvents target)
    {
        if (Client.InRoom || Client.OfflineMode)
        {
            Client.LeaveRoom();
        }

        if (Client.IsConnected || Client.OfflineMode)
        {
            Client.Disconnect();
        }

        Client.RemoveCallbackTarget(target);
    }

    /// <summary>Sends a message to one seat. The <paramref name="options"/> must address that seat.</summary>
    public static void Send(NetPlayerEvent e, object data, ReceiverOptions options)
    {
        if (NetEventExt.IsLogged((byte)e))
        {
            Log($"Raise NetPlayerEvent.{e} ({(byte)e}), data = {data}");
        }

        Client.Raise((byte)e, data, options);
    }

    internal static void Send(byte code, object? data) => Client.Raise(code, data, GetReceiverGroup(code));

    /// <summary>
    /// Whether the payload has the type that its event declares. Null is allowed, and so is any payload if no type is
    /// declared. Subscribers rely on that type, but another client can send anything.
    /// </summary>
    private static bool HasRightPayload(byte code, object? data)
    {
        if (data == null || !Declared.Payloads.TryGetValue(code, out var declared) || declared == NameOf(data))
        {
            return true;
        }

        Runtime.Log.Warning($"#{Tag}# Event {code} carries {declared}, but came with {NameOf(data)}: it was dropped");
        return false;
    }

    private static string NameOf(object data) => data is int ? "int" : data.GetType().Name;

    private static void LogReceived(RoomMessage message)
    {
        var code = message.Code;
        if (NetEventExt.IsLogged(code))
        {
            Enum e = IsNetMasterEvent(code) ? (NetMasterEvent)code
                : IsNetOpponentEvent(code) ? (NetOpponentEvent)code
                : IsNetPlayerEvent(code) ? (NetPlayerEvent)code
                : (NetGlobalEvent)code;
            Log($"{e.GetType().Name}.{e} ({code}), data = {message.Content}");
        }
    }

    // A class of its own, so that the types are only read when the first event arrives, and not while the game starts.
    private static class Declared
    {
        /// <summary>Names of the types that events carry, by the event's code.</summary>
        public static readonly Dictionary<byte, string> Payloads =
            new[] { typeof(NetMasterEvent), typeof(NetOpponentEvent), typeof(NetPlayerEvent), typeof(NetGlobalEvent) }
                .SelectMany(Read).ToDictionary();

        private static IEnumerable<(byte Code, string Type)> Read(Type channel) =>
            from member in channel.GetFields(BindingFlags.Public | BindingFlags.Static)
            let carries = member.GetCustomAttribute<CarriesAttribute>()
            where carries != null
            select (Convert.ToByte(member.GetRawConstantValue(), CultureInfo.InvariantCulture), carries.Types[0]);
    }
}
