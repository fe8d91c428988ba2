using System.Globalization;
using System.Security.Cryptography;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Rooms;

namespace Kesh.Server.Commands.Fights;

/// <summary>
/// Brings players together for duels and co-op battles. Players with similar ratings come first; after half of the
/// search time, the rating doesn't matter. Bots take the free seats, and come sooner while no other player is online.
/// </summary>
/// <remarks>
/// The matchmaker only runs within a command or between two commands, so it needs no lock of its own.
/// </remarks>
public sealed class Matchmaker(Storage storage, RoomGuests guests, TimeProvider clock, TimeSpan searchTime, TimeSpan loneTime = default)
{
    /// <summary>Id of the first bot in a battle. Players' ids are larger.</summary>
    private const int BotUid = 2;

    private const int DuelSeats = 2;
    private const int CoopSeats = 4;

    private const string Region = "us";

    /// <summary>
    /// How long the server refuses to cancel a search after it has found a match, because the player's game may not
    /// have received the match yet.
    /// </summary>
    private static readonly TimeSpan TellingTime = TimeSpan.FromSeconds(10);

    private readonly List<Seeker> _seekers = [];
    private readonly Dictionary<long, DateTimeOffset> _matched = [];
    private GameServer? _game;

    /// <summary>Called when the game server is ready to send players their matches.</summary>
    public void Open(GameServer game) => _game = game;

    /// <summary>Matches the players who are searching. Call it several times per second.</summary>
    public void MatchAll() => _game?.Between(MatchSeekers);

    internal void Register(CommandTable table)
    {
        table.Add("matchingStart", call => Start(call, DuelSeats));
        table.Add("matchingCoopStart", call => Start(call, CoopSeats));
        table.Add("matchingCancel", Cancel);
        table.Add("matchingCoopCancel", Cancel);
    }

