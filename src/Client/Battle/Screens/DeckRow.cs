using Kesh.Client.Ui.Views;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Arranges a deck in one row. If there isn't enough room, the cards overlap. This happens in adventure runs, where
/// decks grow.
/// </summary>
public static class DeckRow
{
    /// <param name="cards">The row, which already contains the cards.</param>
    /// <param name="spacing">Space between the cards if the row is wide enough, in canvas units.</param>
    public static void Fit(this ContainerView cards, float spacing)
    {
        if (cards.Instances is [var first, _, ..] all)
        {
            spacing = Math.Min(spacing, (cards.Rect!.Size.X - (all.Count * first.Rect!.Size.X)) / (all.Count - 1));
        }

        cards.Node.Get<LineLayout>()!.Spacing = spacing;
        cards.Rect!.RebuildLayoutAround();
    }
}
