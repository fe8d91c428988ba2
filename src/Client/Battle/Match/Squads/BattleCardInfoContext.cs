using Kesh.Content.Battle;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>Content of the window with a card's details during a battle.</summary>
public sealed record BattleCardInfoContext(Cards Card)
{
    public int LevelIndex { get; init; }

    /// <summary>Factor for the card's damage and hit points.</summary>
    public float BuffFactor { get; init; } = 1f;

    public int BuffCount { get; init; }

    /// <summary>Special cell that the window shows instead of the card; null to show the card.</summary>
    public SpecialCells? SpecialCell { get; init; }
}
