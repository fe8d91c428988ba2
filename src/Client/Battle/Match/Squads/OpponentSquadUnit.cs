using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.View;
using Kesh.Content.Battle;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>A unit of the other side as its last squad told of it.</summary>
public sealed class OpponentSquadUnit(Cards card, SquadUnitInfo info)
{
    public Cards Card => card;

    public SquadUnitInfo Info => info;

    /// <summary>In its owner's orientation.</summary>
    public Coords Coords => info.Coords;

    public UnitView? View { get; set; }
}
