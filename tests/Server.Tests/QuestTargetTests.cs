/*
 * Checks how quest targets advance through logins, collected cards, tutorial steps, upgrades and
 * finished quests. Most tests build small content with a fixed number of quests for given targets,
 * cause an event by a command or a RewardGiver, and compare the result of Values with a list. The
 * numbers in such a list follow the order of the quests' keys. Time passes only when a test moves
 * the player's Clock, and the server notices a new day at the next checkQuests.
 */
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Quests;
using Kesh.Server.Rewards;

namespace Kesh.Server;

/// <summary>
/// Tests quests that count other things than fights and purchases, for example the days on which a player plays.
/// </summary>
public class QuestTargetTests
{
    [Fact]
    public void Each_day_counts_once_for_login_quests_and_a_missed_day_breaks_a_streak()
    {
        using var player = new TestPlayer(SmallContent.CreateWithQuests(2, Target("LOGIN", 4), Target("LOGIN_CHAIN", 4)));
        Assert.Equal([1, 1], Values(player));
        Live(TimeSpan.FromHours(23));
        Assert.Equal([1, 1], Values(player));

        // The game stays open past midnight. The new day must count although the player doesn't log in again.
        Live(TimeSpan.FromHours(2));
        // This is the second check on the same new day, 27 hours after the start. It must not
        // count the day again.
        Live(TimeSpan.FromHours(2));
        Assert.Equal([2, 2], Values(player));

        // The device's clock is a year behind for a moment. This must neither count as a day nor break the streak.
        Live(TimeSpan.FromDays(-365));
        // Back at the same moment as before the jump, so both quests must still stand at 2.
        Live(TimeSpan.FromDays(365));
        Assert.Equal([2, 2], Values(player));

        // Skips one whole day. The plain login quest goes from 2 to 3, while the streak starts
        // again at 1.
        Live(TimeSpan.FromDays(2));
        Assert.Equal([3, 1], Values(player));
        Live(TimeSpan.FromDays(1));
        Assert.Equal([4, 2], Values(player));
        // The first quest has reached 4 of 4 and has status 2. The streak stands at 2 of 4 and
        // keeps status 1.
        Assert.Equal([2, 1], Values(player, "status"));

        // Moves the clock and asks for quests without a new login, as a game does that stays open.
        void Live(TimeSpan time)
        {
            player.Clock.Now += time;
            player.Ask("checkQuests");
        }
    }

    [Fact]
    public void The_day_on_which_a_login_quest_is_swapped_in_counts_as_its_first()
    {
        // There is one quest at a time but two targets, so the swap must bring the other one.
        using var player = new TestPlayer(SmallContent.CreateWithQuests(1, Target("LOGIN", 3), Target("LOGIN_CHAIN", 3)));
        var before = player.State["quests"].Content.Keys.Single();
        player.Ask("videoViewed", ("status", 3), ("source", "questReroll"), ("params", new Amf { ["questId"] = int.Parse(before) }));
        Assert.NotEqual(before, player.State["quests"].Content.Keys.Single());
        // The new quest starts at 1 rather than 0, because the player is already playing today.
        // The next day must then make it 2.
        Assert.Equal([1], Values(player));
        player.Clock.Now += TimeSpan.FromDays(1);
        player.Ask("checkQuests");
        Assert.Equal([2], Values(player));
    }

    [Fact]
    public void Quests_count_cards_from_any_source_but_loot_only_from_chests()
    {
        // Without an objectId, cards of any rarity count. The next target counts only common ones.
        var any = new Amf { ["statisticId"] = "COLLECT_CARDS", ["value"] = 50 };
        var common = new Amf { ["statisticId"] = "COLLECT_CARDS", ["value"] = 50, ["objectId"] = "Common" };
        using var player = new TestPlayer(SmallContent.CreateWithQuests(3, any, common, Target("LOOT_CARDS", 50)));
        var rewards = new RewardGiver(new Player(player.State, player.Storage), player.Storage, player.Clock.Now);
        // This bundle holds three common cards. They don't come from a chest, so the loot quest
        // stays at 0.
        rewards.Give(player.Storage.Bonuses[2]);
        Assert.Equal([3, 3, 0], Values(player));
        // The chest holds four common cards, which all three quests count: 3 + 4 = 7 for the first
        // two, and 0 + 4 for loot.
        rewards.Open(player.Storage.Lootboxes[1]);
        Assert.Equal([7, 7, 4], Values(player));
        rewards.Give(player.Storage.Bonuses[2]);
        Assert.Equal([10, 10, 4], Values(player));
    }

    [Fact]
    public void Tutorial_quests_count_finished_phases_and_steps()
    {
        Amf[] targets =
        [
            new() { ["statisticId"] = "TUTORIAL", ["phaseIndex"] = 0 },
            new() { ["statisticId"] = "TUTORIAL", ["phaseIndex"] = 1 },
            new() { ["statisticId"] = "TUTORIAL", ["phaseIndex"] = 1, ["step"] = "home_deck" },
            new() { ["statisticId"] = "TUTORIAL", ["phaseIndex"] = 1, ["step"] = "home_fight" },
        ];
        using var player = new TestPlayer(SmallContent.CreateWithQuests(4, targets));

        // The player has already finished the tutorial, so they don't get quests for its parts.
        Assert.Equal([], Values(player));
        // Sets the player back to the first phase directly in the state. Quests for the tutorial
        // can then be given on the next day.
        player.State["tutorialPhaseIndex"] = 0;
        player.Clock.Now += TimeSpan.FromDays(1);
        player.Ask("checkQuests");
        Assert.Equal([0, 0, 0, 0], Values(player));
        // Reaching phase 1 finishes phase 0, so only the first quest advances.
        player.Ask("setTutorialPhase", ("tutorialPhaseIndex", 1));
        Assert.Equal([1, 0, 0, 0], Values(player));
        player.Ask("tutorialStepComplete", ("name", "home_deck"));
        Assert.Equal([1, 0, 1, 0], Values(player));
        // Leaving phase 1 finishes it with all its steps. The quest for "home_fight" therefore
        // counts although that step was never reported.
        player.Ask("setTutorialPhase", ("tutorialPhaseIndex", 2));
        Assert.Equal([1, 1, 1, 1], Values(player));
    }

    [Fact]
    public void Upgrades_of_other_cards_and_single_quests_of_a_day_do_not_count()
    {
        var storage = SmallContent.Create();
        var upgrade = new TargetQuests(storage, new Amf { ["statisticId"] = "CARD_UPGRADE", ["value"] = 5, ["cardId"] = 1 });
        // The target names card 1, so the upgrade of the second card must add nothing.
        Assert.Equal([1, 0], storage.Cards.Values.Take(2).Select(card => new CardUpgraded(card, 1).Advance(upgrade, 0)));
        var day = new TargetQuests(storage, Target("QUEST_ALL_COMPLETE", 5));
        // The same event counts for this target only if it says that all quests of the day are
        // done.
        Assert.Equal([0, 1], new[] { false, true }.Select(areAll => new QuestsCompleted(storage.QuestTypes[1], 1, areAll).Advance(day, 0)));
    }

    private static Amf Target(string statistic, int value) => new() { ["statisticId"] = statistic, ["value"] = value };

    /// <summary>
    /// Sorts the keys as text, so "10" would come before "2". The expected lists match the order of
    /// the targets only while the keys have equally many digits.
    /// </summary>
    private static IEnumerable<int> Values(TestPlayer player, string key = "value") => player.State["quests"].Content
        .OrderBy(static quest => quest.Key, StringComparer.Ordinal).Select(quest => quest.Value.GetInt(key));
}
