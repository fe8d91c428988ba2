/*
 * Checks how TestFight.Create turns the configured slots of both sides into rounds, and that it
 * returns null if one side has no cards.
 */
using Kesh.Client.DevTools.TestFights;
using Kesh.Client.User;

namespace Kesh.Client.Tests.DevTools;

public sealed class TestFightTests
{
    [Fact]
    public void The_slots_of_a_test_fight_are_dealt_in_turn_and_empty_ones_are_left_out()
    {
        var setup = new FightConfiguratorData { NumCardsInRoundPlayer = 1 };
        // Card 0 marks an empty slot. The slots form the groups 1 2 0, 4 5 0 and 7 8, one for each
        // round, and after the third the first comes again. The enemy's only group, 0 0 3, is
        // repeated in all eight rounds.
        setup.PlayerSummonSequence.AddRange(new[] { 1, 2, 0, 4, 5, 0, 7, 8 }.Select(Slot));
        setup.EnemySummonSequence.AddRange(new[] { 0, 0, 3 }.Select(Slot));

        var phase = TestFight.Create(setup, 8)!;

        Assert.Equal(
            ["1 2", "4 5", "7 8", "1 2", "4 5", "7 8", "1 2", "4 5"],
            phase.Rounds.Select(static round => string.Join(' ', round.PlayerSummonSequence.Select(static card => card.CardId))));
        Assert.All(phase.Rounds, static round =>
            Assert.Equal((3, true), (round.EnemySummonSequence.Single().CardId, round.EnemySummonSequence[0].IsOpponentField)));
    }

    [Fact]
    public void Without_cards_on_both_sides_there_is_no_fight()
    {
        var setup = new FightConfiguratorData();
        setup.PlayerSummonSequence.Add(Slot(1));
        // The enemy's list isn't empty, but it holds only empty slots, which counts as having no
        // cards.
        setup.EnemySummonSequence.AddRange([Slot(0), Slot(0)]);
        Assert.Null(TestFight.Create(setup, 8));
    }

    private static FightConfiguratorData.SummonData Slot(int card) => new() { CardId = card };
}
