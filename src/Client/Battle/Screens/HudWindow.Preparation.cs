using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Ui.Roles;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Screens;

/// <content>The preparation, in which the player places cards and reports that they are ready.</content>
public sealed partial class HudWindow
{
    /// <summary>Time in which the hint on how to place a card fades in, in seconds.</summary>
    private const float HintSeconds = 0.2f;

    /// <summary>Whether the player has clicked "Fight!" while a card was flying to the field.</summary>
    private bool _isFightWaiting;

    private bool CanClickFightOrUndo => !_hudDisabled && _isPreparation && !_fightButtonDisabledByTutorial;

    private void OnRoundStarted(PlayerStartRoundData data)
    {
        Log.Info($"#Kesh-2793# /OnRoundStarted/ Player {teams.GetPlayer(data.PlayerId)?.Nick}");
        if (!teams.IsSelf(data.PlayerId))
        {
            _turns?.OnOtherRoundStarted(data);
            return;
        }

        _preparationPaused = false;
        _touches.Reset();
        _ = SetState(IsAdventure ? StateRole.AdventurePrepare : StateRole.Prepare);
        _ = SetState(StateRole.Empty);
        ApplyTutorial();
        _emoji.Fold();
        _prepareTimer.AllowAlert();
        _preparationPopupDelay = battleContext.Rules.GetEndRoundPopupDuration(state.RoundIndex);
        _prepareTimer.Show(battleContext.Rules.GetUiPrepareDuration(state.RoundIndex));
        UpdateSummons();
        _isPreparation = true;
        _ = GetInnerRef(InnerRefRole.Self)!.SetState(StateRole.Unlocked);
        _turns?.Begin(data.IsPicked);
        if (state.RoundIndex == 0)
        {
            ShowHand();
        }

        if (_isPreparation && (tweaks.ForceShowFightButton || data.ShopData.Cards.Count == 0))
        {
            ShowReadyButton();
        }
    }

    private void OnPreparationFinished()
    {
        Log.Info("#Kesh-2793# /OnPreparationFinished/");
        HideHint();
        _ = SetState(StateRole.Fight);
        ApplyTutorial();
        _prepareTimer.StopPulse();
        _prepareTimer.AllowAlert();
        _isPreparation = false;
        _preparationPopupDelay = -1f;
        ShowFightTime(state.FightTimer - reveal.GetTotalDuration());

        // A card that hasn't reached the field returns to the hand first, so that it is folded like the others.
        _touches.Reset();
        hand.HideCardPanel().Forget("#ui# Folding the hand");
        _turns?.End();
    }

    /// <summary>
    /// Called in co-op battles at the start of each preparation, and when the player's own turn begins or ends during
    /// it.
    /// </summary>
    private void OnTurnChanged(bool isOwn)
    {
        ResetAlert();
        _isPreparation = isOwn;
        _preparationPaused = false;
        if (isOwn)
        {
            Streams.Raise(UiEvent.SquadManagementEnable);
            _preparationPopupDelay = battleContext.Rules.GetEndRoundPopupDuration(state.RoundIndex);
            _prepareTimer.Show(battleContext.Rules.GetUiPrepareDuration(state.RoundIndex));
            if (tweaks.ForceShowFightButton || player.ShopData.Cards.Count == 0)
            {
                ShowReadyButton();
            }
        }
        else
        {
            Streams.Raise(UiEvent.SquadManagementDisable);
            _touches.Reset();
            _ = SetState(StateRole.Empty);
        }
    }

    private void ShowReadyButton()
    {
        _ = SetState(StateRole.Ready);
        if (_turns != null)
        {
            _ = SetState(_turns.IsTeammateDone ? StateRole.GoTeam : StateRole.ReadyTeam);
        }
    }

    private void OnBought(BuyCardUnitInfo info)
    {
        if (info.CardView == null)
        {
            // A bot has placed the card for the player. No touch has removed it from the hand, so remove it here.
            hand.HideCardAndEmitNext(hand.GetCardView(info.ShopCard));
        }

        ShowReadyButton();
        HideHint();
        UpdateSummons();
        _touches.Reset();
    }

    /// <summary>
    /// Called when the player has taken a card back from the field. If it was the only one that they have placed in
    /// this round, "Fight!" disappears again until they place another.
    /// </summary>
    private void OnCardReturned()
    {
        var isAnyLeft = battleManager.Squad.Exists(unit => unit.OwnerId == player.PlayerId && unit.SummonRoundIndex == state.RoundIndex);
        if (!isAnyLeft && !tweaks.ForceShowFightButton)
        {
            _ = SetState(StateRole.Empty);
        }
    }