    private void Start(Call call, int seats)
    {
        if (call.IsFromBeforeStart)
        {
            return;
        }

        var player = new Player(call.State, storage);
        var seeker = new Seeker(seats, call.Account, call.Account.Starts, player.Rating, call.Now, FindBots(call, player));
        _seekers.RemoveAll(other => other.Uid == seeker.Uid);
        _matched.Remove(seeker.Uid);
        if (_game != null && (loneTime > TimeSpan.Zero || _game.IsAnybodyElseOnline(seeker.Uid)))
        {
            _seekers.Add(seeker);
        }
        else
        {
            call.PushAfterwards(seeker.Event, DescribeMatch([seeker]));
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

    /// <summary>
    /// Returns the bots that the player may meet. They are usually those of the player's league, but in their first
    /// battles all newcomers meet the same special bot.
    /// </summary>
    private int[] FindBots(Call call, Player player)
    {
        var settings = storage.GameSettings;
        if (OpenFight.CountOwn(call.Account) < settings.FirstDuels && settings.FirstDuelsBot is { } first)
        {
            return [first.Id];
        }

        var bots = storage.FindMyLeague(player)?.FindBots(player.BotLevel).Select(static bot => bot.Id).ToArray();
        return bots is { Length: > 0 } ? bots : [call.State.GetInt("botId")];
    }

    private void MatchSeekers()
    {
        // A player who has restarted the game isn't searching any more.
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

            Seeker[] group =
            [
                seeker,
                .. _seekers.Where(candidate => candidate != seeker && Fits(seeker, candidate, now))
                    .OrderBy(candidate => Math.Abs(candidate.Rating - seeker.Rating)).Take(seeker.Seats - 1),
            ];
            if (group.Length == seeker.Seats || now - seeker.Since >= (_game!.IsAnybodyElseOnline(seeker.Uid) ? searchTime : loneTime))
            {
                Match(group, now);
            }
        }
    }

    private void Match(Seeker[] group, DateTimeOffset now)
    {
        var match = DescribeMatch(group);
        foreach (var player in group)
        {
            _seekers.Remove(player);
            _matched[player.Uid] = now;
            _game!.Push(player.Uid, player.Event, match);
        }
    }

    private bool Fits(Seeker one, Seeker other, DateTimeOffset now)
    {
        // Don't match games with different versions, content or animations, because they may calculate battles
        // differently.
        if (one.Seats != other.Seats || one.Account.Versions != other.Account.Versions || !_game!.IsOnline(one.Uid) || !_game.IsOnline(other.Uid))
        {
            return false;
        }

        var hasWaited = now - one.Since > searchTime / 2 || now - other.Since > searchTime / 2;
        return hasWaited || IsNear(one, other) || IsNear(other, one);
    }

    /// <summary>Whether the other player is in a league that the seeker's own league accepts.</summary>
    private bool IsNear(Seeker seeker, Seeker other)
    {
        var leagues = storage.SortedLeagues;
        var (own, its) = (FindLeague(seeker.Rating), FindLeague(other.Rating));
        return own == its || (own >= 0 && its >= 0 && !leagues[own].MatchingOnlyInsideLeague
            && its >= own - leagues[own].SearchExtendLimits.Down && its <= own + leagues[own].SearchExtendLimits.Up);

        int FindLeague(int rating) => storage.FindLeagueByRating(rating) is { } league ? leagues.ToList().IndexOf(league) : -1;
    }

    /// <summary>
    /// Describes a match in the same way for all its players. If only two players were found for a co-op battle, they
    /// are partners. Also invites the players to a room on the server, except for a duel against a bot, which is played
    /// offline.
    /// </summary>
    private Amf DescribeMatch(Seeker[] group)
    {
        var seats = group[0].Seats;
        var room = $"{(seats == DuelSeats ? "duel" : "coop")}-{Convert.ToHexString(RandomNumberGenerator.GetBytes(8))}";
        if (seats != DuelSeats || group.Length > 1)
        {
            guests.Invite(room, group.Select(static player => player.Uid));
        }

        var players = new Amf();
        for (var i = 0; i < seats; i++)
        {
            players[i.ToString(CultureInfo.InvariantCulture)] = new Amf
            {
                ["uid"] = i < group.Length ? (int)group[i].Uid : BotUid + i - group.Length,
                ["botId"] = i < group.Length ? 0 : group[0].Bots[Random.Shared.Next(group[0].Bots.Length)],
                ["order"] = i % (seats / 2),
                ["teamId"] = 1 + (i / (seats / 2)),
            };
            if (i < group.Length)
            {
                Vouch(new Player(group[i].Account.State, storage), players[i.ToString(CultureInfo.InvariantCulture)]);
            }
        }

        return new Amf
        {
            ["roomId"] = room,
            ["region"] = Region,
            ["seed"] = RandomNumberGenerator.GetInt32(1, int.MaxValue),
            ["players"] = players,
        };
    }

    /// <summary>
    /// Adds the player's rating, castle level and cards as the server knows them, so that the other games don't have to
    /// trust what this player's game claims.
    /// </summary>
    private static void Vouch(Player player, Amf seat)
    {
        (seat["rating"], seat["ratingMax"], seat["castleLevel"]) = (player.Rating, player.RatingMax, player.CastleLevel);
        var cards = Amf.NewArray();
        foreach (var id in player.CardIds)
        {
            cards[id.ToString(CultureInfo.InvariantCulture)] = player.GetCardLevel(id);
        }

        seat["cards"] = cards;
    }

    /// <param name="Start">
    /// How often the game had been loaded when the search began. If it is loaded again, the search ends.
    /// </param>
    /// <param name="Rating">Rating when the search began.</param>
    /// <param name="Bots">
    /// Ids of the bots that may take a free seat. One of them is drawn, so that opponents change.
    /// </param>
    private sealed record Seeker(int Seats, Account Account, int Start, int Rating, DateTimeOffset Since, int[] Bots)
    {
        public string Event => Seats == DuelSeats ? "matchingSuccess" : "matchingCoopSuccess";

        public long Uid => Account.Uid;
    }
}
