using Kesh.Client.Meta.Rewards;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Client.Tests.Meta.Features;

public sealed class RewardContextTests
{
    private static readonly Storage Content = ServerContent.Load(Path.Combine(System.AppContext.BaseDirectory, "content"));

    /// <summary>Ids of the cards that the tests call 1 and 2.</summary>
    private static readonly int[] Cards = [.. Content.SortedLeagues[0].SortedCards.Take(2)];

    /// <summary>
    /// Several rewards of the same kind become one with their sum. A card keeps the slot number by which the server
    /// knows it. Chests are left out.
    /// </summary>
    [Theory]
    [InlineData(false, "card 1 ×8 #1, card 2 ×1 #2, emoji, gems 5, gold 75")]
    [InlineData(true, "gold 75, gems 5, card 1 ×8 #1, card 2 ×1 #2, emoji")]
    public void Equal_rewards_are_added_up_and_all_are_sorted(bool isMoneyFirst, string expected)
    {
        var rewards = Read(
            Money(1, 5), Card(1, 3), new Amf { ["choice"] = "emoji", ["emojiId"] = Content.Emojis.Keys.First() }, Money(2, 50), Card(2, 1), Card(1, 5),
            new Amf { ["choice"] = "lootbox", ["lootboxId"] = Content.Lootboxes.Keys.First() }, Money(2, 25));

        // If the player doesn't take the rewards, the same list is shown again later. So showing it must not change it.
        for (var i = 0; i < 2; i++)
        {
            var context = new RewardContext(rewards, Content);
            Assert.True(context.SortByBonusType(isMoneyFirst));
            Assert.Equal(expected, string.Join(", ", context.Bonuses.Select(Describe)));
        }

        Assert.False(new RewardContext(Read(Card(1, 1)), Content).SortByBonusType(isMoneyFirst));
    }

    /// <summary>
    /// The battle and the treasure map both gave copies of a finished card, and the player got gold instead. The battle
    /// gave 1 for one copy, and the map 6 for two.
    /// </summary>
    [Fact]
    public void The_gold_for_unneeded_copies_of_the_same_card_is_added_up()
    {
        var rewards = Read(Card(1, 1), Money(2, 50), InsteadOf(1, copies: 1, gold: 1));
        rewards.AddRange(Read(Card(1, 2), InsteadOf(1, copies: 2, gold: 6)));
        for (var i = 0; i < 2; i++)
        {
            var context = new RewardContext(rewards, Content);
            context.SortByBonusType(isMoneyFirst: true);
            var (card, instead) = Assert.Single(context.CompensationList);
            Assert.Equal((3, 3, 7), (card.Count, instead.CompensationCardCount, instead.Count));
        }
    }

    private static string Describe(BonusInfo bonus) => bonus.BonusElementsType switch
    {
        Kesh.Content.Economy.Bonus.BonusElementsE.Card => $"card {Array.IndexOf(Cards, bonus.BonusId) + 1} ×{bonus.Count} #{bonus.Slot}",
        Kesh.Content.Economy.Bonus.BonusElementsE.Money => $"{(bonus.BonusId == 1 ? "gems" : "gold")} {bonus.Count}",
        _ => Content.Emojis.ContainsKey(bonus.BonusId) ? "emoji" : "unknown",
    };

    private static List<BonusInfo> Read(params Amf[] entries)
    {
        var log = Amf.NewArray();
        for (var i = 0; i < entries.Length; i++)
        {
            log[$"{i}"] = entries[i];
        }

        return BonusLogInfo.TryGetBonusLogAsStorageBonuses("log", new Amf { ["log"] = log }, Content);
    }

    private static Amf Money(int type, int amount) => new() { ["choice"] = "money", ["moneyType"] = type, ["money"] = amount };

    private static Amf InsteadOf(int card, int copies, int gold)
    {
        var money = Money(2, gold);
        (money["compensationCardId"], money["compensationCardCount"]) = (Cards[card - 1], copies);
        return money;
    }

    private static Amf Card(int number, int count) => new() { ["choice"] = "card", ["cardId"] = Cards[number - 1], ["count"] = count };
}
