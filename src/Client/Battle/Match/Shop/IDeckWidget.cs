using System.Numerics;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Ui.Views;
using Kesh.Content.Battle;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Shop;

/// <summary>
/// A player's hand of cards, as needed by the code that places units. Each returned task ends with its animation. If
/// the window closes earlier, the task ends too and may be cancelled.
/// </summary>
public interface IDeckWidget
{
    /// <summary>Key by which constructors ask for the player's own hand.</summary>
    const string PlayerDeck = "PlayerDeck";

    /// <summary>Key by which constructors ask for the partner's hand.</summary>
    const string TeammateDeck = "TeammateDeck";

    ReferenceView? GetCardView(ShopCard shopCard);

    /// <summary>Removes a card that has been placed and shows the next one.</summary>
    void HideCardAndEmitNext(ReferenceView? cardView);

    Task AnimateCardViewFromDeckToCoords(Coords cell, ReferenceView? view, Cards card);

    /// <summary>
    /// Prepares the movable card, which follows the pointer during a drag. It takes the place and the look of a card in
    /// the hand.
    /// </summary>
    void InitMovableForCard(ReferenceView? view, Cards card);

    /// <param name="pointer">Position in the window, in pixels.</param>
    void SetMovablePosition(Vector2 pointer);

    void SetMovableScale(float scale);

    void FadeMovable(bool visible);

    Task TweenMovableToCardView(ReferenceView? cardView);

    /// <summary>
    /// Puts a removed unit's card back into the hand. The movable card flies there from its current position.
    /// </summary>
    Task ReturnCard(ReferenceView? cardView);

    /// <summary>
    /// Puts a removed unit's card back into the hand. The movable card flies there from the given position in the
    /// window.
    /// </summary>
    void ReturnCardFromScreenPoint(ScreenCardInfo info, Vector2 screenPoint);

    void ResetMovableRect();
}
