using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Server.Tests;

/// <summary>Tests what the server does if the clock of its device is wrong.</summary>
public sealed class ClockTests : IDisposable
{
    private readonly TestPlayer _player;

    /// <summary>Id of a chest that the player can look into.</summary>
    private readonly int _chest;

    public ClockTests()
    {
        var storage = Accounts.ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        storage.UseFourSeasons();
        _chest = storage.AddChest(MobileBankItems.BehaviourE.fortune).Id;
        _player = new TestPlayer(storage, isDev: true);
    }

    /// <summary>A rating of the highest league.</summary>
    private int High => _player.Storage.GetTopRating();

    public void Dispose() => _player.Dispose();

    [Fact]
    public void Nothing_waits_for_a_date_that_the_clock_showed_by_mistake()
    {
        (_player.State["rating"], _player.State["ratingMax"]) = (900, 900);
        Live();
        _player.Clock.Now += TimeSpan.FromDays(400);
        Live();
        _player.Clock.Now -= TimeSpan.FromDays(400);
        Live();

        // Some dates are still far in the future. That is no problem if they only end something or are only remembered,
        // because the player doesn't wait for them.
        var waits = Find(_player.State, "", _player.Clock.Now.AddDays(46).ToUnixTimeSeconds());
        Assert.Equal(
            [], waits.Where(static place => !place.Contains("date_end", StringComparison.Ordinal)
                && !place.Contains("Before", StringComparison.Ordinal)));
    }

    /// <summary>
    /// The device's battery was empty, so its clock shows a date more than a year ago. A little later, it gets the
    /// right time from the network.
    /// </summary>
    [Fact]
    public void A_clock_that_was_far_behind_ends_neither_season_nor_event()
    {
        (_player.State["rating"], _player.State["ratingMax"]) = (900, 900);
        Live();
        _player.Clock.Now += TimeSpan.FromDays(3);
        Live();
        _player.State["skills"][Skill.BattlePassScores] = 300;
        _player.State["skills"][Skill.BattlePassPremium] = 1;
        var before = Describe();
        _player.Clock.Now -= TimeSpan.FromDays(400);
        Live();
        _player.Clock.Now += TimeSpan.FromDays(400) + TimeSpan.FromMinutes(5);
        Live();
        Assert.Equal(before, Describe());

        // When the next season really begins, the points of this season are gone.
        _player.Clock.Now += TimeSpan.FromDays(93);
        Live();
        Assert.Equal(0, _player.State["skills"].GetInt(Skill.BattlePassScores));

        // Each new day may send a letter with the rewards of errands that happen to be finished.
        string Describe() => $"{_player.State["skills"].GetInt(Skill.BattlePassScores)} {_player.State["skills"].GetInt(Skill.BattlePassPremium)} "
            + $"{_player.State.GetInt("rating")} "
            + $"{_player.State["mail"].Content.Values.Count(static letter => letter.GetInt("mailId") != (int)Letters.FinishedErrands)} "
            + string.Join(' ', _player.State["adventures"].Content.Select(
                static entry => $"{entry.Key}: {entry.Value.GetLong("startTime")} {entry.Value.GetInt("openStages")}"));
    }

    /// <summary>
    /// For a moment, the clock is 70 days ahead and shows a date in the next season. The present season must still end
    /// when it is really over.
    /// </summary>
    /// <param name="lastDay">Last day on which the player plays in the old season.</param>
    /// <param name="returnDay">First day on which they play in the new season, which begins on day 59.</param>
    [Theory]
    [InlineData(0, 62)]
    [InlineData(50, 62)]
    [InlineData(50, 75)]
    public void A_clock_that_was_ahead_does_not_keep_the_season_from_ending(int lastDay, int returnDay)
    {
        var start = _player.Clock.Now;
        Live();
        _player.Clock.Now = start.AddDays(70);
        Live();
        _player.Clock.Now = start.AddMinutes(5);
        Live();
        _player.Clock.Now = start.AddDays(lastDay).AddMinutes(10);
        Live();
        _player.State["skills"][Skill.BattlePassScores] = 300;
        _player.State["rating"] = _player.State["ratingMax"] = High;
        _player.Clock.Now = start.AddDays(returnDay);
        Assert.Equal("seasonEnd", Assert.Single(_player.Ask("fp")["ev"].ToList()).GetString("ec"));
        Assert.Equal(0, _player.State["skills"].GetInt(Skill.BattlePassScores));
        Assert.Equal(_player.Storage.GetSeasonRating(), _player.State.GetInt("rating"));
    }

