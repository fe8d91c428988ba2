using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Seasons;

namespace Kesh.Server.Leaders;

/// <summary>
/// Ranks this server's players by their rating, in the current season and at the end of earlier ones. A season ends for
/// all players at the same moment. Final rankings are saved. Only one thread may use the leaderboard at a time.
/// </summary>
internal sealed class Leaderboard(AccountStore accounts, Storage storage, Rivals rivals) : IPastSeasons
{
    /// <summary>
    /// Each player's data for rankings, by player id; null until the first ranking. Data of players who are in memory
    /// are updated for each ranking.
    /// </summary>
    private Dictionary<long, Contender>? _absent;

    /// <summary>
    /// Start of the season in which the server last checked whether earlier rankings have to be saved; null before the
    /// first check.
    /// </summary>
    private DateTime? _keptUntil;

    private SeasonSettings Seasons => storage.SeasonSettings;

    private int StartRating => storage.LeagueSettings.SeasonsStartLeague?.GetRatingToAchieve() ?? int.MaxValue;

    public void Keep(DateTime now)
    {
        var current = Seasons.GetCurrentSeasonStart(now);
        if (current == _keptUntil || now < Seasons.FirstSeasonTimeStart)
        {
            return;
        }

        if (_keptUntil == null)
        {
            FollowMovedStarts(current);
        }

        // Set aside the rankings of seasons that haven't ended yet according to the clock. Either the clock was ahead
        // when they were saved, and new ones will replace them, or it is behind now, and they will still be needed.
        accounts.Lists.SetAsideFrom(ToUnix(current));
        var last = Seasons.GetPreviousSeasonStart(now);
        if (last < current && !accounts.Lists.Has(ToUnix(last)))
        {
            // If all players were away during the previous season, also save the ranking of the latest season in which
            // any of them played.
            var players = GetAll().ToList();
            var played = players.Select(player => player.Season < ToUnix(current) ? player.Season : player.LastSeason)
                .Where(season => season < ToUnix(current)).DefaultIfEmpty().Max();
            foreach (var start in new[] { Seasons.GetCurrentSeasonStart(FromUnix(played)), last }.Distinct())
            {
                if (start >= Seasons.FirstSeasonTimeStart && !accounts.Lists.Has(ToUnix(start)))
                {
                    accounts.Lists.Add(
                        ToUnix(start), GetFinal(players, start).Select(static player => new SeasonPlace(player.Uid, player.Rating, player.RatingMax)));
                }
            }
        }

        _keptUntil = current;
    }

    public int GetPlace(long uid, DateTime then) => accounts.Lists.GetPlace(ToUnix(Seasons.GetCurrentSeasonStart(then)), uid);

    /// <summary>Returns the player's place in the list, from 1; 0 if they don't take part.</summary>
    public static int GetPlace(List<Contender> list, long uid) => list.FindIndex(player => player.Uid == uid) + 1;

    /// <summary>Returns the current ranking, the best player first.</summary>
    public List<Contender> GetCurrent(DateTime now, string language)
    {
        var start = Seasons.GetCurrentSeasonStart(now);
        return Rank(GetAll().Select(player => InSeason(player, start)), start, Seasons.GetNextSeasonStart(now), now, language);
    }

    /// <summary>
    /// Returns the previous season's final ranking. Players without a device, such as deleted ones, are replaced by
    /// rivals.
    /// </summary>
    public List<Contender> GetLast(DateTime now, string language)
    {
        Keep(now);
        var (start, end) = (Seasons.GetPreviousSeasonStart(now), Seasons.GetCurrentSeasonStart(now));
        var places = accounts.Lists.Read(ToUnix(start));
        var players = GetAll().ToDictionary(static player => player.Uid);
        var free = Enumerable.Range(1, Rivals.Most).Select(static number => (long)number).Except(places.Select(static place => place.Uid)).ToList();
        var gone = 0;
        return places.ConvertAll(place =>
        {
            var player = players.GetValueOrDefault(place.Uid) ?? rivals.Find(place.Uid, start, end, end, language)
                ?? rivals.Find(free[gone++ % free.Count], start, end, end, language)!;
            return player with { Rating = place.Rating, RatingMax = place.RatingMax };
        });
    }

