using Kesh.Client.User;
using Kesh.Client.User.Changes;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;

namespace Kesh.Client.Tests.User;

/// <summary>
/// Tests changes that a player makes in windows. They must take effect at once and remain after a restart of the game
/// and the server.
/// </summary>
public sealed class PlayerChangeTests : IDisposable
{
    private readonly OnlinePlayer _online = new();

    private UserInfo User => _online.User;

    public void Dispose() => _online.Dispose();

    [Fact]
    public void An_upgrade_reaches_all_decks_and_the_server()
    {
        // New players have enough copies of one card to upgrade it in the tutorial. This is another one.
        var place = User.Deck.Cards.FindIndex(static card => card.Count < card.GetUpgradeCardCost());
        var card = User.Deck.Cards[place];
        var answers = new List<bool>();
        Streams.Raise(UiEvent.UpgradeCard, new CardUpgradeData(card, answers.Add));
        Assert.Equal([false], answers);

        _online.Arrange(player =>
        {
            player.SetMoney((int)MoneyId.Gold, 100_000);
            player.AddCards(card.CardId, 1000);
        });

        // A window shows an older copy of the card's data, and the player gets more of these cards while it is open.
        // The upgrade must count them too.
        var shown = User.Deck.Cards[place].Clone();
        _online.Arrange(player => player.AddCards(card.CardId, 5));
        card = User.Deck.Cards[place];
        Assert.Equal(((CardInfo)shown).Count + 5, card.Count);
        var (level, gold, count) = (card.LevelIndex, card.GetUpgradeGoldCost(), card.Count - card.GetUpgradeCardCost());
        Streams.Raise(UiEvent.UpgradeCard, new CardUpgradeData((CardInfo)shown, answers.Add));

        Assert.Equal([false, true], answers);
        Check();
        _online.Restart();
        Check();

        void Check()
        {
            Assert.Equal(100_000 - gold, User.Gold.Value);
            Assert.Equal((level + 1, count), (User.Deck.Cards[place].LevelIndex, User.Deck.Cards[place].Count));
            Assert.Same(User.Deck.Cards[place], User.AvailCards.First(owned => owned.CardId == card.CardId));
        }
    }

    /// <summary>
    /// The connection breaks after the player has taken a reward. The next login already reports the reward as taken,
    /// and then the answer to the request arrives too.
    /// </summary>
    [Fact]
    public void A_taken_reward_that_the_server_has_already_reported_is_listed_only_once()
    {
        Streams.Raise(SyncEvent.UpdateUserInfo, new Amf { ["leagueRewardsCollected"] = new Amf { ["100"] = 1 } });
        Streams.Raise(UiEvent.ClientHandlerGetLeagueReward, 100);
        Assert.Equal([100], User.CollectedRatingRewards);
    }

    [Fact]
    public void Cards_and_emojis_of_the_decks_can_be_exchanged()
    {
        var id = _online.Storage.Cards.Values.First(card => card.ShowInDeck && !User.HasCard(card.Id)).Id;
        _online.Arrange(player => player.AddCards(id, 1));
        var replaced = User.Deck.Cards[2];
        Streams.Raise(UiEvent.UserReplaceCard, new GridCellReplaceInfo(replaced, new CardInfo(null, id, 0)));
        var (first, second) = (User.EmojiDeck[0], User.AvailableEmoji.First(emoji => !User.EmojiDeck.Contains(emoji)));
        Streams.Raise(UiEvent.UserReplaceEmoji, new GridCellReplaceInfo(first, second));
        _online.Restart();
        Assert.Equal(id, User.Deck.Cards[2].CardId);
        Assert.Equal(second, User.EmojiDeck[0]);
        Assert.Empty(_online.Errors);
    }

    [Fact]
    public void A_players_notes_remain_after_a_restart()
    {
        User.SetValue("HintViewed-keys", "1");
        Assert.Equal("1", User.KeyValue["HintViewed-keys"]);
        _online.Restart();
        Assert.Equal("1", User.KeyValue["HintViewed-keys"]);
    }
}
