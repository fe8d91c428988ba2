/*
 * Tests how BonusLogInfo turns the server's reward logs into rewards. The constructor fills a
 * small Storage with two currencies and two cards, and the helpers at the end build log entries,
 * which Read passes to CreateBonuses under the key "bonusLog". CreateRewards, in contrast, is
 * given its log one level deeper, under "data", and adds up equal currencies.
 */
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Testing;

namespace Kesh.Client.Tests.User;

public class BonusLogInfoTests
{
    private readonly Storage _storage = new();

    public BonusLogInfoTests()
    {
        // The ids and codes differ on purpose: the moneyType of a log entry matches the code, so 2
        // means gold, whose id is 12.
        _storage.AddFileBinary("moneyTypes", new Amf
        {
            ["gems"] = new Amf { ["id"] = 11, ["code"] = 1 }, ["gold"] = new Amf { ["id"] = 12, ["code"] = 2 },
        });
        _storage.AddFileBinary("cards", new Amf { ["a"] = new Amf { ["id"] = 7 }, ["b"] = new Amf { ["id"] = 8 } });
        _storage.AddFileBinary("cardRarity", Amf.NewArray());
    }

    [Fact]
    public void The_entries_of_a_reward_log_are_read_in_the_order_of_their_numbers()
    {
        // The keys are texts, and sorted as texts they would give 1, 10, 2. The amounts repeat the
        // keys to make the order visible.
        var rewards = Read(("2", Money(1, 2)), ("10", Money(1, 10)), ("1", Money(1, 1)));
        Assert.Equal([1, 2, 10], rewards.Select(reward => reward.Count));
    }

    [Fact]
    public void Compensations_are_added_to_the_first_card_that_they_replace()
    {
        // Card 7 occurs twice, and both of its compensations go to the first one, even the one
        // that precedes it in the log. Nothing replaces card 9, so its compensation gives no
        // reward.
        var rewards = Read(
            ("0", Compensation(7, 30)), ("1", Card(7)), ("2", Card(7)), ("3", Compensation(7, 40)), ("4", Compensation(9, 1)));
        Assert.Equal(2, rewards.Count);
        Assert.Equal([30, 40], rewards[0].CompensationCollection!.Select(c => c.Count));
        Assert.Null(rewards[1].CompensationCollection);
    }

    [Fact]
    public void A_card_reward_can_give_fewer_cards_than_it_shows()
    {
        var entry = Card(7);
        entry["realCount"] = 0;
        // Storage has no card 99, so only card 8 remains.
        entry["cards"] = new Amf { ["0"] = 8, ["1"] = 99 };
        var reward = Read(("0", entry))[0];
        Assert.Equal((7, 3, 0), (reward.BonusId, reward.Count, reward.DataAs<Bonus.BonusCard>()!.RealCount));
        Assert.Equal([8], reward.Cards.Select(card => card.Id));
    }

    [Fact]
    public void Data_that_is_no_reward_log_gives_no_rewards()
    {
        using var log = new CapturedLog();
        // A plain array gives nothing and logs nothing, whereas a text is logged as a wrong
        // format.
        Assert.Empty(BonusLogInfo.CreateBonuses(new Amf { ["bonusLog"] = Amf.Parse(new[] { Money(1, 1) }) }, _storage, "bonusLog"));
        Assert.Empty(log.Lines);
        Assert.Empty(BonusLogInfo.CreateBonuses(new Amf { ["bonusLog"] = "x" }, _storage, "bonusLog"));
        Assert.Equal(["Wrong format, bonus isn't CMixArray"], log.Lines);
        Assert.Empty(BonusLogInfo.CreateRewards(new Amf(), _storage, "bonusLog"));
    }

    [Fact]
    public void Rewards_of_the_same_currency_are_added_up()
    {
        var points = new Amf { ["choice"] = "battlePassPoints", ["value"] = 30 };
        var data = new Amf { ["bonusLog"] = Log(("0", points), ("1", Money(2, 50)), ("2", Money(1, 5)), ("3", Money(2, 25)), ("4", Money(1, 0))) };
        var lines = BonusLogInfo.CreateRewards(new Amf { ["data"] = data }, _storage, "bonusLog");
        // The lines keep the order in which the currencies first occur. Gold is 50 + 25 = 75, and
        // the entry of 0 leaves the gems at 5.
        Assert.Equal([(MoneyId.Token, 30), (MoneyId.Gold, 75), (MoneyId.Gems, 5)], lines.Select(line => (line.MoneyInfo.Type, line.Count)));
    }

    private static Amf Money(int type, int amount) => new() { ["choice"] = "money", ["moneyType"] = type, ["money"] = amount };

    private static Amf Card(int id) => new() { ["choice"] = "card", ["cardId"] = id, ["count"] = 3 };

    /// <summary>
    /// A compensation is a payment in gold that also names the card it replaces.
    /// </summary>
    private static Amf Compensation(int card, int amount)
    {
        var entry = Money(2, amount);
        entry["compensationCardId"] = card;
        return entry;
    }

    private static Amf Log(params (string Key, Amf Entry)[] entries)
    {
        var log = Amf.NewArray();
        foreach (var (key, entry) in entries)
        {
            log[key] = entry;
        }

        return log;
    }

    private List<BonusInfo> Read(params (string Key, Amf Entry)[] entries) =>
        BonusLogInfo.CreateBonuses(new Amf { ["bonusLog"] = Log(entries) }, _storage, "bonusLog");
}
