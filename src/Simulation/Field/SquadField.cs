using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Field;

/// <summary>One half of the field and the bonuses on its cells. Cards strengthen certain cells near them.</summary>
public sealed class SquadField
{
    private readonly FieldGeometry _field;
    private readonly SquadSlot[,] _slots;
    private readonly List<(Coords Cell, int OwnerId)> _areas = [];

    /// <param name="content">The cards of the game. Unknown cards give no bonus.</param>
    /// <param name="squad">
    /// All units on the half. Their cells are given as that side sees them. The order of the units affects how the sums
    /// of their bonuses are rounded.
    /// </param>
    public SquadField(FieldGeometry field, FightContent content, IEnumerable<PlacedUnit> squad)
    {
        _field = field;
        _slots = new SquadSlot[field.Rows / 2, field.Cols];
        var units = squad.Where(unit => field.IsInsideHalf(unit.Coords)).ToList();
        foreach (var unit in units)
        {
            if (!content.Cards.TryGetValue(unit.CardId, out var card))
            {
                continue;
            }

            _slots[unit.Coords.Row, unit.Coords.Col].CardId = card.Id;
            foreach (var cell in GetBuffAreas(field, card, unit.Coords))
            {
                ref var slot = ref _slots[cell.Row, cell.Col];
                slot.BuffCount++;
                slot.BuffFactor += card.BuffFactor;
                _areas.Add((cell, unit.OwnerId));
            }
        }
    }

    public SquadSlot this[Coords cell] => _field.IsInsideHalf(cell) ? _slots[cell.Row, cell.Col] : default;

    /// <summary>
    /// Returns how many of one player's cards strengthen a cell. In a co-op battle, the partner's cards can strengthen
    /// it too, but they don't count here.
    /// </summary>
    public int GetOwnBuffCount(Coords cell, int ownerId) => _areas.Count(area => area == (cell, ownerId));

    /// <summary>
    /// Chooses a free cell for a new card. The cell is in the first of the card's preferred rows that has a free cell,
    /// or anywhere if those rows are full. Returns no cell if the half is full.
    /// </summary>
    /// <param name="random">Chooses between equally good cells.</param>
    /// <param name="blocked">Cells on this half that mobs occupy.</param>
    public Coords GetNewUnitCoords(CardDef card, FightRandom random, IReadOnlyCollection<Coords>? blocked = null)
    {
        var cells = new List<Coords>();
        foreach (var line in card.Lines.Take(_field.Rows / 2))
        {
            Collect((_field.Rows / 2) - line);
            if (cells.Count > 0)
            {
                return random.Pick(cells);
            }
        }

        for (var row = 0; row < _field.Rows / 2; row++)
        {
            Collect(row);
        }

        return cells.Count > 0 ? random.Pick(cells) : default;

        void Collect(int row)
        {
            for (var col = 0; col < _field.Cols; col++)
            {
                var cell = new Coords(row, col);
                if (_field.IsInsideHalf(cell) && this[cell].CardId == 0 && blocked?.Contains(cell) != true)
                {
                    cells.Add(cell);
                }
            }
        }
    }

    /// <summary>
    /// Returns the cells that a card strengthens if it is placed on the given cell. Cells outside the card's half are
    /// left out.
    /// </summary>
    public static IEnumerable<Coords> GetBuffAreas(FieldGeometry field, CardDef card, Coords coords)
    {
        foreach (var offset in card.BuffCells)
        {
            var cell = new Coords(coords.Row + offset.Row, coords.Col + offset.Col);
            if (field.IsInsideHalf(cell))
            {
                yield return cell;
            }
        }
    }
}

/// <param name="CardId">Id of the card on the cell; 0 if there is none. A mob can still occupy the cell then.</param>
/// <param name="BuffCount">Number of cards that strengthen the cell.</param>
/// <param name="BuffFactor">
/// Sum of the bonuses that cards give to the cell; 0.2 means 20 % more hit points and damage.
/// </param>
public record struct SquadSlot(int CardId, int BuffCount, float BuffFactor);
