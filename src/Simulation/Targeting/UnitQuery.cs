using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>
/// Conditions for the units that a search returns. Conditions that are null aren't tested. The query never tests
/// whether a unit is alive or may be targeted.
/// </summary>
internal struct UnitQuery
{
    public BattleUnit? Exclude;
    public Team? Team;
    public CardType[]? CardTypes;

    /// <summary>The cell from which the offsets in <see cref="Cells"/> are counted.</summary>
    public Coords? Origin;
    public bool Mirror;
    public List<CoordsInfo>? Cells;

    /// <summary>
    /// The column in which units must be. If DeltaCols is set, its offsets are counted from this column.
    /// </summary>
    public int? Col;
    public List<int>? DeltaCols;
    public int? Row;
    public List<int>? DeltaRows;

    /// <summary>The point from which distances are measured.</summary>
    public LogicPoint? LogicPosition;

    /// <summary>
    /// Y position from which distances are measured. If it is set, only the distance along the column counts, and
    /// LogicPosition is ignored.
    /// </summary>
    public float? LogicPositionY;
    public float? NearTo;
    public float? FarFrom;

    /// <summary>Units must be at or above this Y position. With ForwardInvert, they must be at or below it.</summary>
    public float? ForwardPositionY;
    public bool ForwardInvert;

    public readonly bool Passes(BattleUnit unit, int rows) =>
        !ReferenceEquals(unit, Exclude)
        && (Team is null || unit.Team == Team)
        && PassesForward(unit)
        && (CardTypes is null || CardTypes.AsSpan().Contains(unit.Card.Type))
        && (Cells is null || PassesCells(unit, rows))
        && (Col is null || PassesLine(unit.LogicCoords.Col, Col.Value, DeltaCols))
        && (Row is null || PassesLine(unit.LogicCoords.Row, Row.Value, DeltaRows))
        && PassesDistance(unit);

    private static bool PassesLine(int line, int origin, List<int>? deltas) =>
        deltas is null ? line == origin : deltas.Contains(line - origin);

    private readonly bool PassesForward(BattleUnit unit)
    {
        if (ForwardPositionY is not { } y)
        {
            return true;
        }

        return ForwardInvert ? unit.LogicPosition.Y <= y : unit.LogicPosition.Y >= y;
    }

    private readonly bool PassesCells(BattleUnit unit, int rows)
    {
        var origin = Origin ?? default;
        foreach (var cell in Cells!)
        {
            var row = origin.Row + cell.Data.Row;
            row = Mirror ? rows - 1 - row : row;
            if (unit.LogicCoords.Row == row && unit.LogicCoords.Col == origin.Col + cell.Data.Col)
            {
                return true;
            }
        }

        return false;
    }

    private readonly bool PassesDistance(BattleUnit unit)
    {
        if (LogicPositionY is { } y)
        {
            var along = MathF.Abs(unit.LogicPosition.Y - y);
            return NearTo is { } nearTo ? along <= nearTo : FarFrom is not { } farFrom || along >= farFrom;
        }

        if (LogicPosition is { } position)
        {
            var distance = LogicPoint.Distance(unit.LogicPosition, position);
            return (NearTo is not { } nearTo || distance <= nearTo) && (FarFrom is not { } farFrom || distance >= farFrom);
        }

        return true;
    }
}
