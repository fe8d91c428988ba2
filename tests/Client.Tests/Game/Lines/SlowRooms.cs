/*
 * Routes messages between the members of battle rooms, entirely in memory. A line hands over each
 * request that has arrived, and the answers go back through that line's own queue, so they suffer
 * its delay and losses too. Joining creates a room when needed, and leaving passes on the master
 * role or removes the empty room. Both dictionaries change together in entering and leaving, so a
 * line belongs to at most one room.
 */
using Kesh.Core.Rooms;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// Simulates the service for battle rooms, with simulated time. Like the real service, it keeps the events of a room in
/// the same order for all members.
/// </summary>
public sealed class SlowRooms(TimeProvider clock)
{
    private readonly Dictionary<string, Room> _rooms = [];
    private readonly Dictionary<SlowLine, Member> _members = [];

    /// <summary>Simulated time, in seconds.</summary>
    public double Now => clock.GetElapsedTime(0).TotalSeconds;

    /// <summary>
    /// Requests other than "hello" and "join" have no effect while the line is in no room.
    /// </summary>
    public void Take(SlowLine line, object[] request)
    {
        if (request is ["hello"])
        {
            // A reopened line may still have a member from before, which would otherwise stay in
            // its room.
            Leave(line);
            line.Tell("welcome");
        }
        else if (request is ["join", string name, string userId, int uid])
        {
            Leave(line);
            Enter(name, new Member(line, userId, uid));
        }
        else if (request is ["leave"])
        {
            Leave(line);
        }
        else if (_members.GetValueOrDefault(line) is { } member)
        {
            Take(member, request);
        }
    }

    /// <summary>Called when a line has been cut for too long or was closed. Its player leaves the room.</summary>
    public void Lose(SlowLine line) => Leave(line);

    private void Take(Member member, object[] request)
    {
        var room = member.Room;
        switch (request)
        {
            // A scene request from anyone but the master matches no case and is dropped.
            case ["scene", string scene] when room.Master == member:
                room.Scene = scene;
                room.Members.ForEach(other => other.Line.Tell("scene", scene));
                break;
            case ["groups", byte groups]:
                member.Groups = groups;
                break;
            case ["event", byte code, int receivers, byte group, byte[] content]:
                foreach (var other in room.Members)
                {
                    // Any value besides these two means all members, including the sender.
                    var isMeant = (Receivers)receivers switch
                    {
                        Receivers.MasterClient => other == room.Master,
                        Receivers.Others => other != member,
                        _ => true,
                    };
                    // Group 0 reaches everyone. Otherwise the bit must be set: Groups = 6 (binary
                    // 110) receives groups 1 and 2, but not 3.
                    if (isMeant && (group == 0 || (other.Groups & (1 << group)) != 0))
                    {
                        // The last value is the room's age in milliseconds: 1500 if it began at
                        // 12.5 s and it is now 14 s.
                        other.Line.Tell("event", code, content, member.UserId, member == room.Master, member.Uid, (int)((Now - room.Start) * 1000));
                    }
                }

                break;
        }
    }

    private void Enter(string name, Member newcomer)
    {
        var isNew = !_rooms.TryGetValue(name, out var room);
        if (isNew)
        {
            _rooms[name] = room = new Room(name, newcomer, Now);
        }

        newcomer.Room = room!;
        _members[newcomer.Line] = newcomer;
        // Tell the others before adding the newcomer, who gets "joined" instead, with a list that
        // includes themselves.
        room!.Members.ForEach(other => other.Line.Tell("entered", newcomer.UserId, newcomer.Uid));
        room.Members.Add(newcomer);
        object[] members = [.. room.Members.SelectMany(static other => new object[] { other.UserId, other.Uid })];
        newcomer.Line.Tell("joined", isNew, room.Start, room.Master.UserId, members, room.Scene);
    }

    private void Leave(SlowLine line)
    {
        if (!_members.Remove(line, out var leaver))
        {
            return;
        }

        var room = leaver.Room;
        room.Members.Remove(leaver);
        if (room.Members.Count == 0)
        {
            // The next player to join under this name gets a new room, with a new start time and
            // no scene.
            _rooms.Remove(room.Name);
            return;
        }

        // Newcomers are appended, so the first member is the one who has been in the room longest.
        room.Master = room.Master == leaver ? room.Members[0] : room.Master;
        room.Members.ForEach(other => other.Line.Tell("left", leaver.UserId, room.Master.UserId));
    }

    private sealed class Room(string name, Member master, double start)
    {
        public string Name => name;

        public Member Master { get; set; } = master;

        public double Start => start;

        public string Scene { get; set; } = "";

        public List<Member> Members { get; } = [];
    }

    private sealed class Member(SlowLine line, string userId, int uid)
    {
        public SlowLine Line => line;

        public string UserId => userId;

        public int Uid => uid;

        public byte Groups { get; set; }

        /// <summary>
        /// Set on entering, before the member can be found by its line.
        /// </summary>
        public Room Room { get; set; } = null!;
    }
}
