using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using Kesh.Simulation.Field;
using R3;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>
/// Rules for changing the local player's squad during the preparation: placing cards, and moving, swapping or removing
/// units. After each change, the room receives the whole squad.
/// </summary>
/// <remarks>This class needs no display. <c>SquadGestures</c> passes the player's drags to it.</remarks>
public sealed class SquadPlacementController(
    BattleManager battleManager, PlayerManager playerManager, Teams teams, SharedState state, SlotManager slotManager, Storage storage)
    : IInitializable, IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];
    private readonly CancellationTokenSource _gone = new();
    private bool _movingDisabledByTutorial;
    private PlacementConstraints? _constraints;

    /// <summary>Raised when a card has become a unit on the field.</summary>
    public event Action<SquadUnit>? Bought;

    /// <summary>
    /// Raised when a drag was cancelled and the held unit has returned, for example because the fight begins.
    /// </summary>
    public event Action<SquadUnit>? Cancelled;

    /// <summary>Raised when a unit has got another cell because the partner has taken its own.</summary>
    public event Action<SquadUnit>? Displaced;

    /// <summary>Raised before the squad is sent to the room, for example after a change.</summary>
    public event Action? Changed;

    /// <summary>Whether the local player may move their units.</summary>
    public bool IsEnabled { get => field && !_movingDisabledByTutorial; private set; }

    /// <summary>
    /// Whether units that are dropped outside the player's half return to their cells instead of the hand.
    /// </summary>
    public bool IsSellingDisabled { get; private set; }

    /// <summary>Unit that the player is dragging; null if there is none.</summary>
    public SquadUnit? Held { get; private set; }

    /// <summary>Whether the round's fight has started. Units that are placed now don't take part in it.</summary>
    private bool IsTooLate => state.Phase is RoundPhase.Fighting or RoundPhase.Decided;

    public void Initialize() => Streams.AddRange(
        _subscriptions,
        Streams.Subscribe<BuyCardUnitInfo>(UiEvent.BuyCardUnit, OnBuyCardUnit),
        Streams.Subscribe(UiEvent.SquadManagementEnable, () => IsEnabled = true),
        Streams.Subscribe(UiEvent.SquadManagementDisable, Disable),
        Streams.Subscribe<bool>(UiEvent.SetUnitMovingState, AllowMoving),
        Streams.Subscribe<bool>(UiEvent.SetBattleUnitSellingDisabled, isOff => IsSellingDisabled = isOff),
        Streams.Subscribe<PlacementConstraints>(UiEvent.EnableMovingConstraints, constraints => _constraints = constraints),
        Streams.Subscribe(UiEvent.DisableMovingConstraints, () => _constraints = null),
        Streams.Subscribe(SyncEvent.BattleReset, OnBattleReset),
        Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, OnRoundStarted),
        Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, OnRoundPreparationFinished),
        Streams.Subscribe<SquadUpdateData>(NetGlobalEvent.SquadUpdate, OnSquadUpdate),
        Streams.Subscribe<PlayerPickedData>(NetGlobalEvent.PlayerPicked, OnPlayerPicked),
        Streams.Subscribe<BattleContext>(UiEvent.RestartOffline, _ => OnRestartOffline()),
        Streams.Subscribe<bool>(UiEvent.AppFocusChanged, OnAppFocusChanged));

    public void Dispose()
    {
        _subscriptions.Dispose();
        _gone.Cancel();
    }

    public bool CanMove(SquadUnit unit) => IsEnabled && !unit.IsStationary && !unit.IsTeammateUnit;

    /// <summary>Starts dragging a card from the hand. Returns a unit that shows where it would be placed.</summary>
    public SquadUnit Take(ScreenCardInfo card)
    {
        Cancel();
        Held = new SquadUnit(card, playerManager.PlayerId, state.RoundIndex) { IsPreview = true };
        battleManager.Squad.Add(Held);
        return Held;
    }

    /// <summary>Starts dragging a unit that is already on the field.</summary>
    public void Take(SquadUnit unit)
    {
        Cancel();
        Held = unit;
        unit.OnDragStart();
        slotManager.UpdateSlots();
    }

    /// <summary>
    /// Returns the cell to which the player drags a unit: the one below its feet, or the one below the pointer if the
    /// tutorial allows only that one. Players who hold a unit by its head often aim with the pointer.
    /// </summary>
    public Coords ChooseCell(Coords feet, Coords pointer) => _constraints?.IsValid(pointer) == true ? pointer : feet;

    /// <summary>Moves the held unit over another cell, or off the field.</summary>
    public void HoldOver(Coords cell)
    {
        if (Held is { } unit && unit.Coords != cell)
        {
            unit.Coords = cell;
            slotManager.UpdateSlots();
        }
    }

    /// <summary>Drops the held unit where it is.</summary>
    public DropResult Drop()
    {
        if (Held is not { } unit)
        {
            return DropResult.Returned;
        }

        Held = null;
        return unit.IsPreview ? DropCard(unit) : DropUnit(unit);
    }

    /// <summary>Ends the drag and returns the held unit to where it was.</summary>
    public void Cancel()
    {
        if (Held is not { } unit)
        {
            return;
        }

        Held = null;
        Return(unit);
        Cancelled?.Invoke(unit);
    }

    private DropResult DropCard(SquadUnit unit)
    {
        if (!slotManager.IsInsideSquadArea(unit.Coords) || slotManager.FindUnit(unit.Coords, except: unit) != null
            || _constraints?.IsValid(unit) == false)
        {
            Return(unit);
            return DropResult.Returned;
        }

        unit.IsPreview = false;
        slotManager.UpdateSlots();
        var card = unit.ScreenCardInfo;
        Streams.Raise(UiEvent.BuyCardUnit, new BuyCardUnitInfo(card.Card, card.ShopCard)
        {
            Coords = unit.Coords, CardView = card.CardView, SquadUnit = unit,
        });
        return DropResult.Placed;
    }

    private DropResult DropUnit(SquadUnit unit)
    {
        var isInside = slotManager.IsInsideSquadArea(unit.Coords);
        var other = isInside ? slotManager.FindUnit(unit.Coords, except: unit) : null;
        if (!isInside && !IsSellingDisabled)
        {
            unit.OnStopDrag();
            battleManager.Squad.Remove(unit);
            slotManager.UpdateSlots();
            Streams.Raise(UiEvent.SellCardUnit, unit.ScreenCardInfo.ShopCard);
            Announce();
            return DropResult.Sold;
        }

        if (!isInside || other is { IsStationary: true } || _constraints?.IsValid(unit) == false)
        {
            Return(unit);
            return DropResult.Returned;
        }

        if (other != null)
        {
            other.Coords = unit.DraggingStartCoords;
        }

        unit.OnStopDrag();
        slotManager.UpdateSlots();
        Announce();
        Streams.Raise(UiEvent.TutorialSquadUnitMoved, unit);
        return DropResult.Placed;
    }

    private void Return(SquadUnit unit)
    {
        if (unit.IsPreview)
        {
            battleManager.Squad.Remove(unit);
        }
        else
        {
            unit.Coords = unit.DraggingStartCoords;
            unit.OnStopDrag();
        }

        slotManager.UpdateSlots();
    }

    private void OnBuyCardUnit(BuyCardUnitInfo info)
    {
        if (info.SquadUnit is not { } unit)
        {
            // Another unit may have moved to the cell while the card was flying there. Then the card gets another cell,
            // because it has already left the hand.
            var cell = slotManager.FindCell(info.Card, info.Coords);
            if (!slotManager.IsInsideSquadArea(cell) || IsPlaced(info.ShopCard))
            {
                return;
            }

            unit = new SquadUnit(new ScreenCardInfo(info.Card, info.ShopCard, info.CardView), playerManager.PlayerId, state.RoundIndex)
            {
                Coords = cell,
            };
            battleManager.Squad.Add(unit);
            slotManager.UpdateSlots();
        }

        Bought?.Invoke(unit);
        Announce();
        if (IsTooLate)
        {
            TellOfLateCard();
        }
    }

    /// <summary>
    /// Tells the player that a card came too late for the fight, so that they don't look for its unit in vain.
    /// </summary>
    private void TellOfLateCard() => Streams.Raise(UiEvent.ShowNotification, storage.GetPhrase("battle_late_card"));

    /// <summary>
    /// Whether the unit belongs to this player, but the message about it hasn't come back from the room yet.
    /// </summary>
    private bool IsUnknown(SquadUnit unit) =>
        !unit.IsTeammateUnit && state.GetState(playerManager.PlayerId)?.SquadInfo.Exists(known => known.UniqId == unit.UniqId) != true;

    private bool IsPlaced(ShopCard card) => battleManager.Squad.Exists(unit => unit.UniqId == card.UniqId);

    private void OnRoundStarted(PlayerStartRoundData data)
    {
        if (!teams.IsSelf(data.PlayerId))
        {
            return;
        }

        IsEnabled = true;

        // Remove units that were placed too late in the previous round. All clients reject the message that contained
        // them, so send the squad again without them.
        var hasChanged = battleManager.Squad.RemoveAll(IsUnknown) > 0;
        if (MakeWayForPartner() || hasChanged)
        {
            Announce();
        }

        foreach (var unit in battleManager.Squad)
        {
            unit.IsStationary = unit.IsTeammateUnit || !battleManager.BreakStationaryUnits.Contains(unit.UniqId);
        }

        slotManager.UpdateSlots();
    }

    private void OnRoundPreparationFinished()
    {
        Disable();
        if (battleManager.Squad.Exists(IsUnknown))
        {
            TellOfLateCard();
        }

        battleManager.BreakStationaryUnits.Clear();
    }

    /// <summary>
    /// Called when a squad arrives from the room. If the partner has taken a cell before this player, all clients have
    /// given the player's unit another cell. During a fight, the units wait until the next round for that.
    /// </summary>
    private void OnSquadUpdate(SquadUpdateData data)
    {
        if (teams.IsSelf(data.PlayerId) && !IsTooLate && MakeWayForPartner())
        {
            Announce();
        }
    }

    /// <summary>
    /// Moves units that share a cell with one of the partner's, if possible to the cells that the other clients already
    /// know. Returns whether any unit has moved.
    /// </summary>
    private bool MakeWayForPartner()
    {
        var known = state.GetState(playerManager.PlayerId)?.SquadInfo ?? [];
        var hasMoved = false;
        foreach (var unit in battleManager.Squad)
        {
            if (unit is { IsPreview: false, IsTeammateUnit: false, Info.Coords: var shared }
                && battleManager.Squad.Exists(other => other.IsTeammateUnit && other.Coords == shared)
                && slotManager.FindCell(unit.Card, known.Find(info => info.UniqId == unit.UniqId).Coords) is { HasValue: true } cell)
            {
                unit.Displace(cell);
                slotManager.UpdateSlots();
                Displaced?.Invoke(unit);
                hasMoved = true;
            }
        }

        return hasMoved;
    }

    private void OnPlayerPicked(PlayerPickedData data)
    {
        if (teams.IsSelf(data.PlayerId) && !data.IsPicked)
        {
            Cancel();
        }
    }

    private void OnAppFocusChanged(bool hasFocus)
    {
        if (!hasFocus)
        {
            Cancel();
        }
    }

    /// <summary>
    /// Sends the squad again, because the last message may have been lost together with the old room.
    /// </summary>
    private void OnRestartOffline()
    {
        if (!IsTooLate && battleManager.Squad.Count > 0)
        {
            Announce();
        }
    }

    private void AllowMoving(bool isAllowed)
    {
        _movingDisabledByTutorial = !isAllowed;
        if (!isAllowed && Held is { IsPreview: false })
        {
            // A hasty player may already be dragging the unit away from the cell where the lesson needs it.
            Cancel();
        }
    }

    private void Disable()
    {
        // The player may still be dragging a unit, for example when the time is up.
        Cancel();
        IsEnabled = false;
    }

    private void OnBattleReset()
    {
        Log.Info("#pve# SquadPlacementController.OnBattleReset");
        Cancel();
        IsEnabled = _movingDisabledByTutorial = IsSellingDisabled = false;
        _constraints = null;
    }

    private void Announce()
    {
        Changed?.Invoke();
        AnnounceNextFrame().Forget("#logic# Telling of the squad");
    }

    private async Task AnnounceNextFrame()
    {
        await Waits.WaitOneFrame(_gone.Token);
        Streams.Raise(NetGlobalEvent.SquadUpdate, SquadUpdateData.Create(
            playerManager.PlayerId, playerManager.Summons.Value,
            battleManager.Squad.Where(static unit => unit is { IsPreview: false, IsTeammateUnit: false }).Select(static unit => unit.Info)));
    }
}