    private void OnCardTaken()
    {
        HideHint();
        if (TakeSound?.Asset is { } sound)
        {
            Streams.Raise(SoundEvent.ExecuteChain, sound, (object)this);
        }
    }

    private void OnFight()
    {
        if (!CanClickFightOrUndo || _preparationPaused)
        {
            return;
        }

        if (!_touches.Landing.IsCompleted)
        {
            FightAfterLanding().Forget("#ui# A fight that waits for a card");
            return;
        }

        _preparationPaused = true;
        Streams.Raise(NetGlobalEvent.FightReady, player.PlayerId);
        Streams.Raise(UiEvent.SquadManagementDisable);
        _ = SetState(battleContext.IsTutorialFight || _turns != null ? StateRole.Empty : StateRole.Undo);
        Streams.Raise(UiEvent.TutorialFightButtonPressed);

        // The player may be holding a card. It returns to the hand first, so that it is folded like the others.
        hand.ResetMovableRect();
        hand.HideCardPanel().Forget("#ui# Folding the hand");
    }

    /// <summary>
    /// Lets the player's last card reach the field first. Otherwise, it would return to the hand, and the player would
    /// fight without it.
    /// </summary>
    private async Task FightAfterLanding()
    {
        if (!_isFightWaiting)
        {
            _isFightWaiting = true;
            await _touches.Landing.ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.SuppressThrowing);
            _isFightWaiting = false;
            if (IsOpened)
            {
                OnFight();
            }
        }
    }

    /// <summary>
    /// Called when the player isn't ready after all. Reports this at once, because the fight could begin while the hand
    /// is still being folded. The hand is dealt again afterwards.
    /// </summary>
    private void OnUndo()
    {
        if (!CanClickFightOrUndo || !_preparationPaused)
        {
            return;
        }

        _preparationPaused = false;
        Streams.Raise(NetMasterEvent.FightNotReady, player.PlayerId);
        if (!battleContext.Rooms.IsMasterClient)
        {
            // The event goes only to the master. Handle it on this machine too, because the master may leave.
            Streams.RaiseLocal(NetMasterEvent.FightNotReady, player.PlayerId);
        }

        Streams.Raise(UiEvent.SquadManagementEnable);
        _ = SetState(StateRole.Ready);
        UpdateSummons();
        hand.ShowCardPanel().Forget("#ui# Showing the hand");
    }

    private void ShowHand() =>
        hand.ShowCardPanel(view => view.SetState(_turns is { IsOwn: false } ? StateRole.Locked : StateRole.Unlocked)).Forget("#ui# Dealing the hand");

    private void UseFirstCard()
    {
        if (player.ShopData.Cards is [var first, ..])
        {
            _touches.Tap(first);
        }
    }

    private void AllowFight(bool isAllowed)
    {
        GetButton(ButtonRole.Fight)!.Interactable = isAllowed;
        _fightButtonDisabledByTutorial = !isAllowed;
    }

    private void ResetAlert()
    {
        _prepareTimer.StopPulse();
        _prepareTimer.AllowAlert();
    }

    /// <summary>
    /// Shows how to place a card if the player has no unit on the field. Does so only in the first league, because the
    /// hint could hide mobs, and players no longer need it later. The hint doesn't cover the opponent's units.
    /// </summary>
    private void ShowHint()
    {
        _ = SetState(battleManager.OpponentSquad.Count == 0 ? StateRole.TopSmall : StateRole.BottomSmall);
        var hint = GetText(TextRole.Info)!.Text.Node.Parent!;
        hint.ActiveSelf = battleContext is { FightMode: FightMode.Duel, IsTutorialFight: false }
            && battleContext.League == Storage.SortedLeagues[0] && battleManager.Squad.Count == 0;
        var look = hint.GetOrAdd<AlphaGroup>();
        look.Alpha = 0f;
        Tween.To(() => look.Alpha, value => look.Alpha = value, 1f, HintSeconds).SetTarget(look);
    }

    /// <summary>Shows the hint when the banner of a later round no longer covers its place.</summary>
    private void OnScreenClosed(ScreenType screen)
    {
        if (screen == ScreenType.BonusCards && _isPreparation && _touches.Landing.IsCompleted)
        {
            ShowHint();
        }
    }

    private void HideHint() => GetText(TextRole.Info)!.Text.Node.Parent!.ActiveSelf = false;
}
