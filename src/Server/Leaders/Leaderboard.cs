using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server.Leaders;

/// <summary>
/// The players of this server by their rating, in this season and at the end of the last one. A season ends for all at once,
/// whoever was here since. One thread at a time, like all that works with accounts.
/// </summary>
internal sealed class Leaderboard(AccountStore accounts, Storage storage, Rivals rivals)
{
    /// <summary>Players who aren't in memory, as they were when they left it or when somebody first asked for a list.</summary>
    private Dictionary<long, Contender>? _absent;

    private SeasonSettings Seasons => storage.SeasonSettings;

    private int StartRating => storage.LeagueSettings.SeasonsStartLeague?.GetRatingToAchieve() ?? int.MaxValue;

    /// <summary>The best first.</summary>
    public List<Contender> GetCurrent(DateTime now, string language)
    {
        var start = Seasons.GetCurrentSeasonStart(now);
        var began = (start - DateTime.UnixEpoch).TotalSeconds;
        return Rank(
            GetAll().Select(player => player.Season >= began ? player : AtSeasonStart(player)),
            start, Seasons.GetNextSeasonStart(now), now, language);
    }

    /// <summary>As the last season ended. It stays so until this one is over.</summary>
    public List<Contender> GetLast(DateTime now, string language)
    {
        var (start, end) = (Seasons.GetPreviousSeasonStart(now), Seasons.GetCurrentSeasonStart(now));
        var (began, ended) = ((start - DateTime.UnixEpoch).TotalSeconds, (end - DateTime.UnixEpoch).TotalSeconds);
        return Rank(GetAll().Select(AtItsEnd).OfType<Contender>(), start, end, end, language);

        Contender? AtItsEnd(Contender player)
        {
            if (player.Season < ended)
            {
                return player.Season >= began ? player : AtSeasonStart(player);
            }

            // Who is new in this season wasn't there.
            var last = player with { Rating = player.LastRating, RatingMax = player.LastRating };
            return player.LastRating <= 0 ? null : player.LastSeason >= began || player.LastSeason == 0 ? last : AtSeasonStart(last);
        }
    }

    /// <summary>From 1, for who has fought in the season that has just ended, else 0.</summary>
    public int GetLastPlace(long uid, DateTime now)
    {
        var began = (Seasons.GetPreviousSeasonStart(now) - DateTime.UnixEpoch).TotalSeconds;
        var hasFought = accounts.Peek(uid) is { } state && state.GetDouble("battlePassLastSeasonTime") >= began && state.GetInt("rating") > 0;
        return hasFought ? GetPlace(GetLast(now, "en"), uid) : 0;
    }

    /// <summary>From 1. 0 for who took no part.</summary>
    public static int GetPlace(List<Contender> list, long uid) => list.FindIndex(player => player.Uid == uid) + 1;

    /// <summary>What anybody may know of a player; none if there is nobody with this number.</summary>
    public Amf? Describe(long uid, DateTime now)
    {
        var start = Seasons.GetCurrentSeasonStart(now);
        if (rivals.Find(uid, start, Seasons.GetNextSeasonStart(now), now) is { } rival)
        {
            return Describe(rival with { LastRating = rivals.Find(uid, Seasons.GetPreviousSeasonStart(now), start, start)!.Rating });
        }

        if (accounts.Peek(uid) is not { } state)
        {
            return null;
        }

        var player = new Player(state, storage);
        var usage = player.Map("fightUsedCardsInfo").Content.Select(static card => KeyValuePair.Create(int.Parse(card.Key, null), card.Value.IntValue()));
        return new Amf
        {
            ["maxRating"] = player.RatingMax,
            ["lastRating"] = state.GetInt("seasonLastRating"),
            ["bestRating"] = state.GetInt("seasonBestRating"),
            ["collectedCards"] = player.CardIds.Count(),
            ["castleLevel"] = player.CastleLevel,
            ["winCount"] = state.GetInt("winCount"),
            ["fightsCount"] = state.GetInt("fightsCount"),
            ["flawlessFightsCount"] = state.GetInt("flawlessFightsCount"),
            ["favoriteCard"] = FavoriteCard.Find(storage, usage, player.GetDeck())?.Id ?? 0,
            ["avatarId"] = state.GetInt("avatarId"),
            ["avatarFrameId"] = state.GetInt("avatarFrameId"),
        };
    }

    /// <summary>As if he had fought his way up there.</summary>
    private Amf Describe(Contender rival)
    {
        var reached = storage.SortedLeagues.Where(league => league.GetRatingToAchieve() <= rival.Rating).ToList();
        var cards = reached.SelectMany(static league => league.Cards).Distinct().ToList();
        var fights = 5 + (rival.Rating / 12);
        return new Amf
        {
            ["maxRating"] = rival.RatingMax,
            ["lastRating"] = rival.LastRating,
            ["bestRating"] = Math.Max(rival.LastRating, rival.Rating),
            ["collectedCards"] = cards.Count,
            ["castleLevel"] = Math.Max(1, reached.Count),
            ["winCount"] = fights * (50 + (int)(rival.Uid % 15)) / 100,
            ["fightsCount"] = fights,
            ["flawlessFightsCount"] = fights / 9,
            ["favoriteCard"] = cards.Count > 0 ? cards[(int)rival.Uid % cards.Count] : 0,
            ["avatarId"] = rival.AvatarId,
            ["avatarFrameId"] = rival.AvatarFrameId,
        };
    }

    /// <summary>The player leaves the memory.</summary>
    public void Remember(Account account)
    {
        if (_absent != null)
        {
            _absent[account.Uid] = Contender.Of(account.Uid, account.State);
        }
    }

    private IEnumerable<Contender> GetAll()
    {
        _absent ??= accounts.ReadAll().ToDictionary(static player => player.Uid, static player => Contender.Of(player.Uid, player.State));
        foreach (var account in accounts.Present)
        {
            _absent[account.Uid] = Contender.Of(account.Uid, account.State);
        }

        // Who was left behind for another player isn't there any more, nor is who was deleted.
        var reachable = accounts.Ways.GetReachable();
        return _absent.Values.Where(player => reachable.Contains(player.Uid));
    }

    /// <summary>What the season's beginning leaves of an earlier rating.</summary>
    private Contender AtSeasonStart(Contender player) =>
        player with { Rating = Math.Min(player.Rating, StartRating), RatingMax = Math.Min(player.RatingMax, StartRating) };

    private List<Contender> Rank(IEnumerable<Contender> players, DateTime start, DateTime end, DateTime now, string language)
    {
        var list = players.ToList();
        list.AddRange(rivals.Get(Rivals.Most - list.Count, start, end, now, language));
        return [.. list.OrderByDescending(static player => player.Rating).ThenByDescending(static player => player.Uid)];
    }
}
