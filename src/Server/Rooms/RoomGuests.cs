using System.Security.Cryptography;
using System.Text;

namespace Kesh.Server.Rooms;

/// <summary>
/// The keys with which players connect to the rooms' server, and the rooms to which they are invited.
/// </summary>
/// <param name="isOpen">Whether players can enter rooms without an invitation. For developers.</param>
public sealed class RoomGuests(TimeProvider clock, bool isOpen = false)
{
    /// <summary>Time for which an invitation is valid. No player needs that long to get to a battle.</summary>
    private static readonly TimeSpan InvitationEnd = TimeSpan.FromMinutes(5);

    private readonly Lock _gate = new();
    private readonly Dictionary<long, byte[]> _keys = [];
    private readonly Dictionary<string, (DateTimeOffset End, HashSet<long> Players)> _invitations = [];

    /// <summary>
    /// Creates a new key for the player's connection to the rooms' server. The previous key becomes invalid.
    /// </summary>
    public string Issue(long uid)
    {
        var key = Convert.ToHexString(RandomNumberGenerator.GetBytes(16));
        lock (_gate)
        {
            _keys[uid] = Encoding.UTF8.GetBytes(key);
        }

        return key;
    }

    public bool IsKey(long uid, string key)
    {
        lock (_gate)
        {
            return _keys.TryGetValue(uid, out var known) && CryptographicOperations.FixedTimeEquals(known, Encoding.UTF8.GetBytes(key));
        }
    }

    public void Invite(string room, params IEnumerable<long> players)
    {
        var now = clock.GetUtcNow();
        lock (_gate)
        {
            foreach (var (old, _) in _invitations.Where(entry => entry.Value.End < now).ToArray())
            {
                _invitations.Remove(old);
            }

            _invitations[room] = (now + InvitationEnd, [.. players]);
        }
    }

    public bool IsInvited(string room, long uid)
    {
        lock (_gate)
        {
            return isOpen
                || (_invitations.TryGetValue(room, out var invitation)
                    && invitation.End >= clock.GetUtcNow() && invitation.Players.Contains(uid));
        }
    }
}
