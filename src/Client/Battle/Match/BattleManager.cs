using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Squads;
using R3;

namespace Kesh.Client.Battle.Match;

/// <summary>What the objects of a battle share. Each list has one owner who fills and empties it.</summary>
public sealed class BattleManager
{
    /// <summary>The local side's placed units: one's own and, in co-op fights, the partner's.</summary>
    public List<SquadUnit> Squad { get; } = [];

    /// <summary>What is known of the other side's units in a preparation.</summary>
    public List<OpponentSquadUnit> OpponentSquad { get; } = [];

    /// <summary>Ids of one's own units that a talent has freed: they may be moved in the next preparation.</summary>
    public List<int> BreakStationaryUnits { get; } = [];

    /// <summary>In the order in which they came; bots last.</summary>
    public List<Player> Players { get; } = [];

    /// <summary>No long press tells about a unit.</summary>
    public ReactiveProperty<bool> IsBattleUnitInfoDisabled { get; } = new(false);
}
