using Kesh.Client.Battle.Input;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Input;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Handles touches of the cards in the hand. A tap places a card, a drag moves it to the field, and a long press shows
/// its details.
/// </summary>
public sealed class HandTouches(
    DeckWidget hand, PlayerManager player, BattleManager battle, SlotManager slots, Storage storage, FrameClock clock)
{
    private const int NoPointer = -100;

    /// <summary>Number of frames after which the changed squad has been sent to the other clients.</summary>
    private const int FramesToAnnounce = 2;

    private int _dragging = NoPointer;
    private double _pressedAt;
    private BattleCardInfoContext? _pressed;
    private bool _isBuying;

    /// <summary>Returns whether the player may use their cards now.</summary>
    public required Func<bool> IsAllowed { get; init; }

    /// <summary>
    /// Completes when the card that flies to the field has landed and the other clients know of it. Completed if no
    /// card is flying.
    /// </summary>
    public Task Landing { get; private set; } = Task.CompletedTask;

    public bool IsTappingDisabled { get; set; }

    public bool IsDraggingDisabled { get; set; }

    /// <summary>Raised when the player has taken a card by tapping or dragging it.</summary>
    public event Action? Taken;

    /// <summary>Handles the touches of a card. Call it once for each card's view.</summary>
    public void Listen(ReferenceView view, Cards card, ShopCard shopCard)
    {
        var touches = view.GetButton(ButtonRole.Select)!.Button.Node.GetOrAdd<PointerEvents>();
        touches.Down += _ => Press(card, shopCard);
        touches.Up += _ => Release(view, card, shopCard);
        touches.DragBegun += pointer => BeginDrag(pointer, new ScreenCardInfo(card, shopCard, view));
        touches.Dragged += Drag;
        touches.DragEnded += pointer => EndDrag(pointer, new ScreenCardInfo(card, shopCard, view));
    }

    /// <summary>Call this once per frame.</summary>
    public void Update()
    {
        if (_pressed is { } context && !battle.IsBattleUnitInfoDisabled.Value && IsLongAt(clock.RealTime))
        {
            _pressed = null;
            ScreenType.BattleCardInfo.Open(context);
        }
    }

    /// <summary>Drops all touches, for example when a round begins.</summary>
    public void Reset()
    {
        (_dragging, _isBuying, _pressed) = (NoPointer, false, null);
        hand.ResetMovableRect();
    }

    /// <summary>Drops the current press. Called when a touch is interrupted.</summary>
    public void ForgetPress() => _pressed = null;

    public void Tap(ShopCard shopCard)
    {
        if (hand.GetCardView(shopCard) is { } view)
        {
            BeginBuying(view, storage.Cards[shopCard.CardId], shopCard);
        }
    }

    private bool CanTake(ShopCard shopCard) =>
        !_isBuying && hand.CardPanelShown && IsAllowed() && player.ShopData.Cards.Contains(shopCard) && !IsPlaced(shopCard);

    private bool IsPlaced(ShopCard shopCard) => battle.Squad.Exists(unit => unit.UniqId == shopCard.UniqId);

    /// <summary>Whether the press was a long one if the player still held the card at this time.</summary>
    private bool IsLongAt(double time) => time - _pressedAt > storage.GameSettings.CardInfoLongTapDelay;

    private void Press(Cards card, ShopCard shopCard)
    {
        // A card that has just been placed may still be leaving the hand.
        if (!_isBuying && _dragging == NoPointer && IsAllowed() && !IsPlaced(shopCard))
        {
            _pressedAt = clock.RealTime;
            _pressed = new BattleCardInfoContext(card) { LevelIndex = shopCard.LevelIndex };
        }
    }

    private void Release(ReferenceView view, Cards card, ShopCard shopCard)
    {
        // The field closes the details when the first finger is lifted. This may be another one.
        CardInfoPress.CloseInfo();

        // A long press and a drag don't count as taps, and neither does a press of a card that has left the hand. The
        // player may have let go at any time since the previous frame.
        var isTap = _pressed != null && _dragging == NoPointer && view.Node.IsActive && !IsLongAt(clock.RealTime - clock.RealDelta);
        _pressed = null;
        if (isTap)
        {
            BeginBuying(view, card, shopCard);
        }
    }

    private void BeginBuying(ReferenceView view, Cards card, ShopCard shopCard)
    {
        if (!IsTappingDisabled && _dragging == NoPointer && CanTake(shopCard))
        {
            Landing = Land(Buy(view, card, shopCard));
            Landing.Forget("#ui# Placing a tapped card");
        }
    }

    private static async Task Land(Task buying)
    {
        await buying;
        await Waits.WaitFrames(FramesToAnnounce);
    }

    private async Task Buy(ReferenceView view, Cards card, ShopCard shopCard)
    {
        var cell = slots.FindCell(card, shopCard.Coords);
        if (!cell.HasValue)
        {
            ScreenType.Hint.Open(storage.GetPhrase("Squad_full"), unique: true);
            return;
        }

        _isBuying = true;
        Taken?.Invoke();
        Streams.Raise(UiEvent.ReserveBuyCardUnit, true);
        try
        {
            await hand.AnimateCardViewFromDeckToCoords(cell, view, card);

            // In co-op battles, the partner's units may have taken the last free cells in the meantime.
            cell = slots.FindCell(card, cell);
            if (IsAllowed() && !IsPlaced(shopCard) && cell.HasValue)
            {
                Streams.Raise(UiEvent.BuyCardUnit, new BuyCardUnitInfo(card, shopCard) { Coords = cell, CardView = view });
                hand.HideCardAndEmitNext(view);
            }
            else
            {
                Streams.Raise(UiEvent.ReserveBuyCardUnit, false);
                if (!view.IsDestroyed)
                {
                    _ = view.SetState(StateRole.Visible);
                }
            }
        }
        finally
        {
            _isBuying = false;
        }
    }

    private void BeginDrag(PointerEvent pointer, ScreenCardInfo card)
    {
        _pressed = null;
        if (IsDraggingDisabled || _dragging != NoPointer || !CanTake(card.ShopCard))
        {
            return;
        }

        _dragging = pointer.Pointer;
        hand.InitMovableForCard(card.CardView, card.Card);
        hand.CalcMovableOffset(pointer.Position);
        Taken?.Invoke();
        Streams.Raise(UiEvent.ReserveBuyCardUnit, true);
        Streams.Raise(UiEvent.CardDragBegin, card);
    }

    private void Drag(PointerEvent pointer)
    {
        if (pointer.Pointer == _dragging)
        {
            hand.SetMovablePosition(pointer.Position);
            Streams.Raise(UiEvent.CardDrag, new CardDragInfo(pointer.Position));
        }
    }

    private void EndDrag(PointerEvent pointer, ScreenCardInfo card)
    {
        if (pointer.Pointer == _dragging)
        {
            _dragging = NoPointer;
            Streams.Raise(UiEvent.ReserveBuyCardUnit, false);
            Streams.Raise(UiEvent.CardDragEnd, card);
        }
    }
}
