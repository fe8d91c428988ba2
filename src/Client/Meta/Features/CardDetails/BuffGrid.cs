using Kesh.Client.Ui.Roles;
using Kesh.Content.Battle;

namespace Kesh.Client.Meta.Features.CardDetails;

/// <summary>Shows the cells around a unit in which it strengthens other units.</summary>
public static class BuffGrid
{
    private const int Side = 5;
    private const int Middle = Side / 2;

    /// <summary>
    /// Returns a grid of 5 × 5 cells with the unit in the middle, row by row. The first row is the one nearest to the
    /// opponents. Strengthened cells outside the grid are shown at its border.
    /// </summary>
    public static StateRole[] GetCells(Cards card)
    {
        var cells = new StateRole[Side * Side];
        Array.Fill(cells, StateRole.Empty);
        cells[(Middle * Side) + Middle] = StateRole.Unit;
        foreach (var buff in card.Buffs)
        {
            var column = Math.Clamp(Middle + buff.X, 0, Side - 1);
            var row = Math.Clamp(Middle - buff.Y, 0, Side - 1);
            cells[(row * Side) + column] = StateRole.Buff;
        }

        return cells;
    }
}
