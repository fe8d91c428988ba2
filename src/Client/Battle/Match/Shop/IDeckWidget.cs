using System.Numerics;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Ui.Views;
using Kesh.Content.Battle;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Shop;

/// <summary>The hand as placing units needs it. The battle's screen draws it. Each task ends with its animation.</summary>
public interface IDeckWidget
{
    /// <summary>The binding of the player's own hand.</summary>
    const string PlayerDeck = "PlayerDeck";

    /// <summary>That of his partner's.</summary>
    const string TeammateDeck = "TeammateDeck";

    ReferenceView? GetCardView(ShopCard shopCard);

    /// <summary>A card left the hand; the next one comes.</summary>
    void HideCardAndEmitNext(ReferenceView? cardView);

    Task AnimateCardViewFromDeckToCoords(Coords cell, ReferenceView? view, Cards card);

    /// <summary>The movable card takes the place and the look of this one.</summary>
    void InitMovableForCard(ReferenceView? view, Cards card);

    /// <param name="pointer">Window pixels.</param>
    void SetMovablePosition(Vector2 pointer);

    void SetMovableScale(float scale);

    void FadeMovable(bool visible);

    Task TweenMovableToCardView(ReferenceView? cardView);

    /// <summary>A dragged card comes back to the hand.</summary>
    Task ReturnCard(ReferenceView? cardView);

    /// <summary>A sold card comes back from the field.</summary>
    void ReturnCardFromScreenPoint(ScreenCardInfo info, Vector2 screenPoint);

    void ResetMovableRect();
}
