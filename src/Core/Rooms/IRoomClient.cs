namespace Kesh.Core.Rooms;

/// <summary>
/// The connection to the server that passes messages between the clients of a battle. Everything happens on the main
/// thread, and messages from the server are handled at a fixed point of the frame. All members of a room receive events
/// and changes in the same order.
/// </summary>
/// <remarks><see cref="NetworkUtils.Client"/> is the current one.</remarks>
public interface IRoomClient
{
    // Clients can only meet in a room if they have the same app id and version.
    string AppId { get; set; }

    string GameVersion { get; set; }

    /// <summary>
    /// Time for which the connection is kept while the game's main loop stands still, in seconds; 0 for no limit.
    /// </summary>
    float KeepAliveInBackground { get; set; }

    /// <summary>
    /// Time without messages from the server after which this client disconnects, in milliseconds; 0 for the default.
    /// </summary>
    int DisconnectTimeout { get; set; }

    bool IsConnected { get; }

    bool InRoom { get; }

    /// <summary>Whether rooms exist only on this machine. This client is then their master.</summary>
    bool OfflineMode { get; }

    bool IsMasterClient { get; }

    /// <summary>This client's player. The object is the same in every room, and its user id is never empty.</summary>
    RoomPlayer LocalPlayer { get; }

    /// <summary>
    /// The members of the room, in the order in which they joined. The list is updated before notifications are sent.
    /// </summary>
    IReadOnlyList<RoomPlayer> Players { get; }

    /// <summary>
    /// Clock that is nearly the same for all members of the room, in milliseconds; 0 if there is neither a connection
    /// nor the offline mode. In a room on the server, it counts from the room's creation.
    /// </summary>
    int ServerTimestamp { get; }

    /// <summary>Time for a message to the server and back, in milliseconds; 0 without a connection.</summary>
    int RoundTripTime { get; }

    /// <summary>The regions that were found when connecting. <see cref="ForgetBestRegion"/> clears the list.</summary>
    IReadOnlyList<RoomRegion> Regions { get; }

    /// <summary>The records that events can contain.</summary>
    RoomPayloads Payloads { get; }

    /// <summary>
    /// Loads a scene on this machine. The returned task must end when the scene is ready for events. Until then, the
    /// scene's events are held back, and afterwards they are delivered in order.
    /// </summary>
    Func<string, Task>? SceneLoader { get; set; }

    void Connect(string region);

    /// <summary>Connects to the region with the shortest round trip.</summary>
    void ConnectToBestRegion();

    void ForgetBestRegion();

    /// <summary>
    /// Measures the <see cref="RoomRegion.Ping"/> of one region over a separate connection. Calls back once, even if
    /// the measurement failed.
    /// </summary>
    void PingRegion(RoomRegion region, Action<RoomRegion> onDone);

    /// <summary>
    /// Closes the connection and switches to the offline mode. <see cref="IRoomEvents.OnConnectedToMaster"/> is called
    /// before this method returns.
    /// </summary>
    void StartOfflineMode();

    /// <summary>
    /// Disconnects from the server or ends the offline mode. Messages that were already sent still reach the other
    /// members.
    /// </summary>
    void Disconnect();

    /// <summary>
    /// Joins the room with this name, or creates it. If several clients call this at the same time, one of them creates
    /// the room and the others join it.
    /// </summary>
    void JoinOrCreateRoom(string name, RoomOptions options);

    void JoinRoom(string name);

    /// <summary>Creates a room. Works only in the offline mode.</summary>
    void JoinRandomRoom();

    /// <summary>Messages that were already sent still reach the other members.</summary>
    void LeaveRoom();

    /// <summary>
    /// Changes the number of seats. Members beyond the new limit stay. Does nothing offline or if this client isn't the
    /// master.
    /// </summary>
    void SetMaxPlayers(int count);

    /// <param name="key">A name for the property. All members can see it.</param>
    /// <param name="value">A string or an integer.</param>
    void SetPlayerProperty(string key, object value);

    /// <summary>
    /// Makes all members load the scene, including those who join later. Only the master may call it.
    /// </summary>
    void LoadSceneForAll(string scene);

    /// <summary>
    /// Sends an event reliably. The content is an integer, a record or null. Outside a room, nothing is sent.
    /// </summary>
    void Raise(byte code, object? content, ReceiverOptions options);

    /// <summary>Selects which groups of events this client receives in this room.</summary>
    void SetInterestGroups(ReadOnlySpan<byte> disable, ReadOnlySpan<byte> enable);

    void AddCallbackTarget(IRoomEvents target);

    void RemoveCallbackTarget(IRoomEvents target);
}

public enum Receivers { Others, All, MasterClient }

/// <summary>
/// Selects the receivers of an event that isn't global. If the interest group isn't 0, only receivers in that group get
/// the event.
/// </summary>
public sealed record ReceiverOptions(Receivers Receivers, byte InterestGroup = 0);

public sealed record RoomOptions(int MaxPlayers);
