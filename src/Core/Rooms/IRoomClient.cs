namespace Kesh.Core.Rooms;

/// <summary>
/// The client's side of the room service, through which the clients of one battle reach each other. Everything
/// happens on the main thread, notifications included.
/// </summary>
public interface IRoomClient
{
    string AppId { get; set; }

    string GameVersion { get; set; }

    bool IsConnected { get; }

    bool InRoom { get; }

    /// <summary>The room exists only on this machine, and this client is its master.</summary>
    bool OfflineMode { get; }

    bool IsMasterClient { get; }

    /// <summary>Sends reliably: an integer, a record or nothing.</summary>
    void Raise(byte code, object? content, ReceiverOptions options);

    void SetInterestGroups(ReadOnlySpan<byte> disable, ReadOnlySpan<byte> enable);

    void LeaveRoom();

    /// <summary>Also ends the offline mode.</summary>
    void Disconnect();

    void AddCallbackTarget(IRoomEvents target);

    void RemoveCallbackTarget(IRoomEvents target);
}

public interface IRoomEvents
{
    void OnEvent(RoomMessage message);
}

public readonly record struct RoomMessage(byte Code, object? Content);

public enum Receivers { Others, All, MasterClient }

/// <summary>Whom an event reaches; with an interest group, only those of them who joined that group.</summary>
public sealed record ReceiverOptions(Receivers Receivers, byte InterestGroup = 0);
