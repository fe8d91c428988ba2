using System.Numerics;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Markup;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Arranges the cards of a hand. The newest card is the first child. In narrow windows, the cards are in one row. In
/// wide ones, they fill rows of two, from the oldest card in the lower left corner.
/// </summary>
/// <remarks>
/// A card that comes or leaves changes its width gradually. The other cards move along, also from row to row.
/// </remarks>
public sealed class HandLayout : LayoutGroup, IPreviewed
{
    private const int Columns = 2;
    /// <summary>Space between two cards, in canvas units.</summary>
    private const float Gap = 12f;

    /// <summary>Size of a card that is completely visible, in canvas units.</summary>
    private static readonly Vector2 Card = new(150f, 196f);

    public override LayoutWish Measure(int axis) => new(0f, Rect.Size[axis]);

    protected override void Arrange(int axis)
    {
        FindMembers();
        if (WindowShape.IsWide(Stage.Size))
        {
            ArrangeRows(axis);
            return;
        }

        var at = 0f;
        foreach (var card in Members)
        {
            card.SetAlong(axis, axis == 0 ? at : StartOf(1, Card.Y), card.Size[axis]);
            at += card.Size.X + Gap;
        }
    }

    private void ArrangeRows(int axis)
    {
        var place = 0f;
        for (var i = Members.Count - 1; i >= 0; i--)
        {
            var card = Members[i];
            var (from, to) = (PlaceOf((int)place), PlaceOf((int)place + 1));
            var middle = Vector2.Lerp(from, to, place - (int)place);
            card.SetAlong(axis, middle[axis] - (card.Size[axis] / 2f), card.Size[axis]);
            place += card.Size.X / Card.X;
        }
    }

    /// <summary>Returns the middle of a place, measured from the upper left corner.</summary>
    private Vector2 PlaceOf(int index)
    {
        var (column, row) = (index % Columns, index / Columns);
        return new Vector2((column * (Card.X + Gap)) + (Card.X / 2f), Rect.Size.Y - (row * (Card.Y + Gap)) - (Card.Y / 2f));
    }
}
