using Kesh.Content.Battle;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>What the battle's card popup tells of.</summary>
public sealed record BattleCardInfoContext(Cards Card)
{
    public int LevelIndex { get; init; }

    /// <summary>Times the damage and the hit points.</summary>
    public float BuffFactor { get; init; } = 1f;

    public int BuffCount { get; init; }

    /// <summary>If there is one, the popup tells of it and not of the card.</summary>
    public SpecialCells? SpecialCell { get; init; }
}
