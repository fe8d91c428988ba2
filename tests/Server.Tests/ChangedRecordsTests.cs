/*
 * Each test brings a player's saved state into a condition that names a missing record, logs the
 * player in, and checks the repaired state or the letters. The setup either writes an absent id
 * directly or moves a sound entry to one. Changes to the content in _player.Storage and to
 * _player.State have to come before LogIn, since the repair under test happens there. Two helpers
 * at the end, FindLetters and Claim, read the mailbox, and Claim also proves that exactly one
 * letter of a kind exists.
 */
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Shop;
using Kesh.Testing;

namespace Kesh.Server;

/// <summary>
/// Tests what players keep if authors remove or change records. The player's data contain ids that the content doesn't
/// have, as if their records had just been removed.
/// </summary>
public sealed class ChangedRecordsTests : IDisposable
{
    /// <summary>
    /// The content must have no card, emoji, chest, letter, event or quest with this id. The emoji
    /// test also needs 1000, as Removed + 1, to be free.
    /// </summary>
    private const int Removed = 999;
    private const int Gold = 2;
    private const int EventPoints = 5;

    /// <summary>
    /// xUnit creates a new instance of the class for each case, so a case starts with its own
    /// player and its own call to Load.
    /// </summary>
    private readonly TestPlayer _player = new(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));

    public void Dispose() => _player.Dispose();

    /// <summary>
    /// The player has ten cards. Number 10 is the best one, and the others follow from 1 to 9. 0 is a removed card.
    /// </summary>
    [Theory]
    [InlineData("a removed card", new[] { 3, 0, 1, 2, 4, 5, 6, 7 }, new[] { 3, 1, 2, 4, 5, 6, 7, 10 })]
    [InlineData("a larger size", new[] { 3, 4, 5, 6, 7 }, new[] { 3, 4, 5, 6, 7, 10, 1, 2 })]
    [InlineData("a smaller size", new[] { 10, 9, 8, 7, 6, 5, 4, 3, 2, 1 }, new[] { 10, 9, 8, 7, 6, 5, 4, 3 })]
    [InlineData("no change", new[] { 8, 7, 6, 5, 4, 3, 2, 1 }, new[] { 8, 7, 6, 5, 4, 3, 2, 1 })]
    public void Decks_stay_complete_after(string change, int[] saved, int[] expected)
    {
        Assert.NotEmpty(change);
        _player.Storage.GameSettings.DeckSize = 8;
        // Prepend puts the missing id at index 0, so that the numbers in the test data are indexes
        // into this array: 0 is Removed, and 1 to 10 are real cards.
        var cards = _player.Storage.Cards.Values.Where(static card => card.ShowInDeck).Select(static card => card.Id).Take(10).Prepend(Removed).ToArray();
        var player = new Player(_player.State, _player.Storage);
        _player.State["cards"] = Amf.NewArray();
        // The counts fall from 20 for number 0 to 10 for number 10. Number 1 has 19 copies and
        // number 9 has 11, which gives the order 1 to 9. Number 10 has the fewest copies and comes
        // first only because of its higher level.
        foreach (var (number, id) in cards.Index())
        {
            player.SetCard(id, count: 20 - number, level: number == 10 ? 1 : 0);
        }

        // In the first case, the deck loses number 0, the cards after it move up, and the free
        // last place goes to number 10, the best card that isn't in the deck yet.
        player.SetDeck(2, Array.ConvertAll(saved, number => cards[number]));
        _player.LogIn();
        Assert.Equal(Array.ConvertAll(expected, number => cards[number]), _player.State["decks"]["2"].ToList().Select(static card => card.IntValue()));
        // Only the deck loses the removed card. The player's collection must keep it.
        Assert.True(player.HasCard(Removed));
    }

    /// <summary>All players have the emoji 1 to 4. This player has also earned the emoji 8.</summary>
    [Theory]
    [InlineData("a removed emoji", new[] { 3, Removed, 8, 1 }, new[] { 3, 2, 8, 1 })]
    [InlineData("two removed emoji", new[] { Removed, 1, 2, Removed + 1 }, new[] { 3, 1, 2, 4 })]
    [InlineData("a larger row", new[] { 8, 1 }, new[] { 8, 1, 2, 3 })]
    [InlineData("no change", new[] { 8, 4, 3, 2 }, new[] { 8, 4, 3, 2 })]
    public void The_emoji_for_battles_stay_complete_after(string change, int[] saved, int[] expected)
    {
        Assert.NotEmpty(change);
        var all = _player.Storage.Emojis.Values.Where(static emoji => emoji.Basic).OrderBy(static emoji => emoji.Ord).Select(static emoji => emoji.Id).ToList();
        // With the highest possible Ord, the earned emoji comes after all basic ones when gaps are
        // filled. So the row 999, 1, 2, 1000 gets 3 and 4 in its gaps, not 8.
        var earned = _player.Storage.Emojis.Values.First(static emoji => !emoji.Basic);
        (earned.Ord, _player.State["emoji"][$"{earned.Id}"]) = (int.MaxValue, 1);
        // Starting from an empty row makes places really missing if fewer than four emoji are
        // saved, as in the case with 8 and 1.
        _player.State["emojiDeck"] = Amf.NewArray();
        for (var place = 0; place < saved.Length; place++)
        {
            _player.State["emojiDeck"][$"{place + 1}"] = Find(saved[place]);
        }

        _player.LogIn();
        Assert.Equal(expected.Select(Find), _player.State["emojiDeck"].ToList().Select(static emoji => emoji.IntValue()));
        // The places are keys that count from 1, not from 0. A repaired row must have all four, in
        // this order.
        Assert.Equal(["1", "2", "3", "4"], _player.State["emojiDeck"].Content.Keys);

        // Numbers below 8 are positions among the basic emoji, so 3 becomes all[2]. Larger numbers
        // such as 999 pass through unchanged and stay ids without a record.
        int Find(int number) => number == 8 ? earned.Id : number < 8 ? all[number - 1] : number;
    }

    [Fact]
    public void A_new_emoji_for_all_players_also_reaches_those_who_have_played_before()
    {
        var all = _player.State["emoji"].Content.Keys.Order().ToList();
        // This confirms that the player has exactly the basic emoji. Taking one away then leaves
        // the same state as if that emoji had been added to the content later.
        Assert.Equal(_player.Storage.Emojis.Values.Where(static emoji => emoji.Basic).Select(static emoji => $"{emoji.Id}").Order(), all);
        _player.State["emoji"].Unset(all[^1]);
        _player.LogIn();
        Assert.Equal(all, _player.State["emoji"].Content.Keys.Order());
    }

    /// <param name="isCardRemoved">
    /// Whether the bank still has the chest, but one of its cards was removed. The player gets another card of its
    /// rarity.
    /// </param>
    [Theory]
    [InlineData(MobileBankItems.BehaviourE.replace, false)]
    [InlineData(MobileBankItems.BehaviourE.choice, false)]
    [InlineData(MobileBankItems.BehaviourE.replace, true)]
    [InlineData(MobileBankItems.BehaviourE.choice, true)]
    public void The_contents_of_a_paid_chest_arrive_if_the_player_can_no_longer_open_it(MobileBankItems.BehaviourE behaviour, bool isCardRemoved)
    {
        var item = _player.Storage.AddChest(behaviour).Id;
        _player.State["rating"] = _player.State["ratingMax"] = _player.Storage.GetTopRating();
        // The money has to last for two purchases, this one and the one at the end of the test.
        new Player(_player.State, _player.Storage).SetMoney(1, 100_000);
        _player.Ask("purchaseBankItem", ("bankItemId", item));
        var chests = _player.State["bankChests"];
        var cards = BankChest.CardsOf(chests[$"{item}"]["bonusLog"]);
        // Ids and rarities are noted before anything is changed, because the rarity is looked up
        // by the card's id, and Removed has no record to look up.
        var (ids, rarities) = (cards.ConvertAll(IdOf), cards.ConvertAll(RarityOf));
        if (isCardRemoved)
        {
            cards[^1]["cardId"] = Removed;
        }
        else
        {
            // The contents move to an id that the bank doesn't have. If the old key stayed, the
            // player would also still own a chest that can be opened.
            chests[$"{Removed}"] = chests[$"{item}"];
            chests.Unset($"{item}");
        }

        _player.LogIn();
        var given = Claim(Letters.Returned).FindAll(static reward => reward.GetString("choice") == "card");
        Assert.Equal(rarities, given.ConvertAll(RarityOf));
        // If a card was removed, the last one is a replacement whose id can't be predicted, so
        // only its rarity is checked above. Otherwise SkipLast(0) compares all ids.
        Assert.Equal(ids.SkipLast(isCardRemoved ? 1 : 0), given.SkipLast(isCardRemoved ? 1 : 0).Select(IdOf));
        // The returned chest must not block the bank's chest, so buying it again has to succeed.
        Assert.False(_player.Ask("purchaseBankItem", ("bankItemId", item)).ContainsKey("err"));

        static int IdOf(Amf card) => card.GetInt("cardId");

        string? RarityOf(Amf card) => _player.Storage.Cards[IdOf(card)].Rarity?.Rarity;
    }

    [Fact]
    public void A_chest_that_the_player_has_only_looked_into_disappears_with_its_record()
    {
        var item = _player.Storage.AddChest(MobileBankItems.BehaviourE.fortune).Id;
        _player.Ask("bankChestFortuneInit", ("bankItemId", item));
        var chests = _player.State["bankChests"];
        // The original entry may stay, because only the one without a record has to disappear.
        // Nothing was paid for it, so no letter may arrive either.
        chests[$"{Removed}"] = chests[$"{item}"];
        _player.LogIn();
        Assert.False(_player.State["bankChests"].ContainsKey($"{Removed}"));
        Assert.Empty(FindLetters(Letters.Returned));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_reward_of_a_removed_letter_arrives_in_another_one_unless_it_has_been_claimed(bool isClaimed)
    {
        var gold = new Bonus(_player.Storage, new Amf { ["choice"] = "money", ["money"] = 70, ["moneyType"] = Gold });
        new Mailbox(new Player(_player.State, _player.Storage), _player.Storage)
            .Send(Letters.SeasonPlace, _player.Clock.Now, rewards => rewards.Give(gold));
        var (key, letter) = FindLetters(Letters.SeasonPlace).Single();
        if (isClaimed)
        {
            _player.Ask("getRewardLetter", ("key", key));
            // The letter is looked up again after the command, so that the new mailId goes into
            // the entry that the state has now.
            letter = _player.State["mail"][key];
        }

        letter["mailId"] = Removed;
        _player.LogIn();
        // The second login must not return the reward again. With two letters, Single in Claim
        // would throw.
        _player.LogIn();
        if (isClaimed)
        {
            Assert.Empty(FindLetters(Letters.Returned));
        }
        else
        {
            Assert.Equal([70], Claim(Letters.Returned).Select(static reward => reward.GetInt("money")));
        }
    }

    [Fact]
    public void A_letter_with_copies_of_a_removed_card_gives_another_card_of_the_same_rarity()
    {
        _player.State["rating"] = _player.State["ratingMax"] = _player.Storage.GetTopRating();
        var common = _player.Storage.Cards.Values.First(static card => card is { ShowInDeck: true, Rarity.Rarity: "Common" });
        var cards = new Bonus(_player.Storage, new Amf { ["choice"] = "card", ["cardId"] = common.Id, ["count"] = 45 });
        new Mailbox(new Player(_player.State, _player.Storage), _player.Storage)
            .Send(Letters.SeasonPlace, _player.Clock.Now, rewards => Enumerable.Repeat(cards, 10).ToList().ForEach(rewards.Give));
        foreach (var reward in FindLetters(Letters.SeasonPlace).Single().Value["bonusLog"].ToList())
        {
            reward["cardId"] = Removed;
        }

        // The game logs an error for each card that it can't show.
        _player.LogIn();
        // The login keeps the letter and its rewards, but takes out the ids that the game can't
        // show. The replacement cards are checked after claiming.
        Assert.All(FindLetters(Letters.SeasonPlace).Single().Value["bonusLog"].ToList(), static reward => Assert.False(reward.ContainsKey("cardId")));
        var given = Claim(Letters.SeasonPlace).FindAll(static reward => reward.GetString("choice") == "card");
        Assert.Equal(10, given.Count);
        Assert.All(given, reward => Assert.Equal(common.Rarity, _player.Storage.Cards[reward.GetInt("cardId")].Rarity));
    }

    /// <summary>
    /// The player has finished a task and has enough points for the event's first two rewards, but has only taken the
    /// second one.
    /// </summary>
    [Fact]
    public void Rewards_that_were_earned_in_a_removed_event_arrive_once()
    {
        _player.Storage.UseEvents();
        // Without the old entries, the next command has to set up the events from the content that
        // UseEvents has just changed.
        _player.State.Unset("adventures");
        _player.Ask("fp");
        var events = _player.State["adventures"];
        var key = events.Content.First(static entry => entry.Value.GetInt("openStages") > 0).Key;
        var second = _player.Storage.Adventures[int.Parse(key)].Progress[1];
        events[key]["stages"]["1"].Content.First().Value["status"] = 2;
        // The player gets exactly the points that the second reward needs. The same number also
        // tells adventureCollectReward which reward to collect.
        _player.State["money"][$"{EventPoints}"] = second.Points;
        _player.Ask("fp");
        _player.Ask("adventureCollectReward", ("adventureId", int.Parse(key)), ("points", second.Points));
        events = _player.State["adventures"];
        events[$"{Removed}"] = events[key];
        events.Unset(key);

        _player.LogIn();
        _player.LogIn();
        // The reward that was already taken must not be in the letter, and the second login must
        // not have sent another letter, or Claim would fail.
        Assert.Equal([(Gold, 150)], Claim(Letters.EventIsOver).Select(static reward => (reward.GetInt("moneyType"), reward.GetInt("money"))));
    }

    [Fact]
    public void A_removed_quest_is_dropped_when_quests_change()
    {
        _player.Storage.UseQuestDays();
        var quests = _player.State["quests"];
        quests[$"{Removed}"] = quests.Content.First().Value;
        // Quests change with the day, so the login has to come a day later for the removed one to
        // be dropped.
        _player.Clock.Now += TimeSpan.FromDays(1);
        _player.LogIn();
        // An empty list would also lack the removed quest, so this makes sure that the player
        // still has others.
        Assert.NotEmpty(_player.State["quests"].Content);
        Assert.False(_player.State["quests"].ContainsKey($"{Removed}"));
    }

    [Theory]
    [InlineData("card", "cardId")]
    [InlineData("lootbox", "lootboxId")]
    public void A_daily_offer_of_a_removed_card_or_chest_is_drawn_again(string choice, string id)
    {
        foreach (var (_, place) in _player.State["dailyOffers"].Content)
        {
            place["bonusElement"] = new Amf { ["choice"] = choice, [id] = Removed, ["count"] = 15 };
        }

        // Capturing begins before the login, so that the last check can show that no message names
        // the missing id.
        using var log = new CapturedLog();
        _player.LogIn();
        // DoesNotContain also passes for an empty list, so the offers must be shown to exist
        // first.
        Assert.NotEmpty(_player.State["dailyOffers"].Content);
        Assert.DoesNotContain(_player.State["dailyOffers"].ToList(), place => place["bonusElement"].GetInt(id) == Removed);
        Assert.DoesNotContain(log.Lines, static line => line.Contains($"{Removed}"));
    }

    /// <summary>
    /// ToList takes a snapshot, so a later command can change the mailbox without disturbing a
    /// caller that goes through the result.
    /// </summary>
    private IEnumerable<KeyValuePair<string, Amf>> FindLetters(Letters letter) =>
        _player.State["mail"].Content.Where(entry => entry.Value.GetInt("mailId") == (int)letter).ToList();

    /// <summary>Claims the only letter of this kind, and returns what the player got.</summary>
    private List<Amf> Claim(Letters letter)
    {
        // Single throws if there is no such letter or more than one, so tests also use this method
        // to prove that something arrived just once.
        var reply = _player.Ask("getRewardLetter", ("key", FindLetters(letter).Single().Key));
        Assert.False(reply.ContainsKey("err"));
        return reply["data"]["bonusLog"].ToList();
    }
}
