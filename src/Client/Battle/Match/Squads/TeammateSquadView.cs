/*
 * Turns the teammate controller's events into animation on the teammate's deck widget and the
 * squad view. Initialize subscribes and Dispose undoes it, so handlers run only between the two.
 * An added unit is drawn on the field only after its card's flight, whereas moves and removals are
 * handled at once.
 */
using Autofac.Features.AttributeFilters;
using Kesh.Client.Battle.Match.Shop;
using Kesh.Client.Battle.View;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>Shows what the partner does in their turn: their cards fly to the field and back to their hand.</summary>
public sealed class TeammateSquadView(
    SquadTeammateController teammate, SquadView squadView, BattleManager battleManager, UnitViewServices services, Camera camera,
    [KeyFilter(IDeckWidget.TeammateDeck)] IDeckWidget hand) : IInitializable, IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];

    public void Initialize()
    {
        teammate.Added += OnAdded;
        teammate.Moved += OnMoved;
        teammate.Removed += OnRemoved;
        _subscriptions.Add(Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, hand.ResetMovableRect));
    }

    public void Dispose()
    {
        teammate.Added -= OnAdded;
        teammate.Moved -= OnMoved;
        teammate.Removed -= OnRemoved;
        _subscriptions.Dispose();
    }

    /// <summary>
    /// The event handler can't await, so the flight runs on its own and several may overlap.
    /// </summary>
    private void OnAdded(SquadUnit unit) => Bring(unit).Forget("#ui# Showing the partner's unit");

    private async Task Bring(SquadUnit unit)
    {
        var card = hand.GetCardView(unit.ScreenCardInfo.ShopCard);
        await hand.AnimateCardViewFromDeckToCoords(unit.Coords, card, unit.Card);

        // The partner may have taken the unit back meanwhile.
        if (battleManager.Squad.Contains(unit))
        {
            hand.HideCardAndEmitNext(card);
            squadView.Appear(unit);
            // The partner's unit is locked against movement after Appear; a unit without a view is
            // skipped.
            unit.View?.SetIsMovable(false);
        }
    }

    private void OnMoved(SquadUnit unit)
    {
        squadView.Settle(unit);
        squadView.PlayLevelUps(unit);
    }

    private void OnRemoved(SquadUnit unit)
    {
        squadView.Hide(unit);
        // The card returns from the screen position of the unit's cell, found by projecting the
        // cell's world position through the camera. The with expression clears CardView in a copy,
        // so the unit's own ScreenCardInfo keeps its value.
        hand.ReturnCardFromScreenPoint(
            unit.ScreenCardInfo with { CardView = null },
            camera.WorldToScreen(services.Battleground.GetNormalViewPosition(unit.Coords.Row, unit.Coords.Col)));
    }
}
