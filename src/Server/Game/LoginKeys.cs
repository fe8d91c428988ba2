using System.Security.Cryptography;
using System.Text;

namespace Kesh.Server.Game;

/// <summary>
/// The keys of the players' latest logins. Only a player's latest key is valid. Older keys are kept so that a game can
/// be told that another game has replaced it.
/// </summary>
internal sealed class LoginKeys
{
    /// <summary>
    /// Maximum number of keys that are kept for each player. A game with an even older key isn't told that another game
    /// has replaced it.
    /// </summary>
    private const int Most = 50;

    private readonly Dictionary<long, List<Login>> _logins = [];

    /// <summary>
    /// All keys that are kept, for a fast check: a game without a TCP connection sends its key with every request.
    /// </summary>
    private readonly HashSet<string> _known = [];

    public string Issue(long uid, string device)
    {
        if (!_logins.TryGetValue(uid, out var logins))
        {
            _logins.Add(uid, logins = []);
        }

        var login = new Login(Convert.ToHexString(RandomNumberGenerator.GetBytes(16)), device);
        logins.Add(login);
        _known.Add(login.Key);
        if (logins.Count > Most)
        {
            _known.Remove(logins[0].Key);
            logins.RemoveAt(0);
        }

        return login.Key;
    }

    public bool IsLast(long uid, string key) => _logins.TryGetValue(uid, out var logins) && Same(logins[^1].Key, key);

    public void Forget(long uid)
    {
        if (_logins.Remove(uid, out var logins))
        {
            logins.ForEach(login => _known.Remove(login.Key));
        }
    }

    /// <summary>
    /// Forgets the player's keys on these devices. Returns whether the game that plays now is on one of them.
    /// </summary>
    public bool Forget(long uid, IReadOnlyCollection<string> devices)
    {
        if (!_logins.TryGetValue(uid, out var logins))
        {
            return false;
        }

        var isPlaying = logins.FindLast(static login => login.HasBegun) is { } current && devices.Contains(current.Device);
        foreach (var login in logins.FindAll(login => devices.Contains(login.Device)))
        {
            _known.Remove(login.Key);
            logins.Remove(login);
        }

        if (logins.Count == 0)
        {
            _logins.Remove(uid);
        }

        return isPlaying;
    }

    /// <summary>Whether the key is still kept, whichever player it belongs to.</summary>
    public bool IsKnown(string key) => _known.Contains(key);

    /// <summary>
    /// Notes that a game now plays with the player's latest key. Returns false if it has only reconnected on the same
    /// device as before; otherwise it counts as a different game.
    /// </summary>
    public bool Begin(long uid, bool isStart)
    {
        var logins = _logins[uid];
        var before = logins.FindLast(static login => login.HasBegun);
        logins[^1].HasBegun = true;
        logins[^1].IsStart |= isStart;
        return isStart || before?.Device != logins[^1].Device;
    }

    /// <summary>Whether another game has begun to play since this key was issued.</summary>
    public bool IsReplaced(long uid, string key)
    {
        var logins = _logins.GetValueOrDefault(uid) ?? [];
        var own = logins.FindIndex(login => Same(login.Key, key));
        return own >= 0 && logins.FindIndex(own + 1, later => later.HasBegun && (later.IsStart || later.Device != logins[own].Device)) > 0;
    }

    private static bool Same(string known, string given) =>
        CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(known), Encoding.UTF8.GetBytes(given));

    private sealed record Login(string Key, string Device)
    {
        public bool HasBegun { get; set; }

        public bool IsStart { get; set; }
    }
}
