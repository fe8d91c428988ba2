using Kesh.Client.User;
using Kesh.Content.Facts;

namespace Kesh.Client.DevTools.TestFights;

/// <summary>Turns a developer's set-up into a scripted fight with a round for every slot.</summary>
public static class TestFight
{
    /// <summary>None if a side has nothing to place.</summary>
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

    /// <summary>Each round goes on in the list where the last one stopped, and begins anew at its end.</summary>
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
