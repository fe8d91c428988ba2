using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server;

/// <summary>What waits for a player in the game's own content is paid once, and only when it is due.</summary>
public sealed class RewardTests : IDisposable
{
    private readonly TestPlayer _player = new(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));

    public void Dispose() => _player.Dispose();

    [Fact]
    public void For_a_rating()
    {
        Refused("leagueRewardCollect", ("rating", 40));
        _player.State["ratingMax"] = 45;
        Assert.Equal(50, Log("leagueRewardCollect", ("rating", 40))["0"].GetInt("money"));
        Assert.Equal(550, _player.State["money"].GetInt("2"));
        Refused("leagueRewardCollect", ("rating", 40));
        Refused("leagueRewardCollect", ("rating", 41));
    }

    [Fact]
    public void For_each_day()
    {
        for (var day = 1; day <= 8; day++)
        {
            Assert.Equal((day - 1) % 7 + 1, _player.State.GetInt("dailyRewardsIndex"));
            Assert.NotEqual(0, Log("dailyRewardGet").AssocSize());
            Refused("dailyRewardGet");
            _player.Clock.Now += TimeSpan.FromDays(1);
        }

        Assert.Equal(2, _player.State.GetInt("dailyRewardsId"));
    }

    [Fact]
    public void For_the_points_of_a_season()
    {
        _player.State["money"]["1"] = 60;
        Assert.False(_player.Ask("battlePassBuyRewardLevel").ContainsKey("err"));
        Assert.Equal(["money", "regeneration", "skills"], _player.Link.Messages[^1]["ev"][0]["data"].Content.Keys.Order());
        Refused("battlePassBuyRewardLevel");
        var points = _player.State["skills"].GetInt("BATLLE_PASS_SCORES");
        Assert.NotEqual(0, Log("battlePassRewardCollect", ("points", points), ("isPremium", Amf.Parse(false))).AssocSize());
        Refused("battlePassRewardCollect", ("points", points), ("isPremium", Amf.Parse(false)));
        Refused("battlePassRewardCollect", ("points", points), ("isPremium", Amf.Parse(true)));

        // The next season begins with nothing.
        _player.Clock.Now += TimeSpan.FromDays(100);
        var data = _player.Ask("battlePassCheckSeason")["data"];
        Assert.Equal(0, data["skills"].GetInt("BATLLE_PASS_SCORES"));
        Assert.Equal(0, data["battlePassRewardCollected"]["free"].AssocSize());
    }

    private Amf Log(string command, params (string, Amf)[] fields)
    {
        var reply = _player.Ask(command, fields);
        Assert.Equal("", reply.GetString("err"));
        return reply["data"]["bonusLog"];
    }

    private void Refused(string command, params (string, Amf)[] fields) =>
        Assert.True(_player.Ask(command, fields).ContainsKey("err"));
}
