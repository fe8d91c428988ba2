using Kesh.Client.Ui.Views;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Arranges a deck in one row, or in two if the container has a grid for wide windows. If there isn't enough room, the
/// cards overlap. This happens in adventure runs, where decks grow.
/// </summary>
public static class DeckRow
{
    /// <summary>Usual number of columns in the grid. With more of them, the cards overlap.</summary>
    private const int Columns = 4;

    /// <summary>Space between these columns, in canvas units.</summary>
    private const float ColumnGap = 8f;

    /// <param name="cards">The row, which already contains the cards.</param>
    /// <param name="spacing">Space between the cards if the row is wide enough, in canvas units.</param>
    public static void Fit(this ContainerView cards, float spacing)
    {
        if (cards.Instances is [var first, _, ..] all)
        {
            spacing = Math.Min(spacing, (cards.Rect!.Size.X - (all.Count * first.Rect!.Size.X)) / (all.Count - 1));
        }

        cards.Node.Get<LineLayout>()!.Spacing = spacing;
        if (cards.Node.Get<GridLayout>() is { } grid)
        {
            // A long deck gets more columns. They move closer together, so that the grid stays as wide as usual.
            var columns = Math.Max(Columns, (cards.Instances.Count + 1) / 2);
            var width = (Columns * (grid.Cell.X + ColumnGap)) - ColumnGap;
            grid.LimitCount = columns;
            grid.Spacing = grid.Spacing with { X = (width - (columns * grid.Cell.X)) / (columns - 1) };
        }

        cards.Rect!.RebuildLayoutAround();
    }
}
