namespace Kesh.Core.Rooms;

/// <summary>
/// The client's side of the room service, through which the clients of one battle reach each other. Everything
/// happens on the main thread, notifications included, and they come at one fixed point of the frame. Events, joins,
/// leaves, properties and changes of the master reach all members of a room in one order.
/// </summary>
/// <remarks><see cref="NetworkUtils.Client"/> is the one in use.</remarks>
public interface IRoomClient
{
    // Clients with another id or version are never met.
    string AppId { get; set; }

    string GameVersion { get; set; }

    /// <summary>Seconds for which the connection is kept up while the game doesn't run.</summary>
    float KeepAliveInBackground { get; set; }

    /// <summary>Milliseconds of silence after which a client counts as gone; a shorter one goes unnoticed.</summary>
    int DisconnectTimeout { get; set; }

    bool IsConnected { get; }

    bool InRoom { get; }

    /// <summary>The room exists only on this machine, and this client is its master.</summary>
    bool OfflineMode { get; }

    bool IsMasterClient { get; }

    /// <summary>The same object from room to room; its user id is never empty, offline neither.</summary>
    RoomPlayer LocalPlayer { get; }

    /// <summary>The members of the room in the order in which they joined, already new when a notification comes.</summary>
    IReadOnlyList<RoomPlayer> Players { get; }

    /// <summary>Milliseconds, nearly equal on all members; 0 without a connection. Starts at a small number.</summary>
    int ServerTimestamp { get; }

    /// <summary>Milliseconds to the service and back; 0 offline.</summary>
    int RoundTripTime { get; }

    /// <summary>Known after the first connection.</summary>
    IReadOnlyList<RoomRegion> Regions { get; }

    /// <summary>What events may carry besides nothing and an integer.</summary>
    RoomPayloads Payloads { get; }

    /// <summary>
    /// Loads a scene on this machine. Its task ends when the scene is ready to hear events: until then they are held
    /// back, and then they come in their order.
    /// </summary>
    Func<string, Task>? SceneLoader { get; set; }

    void Connect(string region);

    /// <summary>Measures the regions, unless a best one is remembered, and connects to the best.</summary>
    void ConnectToBestRegion();

    void ForgetBestRegion();

    /// <summary>Measures one region, without a connection to it, and answers once.</summary>
    void PingRegion(RoomRegion region, Action<RoomRegion> onDone);

    /// <summary>Takes effect, and is notified of, before the call returns.</summary>
    void StartOfflineMode();

    /// <summary>Also ends the offline mode. Takes effect before the call returns; what was sent still arrives.</summary>
    void Disconnect();

    /// <summary>Of several who do this at once, one creates the room and the others join it.</summary>
    void JoinOrCreateRoom(string name, RoomOptions options);

    void JoinRoom(string name);

    /// <summary>Offline only: there it creates the room.</summary>
    void JoinRandomRoom();

    /// <summary>What was sent before still arrives.</summary>
    void LeaveRoom();

    /// <summary>Fewer than there are keeps the members and refuses others.</summary>
    void SetMaxPlayers(int count);

    /// <param name="key">Visible to all members.</param>
    /// <param name="value">A text or an integer.</param>
    void SetPlayerProperty(string key, object value);

    /// <summary>For the master: every member loads the scene, also who joins later.</summary>
    void LoadSceneForAll(string scene);

    /// <summary>Sends reliably: an integer, a record or nothing. Outside a room it logs and sends nothing.</summary>
    void Raise(byte code, object? content, ReceiverOptions options);

    /// <summary>Holds for all events that come after it.</summary>
    void SetInterestGroups(ReadOnlySpan<byte> disable, ReadOnlySpan<byte> enable);

    void AddCallbackTarget(IRoomEvents target);

    void RemoveCallbackTarget(IRoomEvents target);
}

public enum Receivers { Others, All, MasterClient }

/// <summary>Whom an event reaches; with an interest group, only those of them who joined that group.</summary>
public sealed record ReceiverOptions(Receivers Receivers, byte InterestGroup = 0);

public sealed record RoomOptions(int MaxPlayers);
