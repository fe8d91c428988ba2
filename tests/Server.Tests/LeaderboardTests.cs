using Kesh.Server.Accounts;
using Kesh.Server.Leaders;

namespace Kesh.Server;

/// <summary>A season ends for all at once, though each player's own end comes when he is back.</summary>
public sealed class LeaderboardTests : IDisposable
{
    private static readonly DateTimeOffset Winter = new(2027, 1, 10, 0, 0, 0, TimeSpan.Zero);

    private readonly Content.Storage _storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
    private readonly AccountStore _accounts = new(null);
    private readonly Leaderboard _leaders;
    private DateTimeOffset _now = Winter;

    public LeaderboardTests() => _leaders = new(_accounts, _storage, new Rivals(_storage, new Dictionary<string, IReadOnlyList<string>>()));

    [Fact]
    public void Who_stays_away_doesn_t_lead_the_next_season()
    {
        var rules = new PlayerRules(_storage, uid => _leaders.GetLastPlace(uid, _now.UtcDateTime));
        var (best, second) = (Create("best", 4900), Create("second", 4800));
        Assert.Equal([best.Uid, second.Uid], Top(_leaders.GetCurrent(_now.UtcDateTime, "en")));

        _now = Winter.AddMonths(2);
        Return(second);
        Assert.Equal([best.Uid, second.Uid], Top(_leaders.GetLast(_now.UtcDateTime, "en")));
        Assert.All(_leaders.GetCurrent(_now.UtcDateTime, "en").Where(static player => player.Uid >= 1000), static player => Assert.True(player.Rating < 1000));
        var letter = Assert.Single(second.State["mail"].Content.Values, static letter => letter.GetInt("place") > 0);
        Assert.Equal(2, letter.GetInt("place"));

        // Back after a whole season away: that one he didn't win.
        _now = Winter.AddMonths(5);
        Return(best);
        Assert.DoesNotContain(_leaders.GetLast(_now.UtcDateTime, "en"), static player => player.Uid >= 1000 && player.Rating > 1000);
        Assert.DoesNotContain(best.State["mail"].Content.Values, static letter => letter.GetInt("place") > 0);

        void Return(Account account) => rules.Refresh(account.State, _now);

        Account Create(string device, int rating)
        {
            var account = _accounts.FindOrCreate(device, uid => rules.Create(uid, _now));
            account.State["rating"] = account.State["ratingMax"] = rating;
            return account;
        }
    }

    [Fact]
    public void Who_has_left_the_server_s_memory_stays_on_the_list_as_he_was_then()
    {
        Assert.DoesNotContain(_leaders.GetCurrent(_now.UtcDateTime, "en"), static player => player.Uid >= 1000);
        var account = _accounts.FindOrCreate("anna", uid => new PlayerRules(_storage).Create(uid, _now));
        account.State["rating"] = account.State["ratingMax"] = 9000;
        _accounts.PutAway(account);
        _leaders.Remember(account);
        Assert.Equal((account.Uid, 9000), _leaders.GetCurrent(_now.UtcDateTime, "en").Select(static player => (player.Uid, player.Rating)).First());
    }

    /// <summary>Whoever is touched on the last season's list was as good as it says.</summary>
    [Fact]
    public void A_rival_s_profile_knows_how_he_ended_the_last_season()
    {
        var rival = _leaders.GetLast(_now.UtcDateTime, "en")[0];
        var profile = _leaders.Describe(rival.Uid, _now.UtcDateTime)!;
        Assert.Equal(rival.Rating, profile.GetInt("lastRating"));
        Assert.True(profile.GetInt("bestRating") >= rival.Rating);
    }

    public void Dispose() => _accounts.Dispose();

    private static IEnumerable<long> Top(List<Contender> list) => list.Take(2).Select(static player => player.Uid);
}
