using Kesh.Server.Accounts;
using Kesh.Server.Leaders;

namespace Kesh.Server;

/// <summary>
/// Tests the lists of the best players. A season ends for all players at the same time, but the data of a player who is
/// away changes only when they return.
/// </summary>
public sealed class LeaderboardTests : IDisposable
{
    private static readonly DateTimeOffset Winter = new(2027, 1, 10, 0, 0, 0, TimeSpan.Zero);

    private readonly Content.Storage _storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
    private readonly AccountStore _accounts = new(null);
    private readonly Leaderboard _leaders;
    private DateTimeOffset _now = Winter;

    public LeaderboardTests()
    {
        _storage.UseFourSeasons();
        _leaders = new(_accounts, _storage, new Rivals(_storage, new Dictionary<string, IReadOnlyList<string>>()));
    }

    /// <summary>A rating that is higher than those of all rivals.</summary>
    private int High => 2 * _storage.GetTopRating();

    [Fact]
    public void A_player_who_stays_away_does_not_lead_the_next_season()
    {
        var (best, second) = (Create("best", High + 200), Create("second", High + 100));
        Assert.Equal([best.Uid, second.Uid], Top(_leaders.GetCurrent(_now.UtcDateTime, "en")));

        _now = Winter.AddMonths(2);
        Return(second);
        Assert.Equal([best.Uid, second.Uid], Top(_leaders.GetLast(_now.UtcDateTime, "en")));
        Assert.All(
            _leaders.GetCurrent(_now.UtcDateTime, "en").Where(static player => player.Uid >= 1000),
            player => Assert.Equal(_storage.GetSeasonRating(), player.Rating));
        Assert.Equal([2], PlacesOf(second));

        // The best player returns after missing a whole season. They still get the reward for the season before it.
        // Their high rating must not appear on the list of the missed season.
        _now = Winter.AddMonths(5);
        Return(best);
        Assert.DoesNotContain(_leaders.GetLast(_now.UtcDateTime, "en"), player => player.Uid >= 1000 && player.Rating > _storage.GetSeasonRating());
        Assert.Equal([1], PlacesOf(best));
    }

    /// <summary>
    /// After the season, one player on the list is deleted, one returns late, and others climb higher. The ratings on
    /// the list and the places of the remaining players must stay the same.
    /// </summary>
    [Fact]
    public void The_list_of_the_previous_season_no_longer_changes()
    {
        var (best, second, third, newcomer) = (Create("best", High + 200), Create("second", High + 100), Create("third", High), Create("newcomer", 0));
        _now = Winter.AddMonths(2);
        Return(best);
        var list = _leaders.GetLast(_now.UtcDateTime, "en");
        Assert.Equal(Rivals.Most, list.Count);
        Assert.DoesNotContain(list, player => player.Uid == newcomer.Uid);
        best.State["rating"] = best.State["ratingMax"] = High + 4000;
        newcomer.State["rating"] = newcomer.State["ratingMax"] = High + 3000;
        _accounts.Delete(second.Uid);
        _leaders.Keep(DateTime.UnixEpoch.AddDays(3));
        _now = Winter.AddMonths(3);

        var later = _leaders.GetLast(_now.UtcDateTime, "en");
        Assert.Equal(list.Select(static player => player.Rating), later.Select(static player => player.Rating));
        Assert.InRange(later[1].Uid, 1, Rivals.Most);
        Assert.Equal(Rivals.Most, later.Select(static player => player.Uid).Distinct().Count());
        Return(third);
        Assert.Equal([3], PlacesOf(third));
    }

    /// <summary>Players see both seasons in a rival's profile.</summary>
    [Fact]
    public void Rivals_keep_their_names_in_the_next_season_but_not_their_places()
    {
        var names = Enumerable.Range(1, Rivals.Most).Select(static number => $"Rival {number}").ToList();
        var rivals = new Rivals(_storage, new Dictionary<string, IReadOnlyList<string>> { ["en"] = names });
        var leaders = new Leaderboard(_accounts, _storage, rivals);
        _now = Winter.AddMonths(2);
        var (last, current) = (leaders.GetLast(_now.UtcDateTime, "en"), leaders.GetCurrent(_now.UtcDateTime, "en"));
        Assert.Equal(Describe(last), Describe(current));
        Assert.Equal(Rivals.Most, current.DistinctBy(static player => player.Name).Count());
        Assert.NotEqual(Top(last), Top(current));
        Assert.All(current, player => Assert.Equal(player.Rating, leaders.Describe(player.Uid, _now.UtcDateTime)!.GetInt("maxRating")));

        static IEnumerable<(long, string, int, int)> Describe(List<Contender> list) =>
            list.OrderBy(static player => player.Uid).Select(static player => (player.Uid, player.Name, player.AvatarId, player.AvatarFrameId));
    }