    /// <summary>Returns the public data of the player with this id; null if there is no such player.</summary>
    public Amf? Describe(long uid, DateTime now)
    {
        var start = Seasons.GetCurrentSeasonStart(now);
        var lastRating = GetLast(now, "en").Find(player => player.Uid == uid)?.Rating ?? 0;
        if (rivals.Find(uid, start, Seasons.GetNextSeasonStart(now), now, "en") is { } rival)
        {
            return Describe(rival, lastRating);
        }

        if (accounts.Peek(uid) is not { } state)
        {
            return null;
        }

        // Until a player returns after the end of a season, their record still contains their rating from that season.
        var (player, contender) = (new Player(state, storage), Contender.Of(uid, state, storage));
        var best = Math.Max(state.GetInt("seasonBestRating"), contender.Season < ToUnix(start) ? contender.RatingMax : 0);
        var usage = player.Map("fightUsedCardsInfo").Content.Select(static card => KeyValuePair.Create(int.Parse(card.Key, null), card.Value.IntValue()));
        return new Amf
        {
            ["maxRating"] = InSeason(contender, start).RatingMax,
            ["lastRating"] = lastRating,
            ["bestRating"] = best,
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

    private static long ToUnix(DateTime time) => (long)(time - DateTime.UnixEpoch).TotalSeconds;

    private static DateTime FromUnix(double time) => DateTime.UnixEpoch.AddSeconds(time);

    /// <summary>Makes up statistics that fit the rival's rating.</summary>
    private Amf Describe(Contender rival, int lastRating)
    {
        var reached = storage.SortedLeagues.Where(league => league.GetRatingToAchieve() <= rival.Rating).ToList();
        var cards = reached.SelectMany(static league => league.Cards).Distinct().ToList();
        var fights = 5 + (rival.Rating / 12);
        return new Amf
        {
            ["maxRating"] = rival.RatingMax,
            ["lastRating"] = lastRating,
            ["bestRating"] = Math.Max(lastRating, rival.Rating),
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

    /// <summary>Updates a player's data for rankings when they are removed from memory.</summary>
    public void Remember(Account account)
    {
        if (_absent != null)
        {
            _absent[account.Uid] = Contender.Of(account.Uid, account.State, storage);
        }
    }

    /// <summary>
    /// If authors have changed the start of a season that was already over, for example for the next year, moves its
    /// saved ranking to the new start. Otherwise the server would miss the ranking and make a wrong one.
    /// </summary>
    private void FollowMovedStarts(DateTime current)
    {
        foreach (var season in accounts.Lists.GetSeasons())
        {
            if (Seasons.GetNearestStart(FromUnix(season)) is { } start && start < current && !accounts.Lists.Has(ToUnix(start)))
            {
                accounts.Lists.Move(season, ToUnix(start));
            }
        }
    }

    private IEnumerable<Contender> GetAll()
    {
        _absent ??= accounts.ReadAll().ToDictionary(static player => player.Uid, player => Contender.Of(player.Uid, player.State, storage));
        foreach (var account in accounts.Present)
        {
            _absent[account.Uid] = Contender.Of(account.Uid, account.State, storage);
        }

        // Leave out players without a device. They have been deleted, or all their devices have switched to other
        // players.
        var reachable = accounts.Ways.GetReachable();
        return _absent.Values.Where(player => reachable.Contains(player.Uid));
    }

    /// <summary>
    /// Returns the player's entry for the season that began at <paramref name="start"/>. If they haven't played in that
    /// season yet, the entry contains only the part of their rating that they keep when a season begins.
    /// </summary>
    private Contender InSeason(Contender player, DateTime start) => player.Season >= ToUnix(start) ? player : AtSeasonStart(player);

    /// <summary>Returns the final ranking of the season that began at this time.</summary>
    private List<Contender> GetFinal(List<Contender> players, DateTime start)
    {
        var end = Seasons.GetNextSeasonStart(start);
        return Rank(players.Select(AtItsEnd).OfType<Contender>(), start, end, end, "en");

        Contender? AtItsEnd(Contender player)
        {
            if (player.Season < ToUnix(end))
            {
                return InSeason(player, start);
            }

            // The player has already played in a later season, so use the rating from the end of their previous season.
            // If their record doesn't say which season that was, assume that it is the one that is being ranked.
            var last = player with { Rating = player.LastRating, RatingMax = player.LastRatingMax };
            return player.LastSeason >= ToUnix(start) || player.LastSeason == 0 ? last : AtSeasonStart(last);
        }
    }

    /// <summary>Returns the player with the part of their rating that they keep when a season begins.</summary>
    private Contender AtSeasonStart(Contender player) =>
        player with { Rating = Math.Min(player.Rating, StartRating), RatingMax = Math.Min(player.RatingMax, StartRating) };

    /// <summary>Sorts the players and adds rivals. Players without a rating don't take part.</summary>
    private List<Contender> Rank(IEnumerable<Contender> players, DateTime start, DateTime end, DateTime now, string language)
    {
        var list = players.Where(static player => player.Rating > 0).ToList();
        list.AddRange(rivals.Get(Rivals.Most - list.Count, start, end, now, language));
        return [.. list.OrderByDescending(static player => player.Rating).ThenByDescending(static player => player.Uid)];
    }
}
