using System.Security.Cryptography;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Rooms;

namespace Kesh.Server.Commands.Fights;

/// <summary>
/// Brings players who look for a duel together: those of nearly the same rating first, after half of the time anybody.
/// Who finds nobody gets a bot, and at once if nobody else is online.
/// </summary>
/// <remarks>All of it happens between the game server's commands, or within one: it needs no lock of its own.</remarks>
public sealed class Matchmaker(Storage storage, RoomGuests guests, TimeProvider clock, TimeSpan searchTime) : IDisposable
{
    /// <summary>Of a seat with a bot; players' ids are larger.</summary>
    private const int BotUid = 2;

    private const string Region = "us";

    private static readonly TimeSpan RoundEvery = TimeSpan.FromMilliseconds(200);

    /// <summary>For that long a player who is told of his match may still try to cancel.</summary>
    private static readonly TimeSpan TellingTime = TimeSpan.FromSeconds(10);

    private readonly List<Seeker> _seekers = [];
    private readonly Dictionary<long, DateTimeOffset> _matched = [];
    private GameServer? _game;
    private Timer? _rounds;

    /// <summary>From now on players are told of their matches.</summary>
    public void Open(GameServer game)
    {
        _game = game;
        _rounds = new Timer(_ => game.Between(MatchAll), null, RoundEvery, RoundEvery);
    }

    public void Dispose() => _rounds?.Dispose();

    internal void Register(CommandTable table)
    {
        table.Add("matchingStart", Start);
        table.Add("matchingCancel", Cancel);
        table.Add("matchingCoopCancel", Cancel);
    }

    private void Start(Call call)
    {
        var player = new Player(call.State, storage);
        var seeker = new Seeker(call.Account, call.Account.Starts, player.Rating, call.Now, FindBot(call, player));
        _seekers.RemoveAll(other => other.Uid == seeker.Uid);
        _matched.Remove(seeker.Uid);
        if (_game?.IsAnybodyElseOnline(seeker.Uid) == true)
        {
            _seekers.Add(seeker);
        }
        else
        {
            call.PushAfterwards("matchingSuccess", DescribeMatch(seeker, null));
        }
    }

    private void Cancel(Call call)
    {
        var uid = call.Account.Uid;
        if (_seekers.RemoveAll(seeker => seeker.Uid == uid) == 0
            && _matched.TryGetValue(uid, out var time) && call.Now - time < TellingTime)
        {
            throw new Refusal("ALREADY_MATCHED");
        }
    }

    /// <summary>Any of the league's, so that opponents change.</summary>
    private int FindBot(Call call, Player player)
    {
        var bots = storage.FindMyLeague(player)?.Bots.FindAll(static entry => entry.Bot != null);
        return bots is { Count: > 0 } ? bots[Random.Shared.Next(bots.Count)].Bot!.Id : call.State.GetInt("botId");
    }

    private void MatchAll()
    {
        // Who has started his game anew looks for nobody.
        _seekers.RemoveAll(static seeker => seeker.Account.Starts != seeker.Start);
        var now = clock.GetUtcNow();
        foreach (var old in _matched.Where(entry => now - entry.Value > TellingTime).Select(static entry => entry.Key).ToArray())
        {
            _matched.Remove(old);
        }

        foreach (var seeker in _seekers.ToArray())
        {
            if (!_seekers.Contains(seeker))
            {
                continue;
            }

            var other = _seekers.Where(candidate => candidate != seeker && Fits(seeker, candidate, now))
                .MinBy(candidate => Math.Abs(candidate.Rating - seeker.Rating));
            if (other != null || now - seeker.Since >= searchTime)
            {
                Match(seeker, other, now);
            }
        }
    }

    private void Match(Seeker seeker, Seeker? other, DateTimeOffset now)
    {
        var match = DescribeMatch(seeker, other);
        foreach (var player in ((Seeker?[])[seeker, other]).OfType<Seeker>())
        {
            _seekers.Remove(player);
            _matched[player.Uid] = now;
            _game!.Push(player.Uid, "matchingSuccess", match);
        }
    }

    private bool Fits(Seeker one, Seeker other, DateTimeOffset now)
    {
        // Games of different versions reckon differently, and the rooms keep them apart.
        if (one.Account.GameVersion != other.Account.GameVersion || !_game!.IsOnline(one.Uid) || !_game.IsOnline(other.Uid))
        {
            return false;
        }

        var hasWaited = now - one.Since > searchTime / 2 || now - other.Since > searchTime / 2;
        return hasWaited || IsNear(one, other) || IsNear(other, one);
    }

    /// <summary>From a league as far away as the player's own allows.</summary>
    private bool IsNear(Seeker seeker, Seeker other)
    {
        var leagues = storage.SortedLeagues;
        var (own, its) = (FindLeague(seeker.Rating), FindLeague(other.Rating));
        return own == its || (own >= 0 && its >= 0 && !leagues[own].MatchingOnlyInsideLeague
            && its >= own - leagues[own].SearchExtendLimits.Down && its <= own + leagues[own].SearchExtendLimits.Up);

        int FindLeague(int rating) => storage.FindLeagueByRating(rating) is { } league ? leagues.ToList().IndexOf(league) : -1;
    }

    /// <summary>The same for both. A seat with a bot makes the game play the duel by itself.</summary>
    private Amf DescribeMatch(Seeker seeker, Seeker? other)
    {
        var room = $"duel-{Convert.ToHexString(RandomNumberGenerator.GetBytes(8))}";
        if (other != null)
        {
            guests.Invite(room, seeker.Uid, other.Uid);
        }

        return new Amf
        {
            ["roomId"] = room,
            ["region"] = Region,
            ["seed"] = RandomNumberGenerator.GetInt32(1, int.MaxValue),
            ["players"] = new Amf
            {
                ["0"] = Seat(seeker.Uid, 0, 1),
                ["1"] = other == null ? Seat(BotUid, seeker.BotId, 2) : Seat(other.Uid, 0, 2),
            },
        };
    }

    private static Amf Seat(long uid, int botId, int teamId) =>
        new() { ["uid"] = (int)uid, ["botId"] = botId, ["order"] = 0, ["teamId"] = teamId };

    /// <param name="Account">Who looks for an opponent.</param>
    /// <param name="Start">Which start of his game it was.</param>
    /// <param name="Rating">When he began to look.</param>
    /// <param name="Since">When that was.</param>
    /// <param name="BotId">Whom he fights if nobody comes.</param>
    private sealed record Seeker(Account Account, int Start, int Rating, DateTimeOffset Since, int BotId)
    {
        public long Uid => Account.Uid;
    }
}
