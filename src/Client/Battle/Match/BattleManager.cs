using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Squads;
using R3;

namespace Kesh.Client.Battle.Match;

/// <summary>Lists that the objects of a battle share.</summary>
public sealed class BattleManager
{
    /// <summary>Units that the local player has placed and, in co-op battles, those of the partner.</summary>
    public List<SquadUnit> Squad { get; } = [];

    /// <summary>The opponents' units as they were in the last fight. They are shown during the preparation.</summary>
    public List<OpponentSquadUnit> OpponentSquad { get; } = [];

    /// <summary>Ids of the player's units that may be moved in the next preparation because of a talent.</summary>
    public List<int> BreakStationaryUnits { get; } = [];

    /// <summary>Participants in the order in which they joined; bots come last.</summary>
    public List<Player> Players { get; } = [];

    /// <summary>Whether a long press on a unit or a card shows no details.</summary>
    public ReactiveProperty<bool> IsBattleUnitInfoDisabled { get; } = new(false);
}
