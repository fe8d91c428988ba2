using Kesh.Client.Battle.View;
using Kesh.Simulation;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>
/// A unit or a mob on the field during the preparation. Exactly one of <paramref name="Own"/>,
/// <paramref name="Opponent"/> and <paramref name="Mob"/> is set.
/// </summary>
/// <param name="Cell">Cell as the local player sees it.</param>
/// <param name="View">Null if the unit isn't shown yet.</param>
/// <param name="Own">Unit of the local player or their partner.</param>
public sealed record FieldFigure(
    Coords Cell, UnitView? View, SquadUnit? Own = null, OpponentSquadUnit? Opponent = null, PlacedMob? Mob = null);
