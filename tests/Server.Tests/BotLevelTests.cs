using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Server;

/// <summary>Tests how strong the bots are that a player meets.</summary>
public sealed class BotLevelTests : IDisposable
{
    private const int Person = 0;

    private readonly TestPlayer _player = new(CreateContent());
    private int _results;

    public void Dispose() => _player.Dispose();

    /// <param name="league">
    /// Number of the player's league. The first has bots of levels 2 to 4 and the second only of level 4. In the third,
    /// victories or defeats in a row change nothing.
    /// </param>
    /// <param name="level">The player's bot level before the duels.</param>
    /// <param name="duels">
    /// One letter for each duel: won (w), lost (l), drawn (d), left (e), won against a person (p), against a bot of no
    /// league (o) or in a co-op battle (c).
    /// </param>
    /// <param name="expected">The player's bot level afterwards.</param>
    [Theory]
    [InlineData(1, 2, "ww", 2)]
    [InlineData(1, 2, "www", 3)]
    [InlineData(1, 2, "wwlww", 2)]
    [InlineData(1, 2, "wwwww", 3)]
    [InlineData(1, 2, "wwwwww", 4)]
    [InlineData(1, 2, "wwwwwwwwww", 4)]
    [InlineData(1, 4, "lwl", 4)]
    [InlineData(1, 4, "ll", 3)]
    [InlineData(1, 4, "llllll", 2)]
    [InlineData(1, 2, "wwdw", 3)]
    [InlineData(1, 2, "wwlwwlwwlww", 3)]
    [InlineData(1, 4, "lwlwlwl", 3)]
    [InlineData(1, 2, "wpocwpoc", 2)]
    [InlineData(1, 4, "leeeee", 4)]
    [InlineData(1, 1, "w", 2)]
    [InlineData(2, 2, "l", 4)]
    [InlineData(3, 2, "wwwwllll", 2)]
    public void Many_victories_lead_to_stronger_bots_and_many_defeats_to_weaker_ones(int league, int level, string duels, int expected)
    {
        SetPlayer(league, level);
        var heard = level;
        foreach (var duel in duels)
        {
            var bot = duel is 'p' ? Person : duel is 'o' ? 99 : FindOpponents()[0];
            (string, Amf)[] fight = [("type", duel is 'c' ? "coop" : "duel"), ("botId", bot), ("opponentUid", duel is 'p' ? 1001 : 0)];
            _player.Ask("fightStarted", fight);
            var reply = _player.Ask(
                "fightFinish",
                [
                    .. fight, ("battleResult", duel switch { 'd' => 0, 'l' or 'e' => 2, _ => 1 }), ("isEscaper", duel is 'e' ? 1 : 0),
                    ("battleTotalDuration", ++_results),
                ]);
            var state = reply["ev"].ToList().Find(static told => told.GetString("ec") == "userInfo")!["data"];
            heard = state.ContainsKey("botLevel") ? state.GetInt("botLevel") : heard;
        }

        Assert.Equal((expected, expected), (_player.State.GetInt("botLevel"), heard));
    }

    /// <summary>
    /// The first digit of an opponent's id is its league, and the second digit is its level. Bot 15 is different: it
    /// has level 4, like bot 14.
    /// </summary>
    [Theory]
    [InlineData(1, 3, "13")]
    [InlineData(1, 4, "14 15")]
    [InlineData(1, 1, "12")]
    [InlineData(1, 0, "12")]
    [InlineData(2, 2, "24")]
    public void Opponents_are_drawn_from_the_leagues_bots_of_the_nearest_level(int league, int level, string expected)
    {
        SetPlayer(league, level);
        Assert.Equal(expected, string.Join(' ', FindOpponents()));
    }

    private static Storage CreateContent()
    {
        var storage = SmallContent.Create();
        storage.AddFileBinary("botLevels", Records([1, 2, 3, 4], static id => new Amf { ["difficulty"] = id * 10 }));
        storage.AddFileBinary("bots", Records([5, 12, 13, 14, 15, 24, 32, 33, 99], static _ => new Amf()));
        storage.AddFileBinary("leagues", Records([1, 2, 3], static id => new Amf
        {
            ["rating"] = id * 1000,
            ["winStreak"] = id == 3 ? 0 : 3,
            ["loseStreak"] = id == 3 ? 0 : 2,
            ["winReward"] = new Amf { ["rating"] = 1 },
            ["defeatReward"] = new Amf { ["rating"] = 1 },
            ["bots"] = Amf.Parse(((int[][])[[14, 15, 12, 13], [24], [32, 33]])[id - 1]
                .Select(static bot => new Amf { ["botLevel"] = int.Min(bot % 10, 4), ["bot"] = bot }).ToList()),
        }));
        storage.PrepareSpecialContent();
        return storage;
    }

    private static Amf Records(int[] ids, Func<int, Amf> create)
    {
        var records = Amf.NewArray();
        foreach (var id in ids)
        {
            records[$"r{id}"] = create(id);
            records[$"r{id}"]["id"] = id;
        }

        return records;
    }

    private void SetPlayer(int league, int level) =>
        (_player.State["rating"], _player.State["ratingMax"], _player.State["botLevel"]) = ((league * 1000) - 500, (league * 1000) - 500, level);

    private List<int> FindOpponents()
    {
        _player.Link.Messages.Clear();
        for (var search = 0; search < 40; search++)
        {
            _player.Ask("matchingStart");
        }

        return [.. _player.Link.Messages.SelectMany(static message => message["ev"].ToList())
            .Where(static told => told.GetString("ec") == "matchingSuccess")
            .Select(static told => told["data"]["players"]["1"].GetInt("botId")).Distinct().Order()];
    }
}
