using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.View;
using Kesh.Content.Battle;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>An opponent's unit, as it was at the start of the latest fight.</summary>
public sealed class OpponentSquadUnit(Cards card, SquadUnitInfo info)
{
    public Cards Card => card;

    public SquadUnitInfo Info => info;

    /// <summary>Cell as the unit's owner sees it.</summary>
    public Coords Coords => info.Coords;

    public UnitView? View { get; set; }
}
