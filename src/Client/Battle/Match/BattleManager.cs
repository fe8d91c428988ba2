using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Squads;
using R3;

namespace Kesh.Client.Battle.Match;

/// <summary>Data that the objects of a battle share.</summary>
public sealed class BattleManager
{
    /// <summary>
    /// Units that the local player and, in co-op battles, their partner have placed, and the preview of a card that the
    /// player is dragging.
    /// </summary>
    public List<SquadUnit> Squad { get; } = [];

    /// <summary>
    /// The opponents' units as they were at the start of the latest fight. They are shown during the preparation.
    /// </summary>
    public List<OpponentSquadUnit> OpponentSquad { get; } = [];

    /// <summary>Ids of units that have already fought but may still be moved in the next preparation.</summary>
    public List<int> BreakStationaryUnits { get; } = [];

    /// <summary>Participants in the order in which they joined. Bots join after all humans.</summary>
    public List<Player> Players { get; } = [];

    /// <summary>Whether a long press on a unit, a mob or a card shows no details.</summary>
    public ReactiveProperty<bool> IsBattleUnitInfoDisabled { get; } = new(false);
}
