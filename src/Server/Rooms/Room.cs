using Kesh.Core.Rooms;
using Kesh.Net.Rooms;
using LiteNetLib.Utils;

namespace Kesh.Server.Rooms;

/// <summary>
/// The members of one battle, in the order in which they joined. All members receive messages in the same order. The
/// content of events is passed on unread.
/// </summary>
internal sealed class Room(string name, int maxPlayers, double startTime)
{
    private int _maxPlayers = Limit(maxPlayers);
    private readonly List<Member> _members = [];
    private readonly Dictionary<string, object> _properties = [];
    private readonly NetDataWriter _writer = new();
    private Member? _master;

    public string Name => name;

    public bool IsFull => _members.Count >= _maxPlayers;

    public bool IsEmpty => _members.Count == 0;

    public Member? Find(long uid) => _members.Find(member => member.Uid == uid);

    public bool HasUserId(string userId) => _members.Exists(member => member.UserId == userId);

    public void Enter(Member newcomer)
    {
        newcomer.Room = this;
        newcomer.Groups = 0;
        newcomer.Number = GetFreeNumber();
        var hasCreated = _master == null;
        _master ??= newcomer;
        Begin(RoomNotice.Entered);
        PutMember(newcomer);
        SendToAll();

        _members.Add(newcomer);
        Begin(RoomNotice.Joined);
        _writer.Put(hasCreated);
        _writer.Put(startTime);
        _writer.Put(_master.Number);
        _writer.Put((byte)_members.Count);
        _members.ForEach(PutMember);
        _writer.PutProperties(_properties);
        newcomer.Send(_writer);
    }

    /// <summary>Removes a member. If it was the master, the member who has been here longest takes over.</summary>
    public void Leave(Member leaver)
    {
        leaver.Room = null;
        _members.Remove(leaver);
        if (IsEmpty)
        {
            return;
        }

        _master = _members.Contains(_master!) ? _master : _members[0];
        Begin(RoomNotice.Left);
        _writer.Put(leaver.Number);
        _writer.Put(_master!.Number);
        SendToAll();
    }

    public void SetPlayerProperty(Member member, string key, object value)
    {
        Begin(RoomNotice.PlayerProperty);
        _writer.Put(member.Number);
        _writer.Put(key);
        _writer.PutValue(value);
        SendToAll();
    }

    /// <summary>Changes the number of seats if the sender is the master. Members beyond the new limit stay.</summary>
    public void SetMaxPlayers(Member sender, int count)
    {
        if (sender == _master)
        {
            _maxPlayers = Limit(count);
        }
    }

    /// <summary>Makes all members load a scene if the sender is the master.</summary>
    public void SetScene(Member sender, string scene)
    {
        if (sender != _master)
        {
            return;
        }

        _properties[RoomProperties.Scene] = scene;
        Begin(RoomNotice.RoomProperty);
        _writer.Put(RoomProperties.Scene);
        _writer.PutValue(scene);
        SendToAll();
    }

    /// <summary>
    /// Passes an event on. Global events always reach every member, including the sender; otherwise a cheater could
    /// show each player a different squad.
    /// </summary>
    /// <param name="receivers">
    /// The members whom the event is for. Global events ignore this value and the group.
    /// </param>
    /// <param name="group">Only receivers in this interest group get the event; 0 for all receivers.</param>
    /// <param name="content">Passed on unchanged.</param>
    /// <param name="now">Current time in milliseconds, from the clock that gave the room's start time.</param>
    public void Relay(Member sender, byte code, Receivers receivers, byte group, ReadOnlySpan<byte> content, double now)
    {
        (receivers, group) = NetworkUtils.IsNetGlobalEvent(code) ? (Receivers.All, (byte)0) : (receivers, group);
        Begin(RoomNotice.Event);
        _writer.Put(code);
        _writer.Put(sender.Number);
        _writer.Put(sender == _master);
        _writer.Put((int)(now - startTime));
        _writer.Put(content);
        foreach (var member in _members)
        {
            var isMeant = receivers switch
            {
                Receivers.MasterClient => member == _master,
                Receivers.Others => member != sender,
                _ => true,
            };
            if (isMeant && (group == 0 || (member.Groups & (1 << group)) != 0))
            {
                member.Send(_writer);
            }
        }
    }

    private static int Limit(int players) => Math.Clamp(players, 1, RoomProtocol.MaxSeats);

    private void Begin(RoomNotice notice)
    {
        _writer.Reset();
        _writer.Put((byte)notice);
        _writer.Put((byte)0);
    }

    private void SendToAll() => _members.ForEach(member => member.Send(_writer));

    private void PutMember(Member member)
    {
        _writer.Put(member.Number);
        _writer.Put(member.UserId);
        _writer.PutProperties(member.Properties);
    }

    private byte GetFreeNumber()
    {
        byte number = 1;
        while (_members.Exists(member => member.Number == number))
        {
            number++;
        }

        return number;
    }
}
