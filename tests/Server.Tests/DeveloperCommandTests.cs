/*
 * Sends commands through a TestPlayer and compares the player's state before and after, to pin
 * down who may change data directly and which values are accepted. Each test builds its own player
 * from the small content, and only isDev: true opens these commands. A refusal must return its
 * error code and also leave the dumped state identical.
 */
using Kesh.Core.Amf3;

namespace Kesh.Server;

public sealed class DeveloperCommandTests
{
    /// <summary>
    /// The card entry has a count but no level, so the test can show that fields left out of a
    /// request survive.
    /// </summary>
    private static readonly (string, Amf)[] Wealth =
    [
        ("money", Map(("2", 70), ("4", 80))), ("skills", Map(("LEAGUE_RATING", 1200), ("BATLLE_PASS_SCORES", 40))),
        ("castleLevel", 2), ("cards", new Amf { ["1"] = Map(("count", 900)) }),
    ];

    [Fact]
    public void Developers_can_change_a_players_data()
    {
        using var player = new TestPlayer(SmallContent.Create(), isDev: true);
        var level = player.State["cards"]["1"].GetInt("level");
        Assert.False(player.Ask("setUserData", Wealth).ContainsKey("err"));
        var state = player.State;
        Assert.Equal((70, 80), (state["money"].GetInt("2"), state["money"].GetInt("4")));
        // LEAGUE_RATING is sent among the skills but must arrive in the state's own "rating"
        // field, while BATLLE_PASS_SCORES stays a skill.
        Assert.Equal((1200, 40), (state.GetInt("rating"), state["skills"].GetInt("BATLLE_PASS_SCORES")));
        Assert.Equal((900, level, 2), (state["cards"]["1"].GetInt("count"), state["cards"]["1"].GetInt("level"), state.GetInt("castleLevel")));
    }

    [Fact]
    public void Other_players_cannot_use_the_developers_commands()
    {
        using var player = new TestPlayer(SmallContent.Create());
        var before = player.State.Dump();
        foreach (var name in (string[])["setUserData", "debugOfferAdd", "debugMakePayment", "completeCareerQuest", "completeCareerStage", "skipCareerTo"])
        {
            Assert.Equal("NO_DEVELOPER", player.Ask(name, Wealth).GetString("err"));
        }

        Assert.Equal(before, player.State.Dump());
    }

    /// <summary>
    /// Key "2" of money is accepted with 70 above, so -1 is refused here for its value, not its
    /// key.
    /// </summary>
    [Theory]
    [InlineData("money", "1", 1)]
    [InlineData("money", "gold", 1)]
    [InlineData("money", "2", -1)]
    [InlineData("items", "99", 1)]
    [InlineData("skills", "LUCK", 1)]
    public void Values_that_the_content_does_not_know_are_refused(string part, string key, int value)
    {
        using var player = new TestPlayer(SmallContent.Create(), isDev: true);
        var before = player.State.Dump();
        // The valid castleLevel comes before the wrong part, so applying entries one by one until
        // the first error would change the dump.
        Assert.Equal("WRONG_DATA", player.Ask("setUserData", ("castleLevel", 2), (part, Map((key, value)))).GetString("err"));
        Assert.Equal(before, player.State.Dump());
    }

    private static Amf Map(params ReadOnlySpan<(string Key, int Value)> entries)
    {
        var map = Amf.NewArray();
        foreach (var (key, value) in entries)
        {
            map[key] = value;
        }

        return map;
    }
}
