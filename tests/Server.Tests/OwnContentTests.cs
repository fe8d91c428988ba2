using Kesh.Content;
using Kesh.Runtime;
using Kesh.Server.Accounts;

namespace Kesh.Server;

/// <summary>The game's own content, as it is packed beside the executables.</summary>
public class OwnContentTests
{
    [Fact]
    public void A_new_player_can_fight_at_once()
    {
        using var quiet = Log.AddSink((_, _) => { });
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        var state = new PlayerRules(storage).Create(1000, DateTimeOffset.UnixEpoch.AddYears(50));
        var player = new Player(state, storage);

        Assert.Equal(storage.GameSettings.DeckSize, state["decks"]["1"].AssocSize());
        Assert.Contains(state.GetInt("botId"), storage.Bots.Keys);
        Assert.All(state["cards"].Content.Keys, id => Assert.True(storage.Cards[int.Parse(id)].ShowInDeck));
        Assert.True(player.GetMoney(2) > 0);
        Assert.NotEmpty(storage.FindMyLeague(player)!.Bots);
    }
}
