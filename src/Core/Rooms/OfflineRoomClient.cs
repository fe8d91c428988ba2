namespace Kesh.Core.Rooms;

/// <summary>A room with this client alone in it: what is sent to it comes back as from the service.</summary>
public sealed class OfflineRoomClient : IRoomClient
{
    private readonly List<IRoomEvents> _targets = [];
    private readonly HashSet<byte> _groups = [];

    public string AppId { get; set; } = "";

    public string GameVersion { get; set; } = "";

    public bool IsConnected => false;

    public bool InRoom { get; private set; }

    public bool OfflineMode { get; private set; }

    public bool IsMasterClient => InRoom;

    public IReadOnlyCollection<byte> InterestGroups => _groups;

    public void EnterRoom() => OfflineMode = InRoom = true;

    public void Raise(byte code, object? content, ReceiverOptions options)
    {
        if (!InRoom || options.Receivers == Receivers.Others)
        {
            return;
        }

        var message = new RoomMessage(code, content);
        foreach (var target in _targets.ToArray())
        {
            target.OnEvent(message);
        }
    }

    public void SetInterestGroups(ReadOnlySpan<byte> disable, ReadOnlySpan<byte> enable)
    {
        foreach (var group in disable)
        {
            _groups.Remove(group);
        }

        foreach (var group in enable)
        {
            _groups.Add(group);
        }
    }

    public void LeaveRoom() => InRoom = false;

    public void Disconnect() => OfflineMode = InRoom = false;

    public void AddCallbackTarget(IRoomEvents target)
    {
        if (!_targets.Contains(target))
        {
            _targets.Add(target);
        }
    }

    public void RemoveCallbackTarget(IRoomEvents target) => _targets.Remove(target);
}
