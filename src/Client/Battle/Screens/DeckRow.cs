using Kesh.Client.Ui.Views;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Client.Battle.Screens;

/// <summary>A deck in one line. Those of runs grow from match to match: their cards come to overlap.</summary>
public static class DeckRow
{
    /// <param name="cards">Filled already.</param>
    /// <param name="spacing">Where there is room for it.</param>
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
