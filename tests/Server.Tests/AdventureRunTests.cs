using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server;

/// <summary>Runs of the adventure: what opens them, and what their fights bring.</summary>
public sealed class AdventureRunTests : IDisposable
{
    private const int FreeMap = 1;
    private const int RareMap = 2;
    private const int MapsADay = 3;
    private const int EasyBot = 101;

    private readonly TestPlayer _player = new(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));
    private int _fights;

    private Amf Items => _player.State["items"];

    public void Dispose() => _player.Dispose();

    [Fact]
    public void Free_maps_are_there_again_with_the_first_run_of_a_day()
    {
        Assert.Equal(_player.Clock.Now.ToUnixTimeSeconds(), Start(0)["data"].GetDouble("adventureLastRestore"));
        Assert.Equal(MapsADay, Items.GetInt($"{FreeMap}"));
        for (var map = 0; map < MapsADay; map++)
        {
            Assert.False(Start(FreeMap).ContainsKey("err"));
        }

        Assert.True(Start(FreeMap).ContainsKey("err"));
        Assert.True(Start(RareMap).ContainsKey("err"));
        Assert.True(Start(-5).ContainsKey("err"));
        Assert.False(Start(0).ContainsKey("err"));
        _player.Clock.Now += TimeSpan.FromDays(1);
        Items[$"{RareMap}"] = 1;
        Assert.False(Start(RareMap).ContainsKey("err"));
        Assert.Equal((MapsADay, 0), (Items.GetInt($"{FreeMap}"), Items.GetInt($"{RareMap}")));
    }

    [Fact]
    public void A_map_leads_to_more_until_its_run_is_lost()
    {
        Start(0);
        Assert.Equal((true, false), Fight(won: true));
        Items[$"{RareMap}"] = 1;
        Start(RareMap);
        Assert.Equal((true, true), Fight(won: true));
        Assert.Equal((true, true), Fight(won: true));
        Assert.Equal((false, false), Fight(won: false));
        Assert.Equal((true, false), Fight(won: true));
    }

    [Fact]
    public void New_choices_have_their_price()
    {
        _player.State["money"]["1"] = 30;
        Assert.False(_player.Ask("adventureDeckReroll").ContainsKey("err"));
        Assert.True(_player.Ask("adventureDeckReroll").ContainsKey("err"));
        Assert.Equal(10, _player.State["money"].GetInt("1"));
    }

    private Amf Start(int map) => _player.Ask("adventureStart", ("itemId", map));

    private (bool Own, bool Buried) Fight(bool won)
    {
        var result = _player.Ask(
            "fightFinish", ("type", "adventure"), ("battleResult", won ? 1 : 2), ("botId", EasyBot), ("fightNumber", ++_fights))["ev"].ToList()
            .Find(static entry => entry.GetString("ec") == "fightResult")!["data"];
        return (result["bonusLog"].AssocSize() > 0, result.ContainsKey("treasureMapBonus") && result["treasureMapBonus"].AssocSize() > 0);
    }
}
