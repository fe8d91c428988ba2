using Kesh.Client.User;
using Kesh.Content.Facts;

namespace Kesh.Client.DevTools.TestFights;

/// <summary>Creates a scripted fight from a developer's settings.</summary>
public static class TestFight
{
    /// <summary>Returns null if a side has no cards.</summary>
    public static TutorialPhaseConf? Create(FightConfiguratorData setup, int rounds)
    {
        var phase = new TutorialPhaseConf();
        var (player, enemy) = (0, 0);
        for (var i = 0; i < rounds; i++)
        {
            var round = new TutorialRoundConf();
            Fill(round.PlayerSummonSequence, setup.PlayerSummonSequence, setup.NumCardsInRoundPlayer + 1, ref player, isOpponent: false);
            Fill(round.EnemySummonSequence, setup.EnemySummonSequence, setup.NumCardsInRoundEnemy + 1, ref enemy, isOpponent: true);
            if (round.PlayerSummonSequence.Count == 0 || round.EnemySummonSequence.Count == 0)
            {
                return null;
            }

            phase.Rounds.Add(round);
        }

        return phase;
    }

    /// <summary>
    /// Chooses the cards of a round from the developer's list. Each round continues in the list where the previous
    /// round stopped. After the last card, the list starts again.
    /// </summary>
    private static void Fill(
        List<PlaceCardInfo> sequence, List<FightConfiguratorData.SummonData> slots, int count, ref int next, bool isOpponent)
    {
        for (var tries = 0; sequence.Count < count && tries < slots.Count; tries++)
        {
            var slot = slots[next++ % slots.Count];
            if (slot is { CardId: not 0, LevelIndex: >= 0 })
            {
                sequence.Add(new PlaceCardInfo { CardId = slot.CardId, LevelIndex = slot.LevelIndex, IsOpponentField = isOpponent });
                tries = -1;
            }
        }
    }
}
