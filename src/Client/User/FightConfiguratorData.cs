/*
 * Holds the summons and card numbers of both sides, and is saved as part of PrefsData.
 */
namespace Kesh.Client.User;

/// <summary>A developer's settings for a test fight.</summary>
public sealed class FightConfiguratorData
{
    /// <summary>
    /// Assigning null, as an explicit null in JSON does, stores an empty list instead.
    /// </summary>
    public List<SummonData> PlayerSummonSequence { get; set => field = value ?? []; } = [];

    public List<SummonData> EnemySummonSequence { get; set => field = value ?? []; } = [];

    public int NumCardsInRoundPlayer { get; set; }

    public int NumCardsInRoundEnemy { get; set; }

    public sealed class SummonData
    {
        public int CardId { get; set; }

        public int LevelIndex { get; set; }
    }
}
