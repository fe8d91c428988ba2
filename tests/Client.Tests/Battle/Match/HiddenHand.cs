/*
 * Lets battle code that needs a hand run without any card views: lookups return null, animations
 * are finished at once, and the other calls do nothing.
 */
using System.Numerics;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Shop;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Ui.Views;
using Kesh.Content.Battle;
using Kesh.Simulation.Field;

namespace Kesh.Client.Tests.Battle.Match;

/// <summary>A hand of cards that no window shows.</summary>
internal sealed class HiddenHand : IDeckWidget
{
    /// <summary>
    /// No card has a view here, so callers must cope with null, as the nullable parameters of the
    /// other methods allow.
    /// </summary>
    public ReferenceView? GetCardView(ShopCard shopCard) => null;

    public void HideCardAndEmitNext(ReferenceView? cardView)
    {
    }

    /// <summary>
    /// The task is already complete, so a caller that awaits it continues without waiting for a
    /// frame.
    /// </summary>
    public Task AnimateCardViewFromDeckToCoords(Coords cell, ReferenceView? view, Cards card) => Task.CompletedTask;

    public void InitMovableForCard(ReferenceView? view, Cards card)
    {
    }

    public void SetMovablePosition(Vector2 pointer)
    {
    }

    public void SetMovableScale(float scale)
    {
    }

    public void FadeMovable(bool visible)
    {
    }

    public Task TweenMovableToCardView(ReferenceView? cardView) => Task.CompletedTask;

    public Task ReturnCard(ReferenceView? cardView) => Task.CompletedTask;

    public void ReturnCardFromScreenPoint(ScreenCardInfo info, Vector2 screenPoint)
    {
    }

    public void ResetMovableRect()
    {
    }
}