    /// <summary>
    /// The clock passes the season's start twice: it was a little ahead when the season seemed to begin, or it is set
    /// back after some days in the new season. The second time must not end the new season.
    /// </summary>
    /// <param name="played">Minutes from the season's start to the player's visit before the clock is set back.</param>
    /// <param name="back">Minutes from the clock's new time to the season's start.</param>
    [Theory]
    [InlineData(4, 2)]
    [InlineData(3 * 24 * 60, 60)]
    [InlineData(3 * 24 * 60, 6 * 24 * 60)]
    public void A_season_that_seems_to_begin_twice_ends_only_once(int played, int back)
    {
        Live();
        var start = new DateTimeOffset(_player.Storage.SeasonSettings.GetNextSeasonStart(_player.Clock.Now.UtcDateTime), TimeSpan.Zero);
        _player.Clock.Now = start.AddMinutes(played);
        Live();
        _player.State["skills"][Skill.BattlePassScores] = 300;
        _player.State["skills"][Skill.BattlePassPremium] = 1;
        _player.State["rating"] = _player.State["ratingMax"] = High;
        foreach (var minute in new[] { -back, 1, 2, played + 5 })
        {
            _player.Clock.Now = start.AddMinutes(minute);
            Live();
            Assert.Equal((300, 1, High), Describe());
        }

        // The season still ends when it is really over.
        _player.Clock.Now += TimeSpan.FromDays(93);
        Live();
        Assert.Equal((0, 0), (Describe().Points, Describe().Premium));

        (int Points, int Premium, int Rating) Describe() => (
            _player.State["skills"].GetInt(Skill.BattlePassScores), _player.State["skills"].GetInt(Skill.BattlePassPremium),
            _player.State.GetInt("rating"));
    }

    /// <summary>The clock is a month behind for three days, and shows dates in the previous season.</summary>
    [Fact]
    public void A_clock_that_was_behind_for_days_does_not_end_the_season()
    {
        _player.Clock.Now += TimeSpan.FromDays(65);
        Live();
        _player.State["skills"][Skill.BattlePassScores] = 300;
        _player.Clock.Now -= TimeSpan.FromDays(30);
        Live();
        _player.Clock.Now += TimeSpan.FromDays(3);
        Live();
        _player.Clock.Now += TimeSpan.FromDays(30);
        Live();
        Assert.Equal(300, _player.State["skills"].GetInt(Skill.BattlePassScores));
    }

    /// <summary>
    /// The server ignores a search for an opponent that was sent before the game's last start. A search after the start
    /// must count, even if the clock has been set back in the meantime.
    /// </summary>
    [Fact]
    public void After_the_clock_is_set_back_new_commands_do_not_count_as_from_before_the_games_start()
    {
        var told = new Accounts.ToldStates();
        told.Tell([], _player.Clock.Now);
        told.MarkStart();
        told.Clear();
        Assert.False(told.IsFromBeforeStart(told.Tell([], _player.Clock.Now.AddHours(-1))));
    }

    private static IEnumerable<string> Find(Amf part, string path, long latest) => part.Content.SelectMany(entry =>
        entry.Value.IsArray() ? Find(entry.Value, $"{path}/{entry.Key}", latest)
        : entry.Value.DoubleValue() > latest ? [$"{path}/{entry.Key}: {entry.Value}"] : []);

    private void Live()
    {
        _player.Ask("checkQuests");
        _player.Ask("getDailyOffers");
        _player.Ask("dailyRewardGet");
        _player.Ask("bankChestFortuneInit", ("bankItemId", _chest));
        foreach (var source in new[] { "chest", "dailyOffers", "offer" })
        {
            _player.Ask("videoViewed", ("source", source), ("status", 3));
        }
    }
}