    /// <summary>
    /// Earlier versions of the server saved no lists. The list must then be made from the players' data, which shows
    /// how the season ended for them.
    /// </summary>
    [Fact]
    public void A_missing_list_of_the_previous_season_is_made_from_the_players_data()
    {
        var (best, second) = (Create("best", High + 200), Create("second", High + 100));
        _now = Winter.AddMonths(2);
        new PlayerRules(_storage).Refresh(second.State, _now);
        second.State["rating"] = second.State["ratingMax"] = High + 1000;
        Assert.Equal([best.Uid, second.Uid], Top(_leaders.GetLast(_now.UtcDateTime, "en")));
        Return(best);
        Assert.Equal([1], PlacesOf(best));
    }

    /// <summary>
    /// The device's clock was two months ahead for a while, so the server ended the season. But the season is really
    /// still running, and ends again later.
    /// </summary>
    [Fact]
    public void A_season_that_ended_only_by_a_wrong_clock_leaves_no_list()
    {
        var (early, late) = (Create("early", High), Create("late", 100));
        _now = Winter.AddMonths(2);
        Return(early);
        _now = Winter;
        Return(late);
        late.State["rating"] = late.State["ratingMax"] = High + 1000;
        _now = Winter.AddMonths(2);
        Return(late);
        Assert.Equal([1], PlacesOf(late));
    }

    /// <summary>
    /// The best player of the winter stays away, and the second one climbs higher in later seasons. Then the clock is
    /// eleven months behind for a while.
    /// </summary>
    [Fact]
    public void A_clock_that_was_behind_takes_no_place_of_an_earlier_season_away()
    {
        var (best, second) = (Create("best", High + 200), Create("second", High + 100));
        foreach (var months in new[] { 2, 5, 8 })
        {
            _now = Winter.AddMonths(months);
            Return(second);
            second.State["rating"] = second.State["ratingMax"] = High + 1000;
        }

        _now = Winter.AddMonths(-3);
        Return(second);
        _now = Winter.AddMonths(8).AddDays(1);
        Return(second);
        Return(best);
        Assert.Equal([1], PlacesOf(best));
        Assert.Equal(second.Uid, _leaders.GetLast(_now.UtcDateTime, "en")[0].Uid);
    }

    /// <summary>
    /// The player had a high rating at the end of the season, and begins the next one with a lower rating. The
    /// profile must show both ratings.
    /// </summary>
    [Fact]
    public void A_profile_shows_this_season_and_the_previous_one_separately()
    {
        var absent = Create("absent", High);
        _now = Winter.AddMonths(2);
        var profile = _leaders.Describe(absent.Uid, _now.UtcDateTime)!;
        var now = _leaders.GetCurrent(_now.UtcDateTime, "en").Find(player => player.Uid == absent.Uid)!;
        Assert.Equal(_storage.GetSeasonRating(), now.Rating);
        Assert.Equal((now.Rating, High, High), (profile.GetInt("maxRating"), profile.GetInt("lastRating"), profile.GetInt("bestRating")));
    }

    [Fact]
    public void A_player_who_is_no_longer_in_memory_stays_on_the_list_with_their_last_rating()
    {
        Assert.DoesNotContain(_leaders.GetCurrent(_now.UtcDateTime, "en"), static player => player.Uid >= 1000);
        var account = _accounts.FindOrCreate("anna", uid => new PlayerRules(_storage).Create(uid, _now));
        account.State["rating"] = account.State["ratingMax"] = High + 4000;
        _accounts.PutAway(account);
        _leaders.Remember(account);
        Assert.Equal((account.Uid, High + 4000), _leaders.GetCurrent(_now.UtcDateTime, "en").Select(static player => (player.Uid, player.Rating)).First());
    }

    /// <summary>
    /// The game shows the profile of a player on the previous season's list. It must contain the same rating as the
    /// list.
    /// </summary>
    [Fact]
    public void A_rivals_profile_contains_their_rating_of_the_previous_season()
    {
        var rival = _leaders.GetLast(_now.UtcDateTime, "en")[0];
        var profile = _leaders.Describe(rival.Uid, _now.UtcDateTime)!;
        Assert.Equal(rival.Rating, profile.GetInt("lastRating"));
        Assert.True(profile.GetInt("bestRating") >= rival.Rating);
    }

    public void Dispose() => _accounts.Dispose();

    private static IEnumerable<int> PlacesOf(Account account) =>
        account.State["mail"].Content.Values.Select(static letter => letter.GetInt("place")).Where(static place => place > 0);

    private void Return(Account account) => new PlayerRules(_storage, _leaders).Refresh(account.State, _now);

    private Account Create(string device, int rating)
    {
        var account = _accounts.FindOrCreate(device, uid => new PlayerRules(_storage, _leaders).Create(uid, _now));
        account.State["rating"] = account.State["ratingMax"] = rating;
        return account;
    }

    private static IEnumerable<long> Top(List<Contender> list) => list.Take(2).Select(static player => player.Uid);
}
