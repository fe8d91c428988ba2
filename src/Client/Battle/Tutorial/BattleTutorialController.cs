/*
 * Runs the dialogs of a tutorial phase in the order of their list. Initialize turns game events
 * into queries, with which Hide tests the current dialog and Show the next one. A dialog first
 * waits in _appearing, with its restrictions already on, and then becomes _lastOpenedIndex while
 * it is open. Pass ends either stage: it lifts the restrictions and moves _nextOpenableIndex on,
 * so each dialog gets passed once. Dispose ends whatever is still running.
 */
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Meta.Features.Tutorial;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using Kesh.Simulation.Field;
using R3;
using HideType = Kesh.Content.Facts.BattleHideTriggerInfo.TriggerType;
using ShowType = Kesh.Content.Facts.BattleShowTriggerInfo.TriggerType;

namespace Kesh.Client.Battle.Tutorial;

/// <summary>
/// Shows the dialogs of a tutorial battle, one after the other. Each dialog names an event that opens it and one that
/// closes it. An open dialog also closes when the next one opens.
/// </summary>
public sealed class BattleTutorialController(
    BattleContext battleContext, PlayerManager player, BattleManager battle, Teams teams, Storage storage, UserInfo user,
    BattleMarks marks, FrameLoop loop) : IInitializable, IDisposable
{
    /// <summary>
    /// Time for which taps don't close a new dialog, in seconds, because the player can't have read it yet. Dialogs can
    /// switch this off.
    /// </summary>
    private const double MinTapDelay = 0.5;

    private readonly CompositeDisposable _subscriptions = [];
    /// <summary>
    /// Cancelled by Dispose, to end the waits for summons and for a dialog's delay.
    /// </summary>
    private readonly CancellationTokenSource _gone = new();
    private readonly TutorialPhaseConf _phase = battleContext.Phase!;
    /// <summary>
    /// Stays -1 until the battle starts; until then, changes of the summons aren't reported.
    /// </summary>
    private int _roundIndex = -1;
    /// <summary>
    /// Index of the dialog that is open now, or -1 if none is. Closing resets it.
    /// </summary>
    private int _lastOpenedIndex = -1;
    /// <summary>
    /// While a dialog is open or appearing, this is still that dialog's own index; only Pass
    /// increases it.
    /// </summary>
    private int _nextOpenableIndex;
    /// <summary>
    /// Number of the latest change, by which OnSummonsChanged notices that a newer one has come in.
    /// </summary>
    private int _summonsChanges;
    /// <summary>
    /// Index of the dialog whose restrictions apply but which isn't open yet; -1 if there is none.
    /// </summary>
    private int _appearing = -1;
    private double _startDialogTime;
    /// <summary>
    /// Stops the timer of a dialog that closes by itself, so that it can't close a later dialog.
    /// </summary>
    private CancellationTokenSource _dialogEnd = new();
    /// <summary>
    /// Keeps its value after closing, so check _lastOpenedIndex before relying on it.
    /// </summary>
    private BattleDialogInfo? _lastDialog;

    private List<BattleDialogInfo> Dialogs => _phase.Dialogs;

    public void Initialize()
    {
        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe<PlayerStartBattleData>(NetPlayerEvent.BattleStarted, _ => _roundIndex = 0),
            Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, data => _roundIndex = data.RoundIndex),
            Streams.Subscribe(UiEvent.TutorialRoundPreparationStarted, () =>
            {
                // The result that has closed belongs to the round before: when round 2 is being
                // prepared, the query names round 1. Hiding comes first, so that the next dialog
                // is free to open.
                Hide(HideType.EndRoundPopupClosed, new(Round: _roundIndex - 1));
                Show(ShowType.RoundPrepareBegin, Now());
            }),
            Streams.Subscribe(UiEvent.TutorialRoundFightStarted, () => Show(ShowType.RoundFightBegin, Now())),
            Streams.Subscribe(UiEvent.TutorialRoundFinishWindowOpened, () => Show(ShowType.EndRoundPopupOpened, Now())),
            Streams.Subscribe<PlayerEndRoundData>(NetPlayerEvent.RoundFinished, _ => Hide(HideType.RoundFightEnd, Now())),
            Streams.Subscribe<string>(
                UiEvent.TutorialUnitFirstAttack, code => Perform(HideType.UnitFirstAttack, ShowType.UnitFirstAttack, Now() with { UnitCode = code })),
            Streams.Subscribe(
                UiEvent.TutorialFightButtonPressed, () => Perform(HideType.FightButtonPressed, ShowType.FightButtonPressed, Now())),
            Streams.Subscribe<SquadUnit>(UiEvent.TutorialSquadUnitMoved, unit => Perform(
                HideType.UnitMovedToCoords, ShowType.UnitMovedToCoords,
                Now() with { CardId = unit.Card.Id, Coords = new Cell(unit.Coords.Col, unit.Coords.Row) })),
            Streams.Subscribe(UiEvent.BattleScreenTouch, OnTap),
            Streams.Subscribe(UiEvent.TutorialPingShown, () => Perform(HideType.PingShown, ShowType.PingShown, Now())),
            Streams.Subscribe<ScreenType>(UiEvent.ScreenClosed, OnScreenClosed),
            Streams.Subscribe<PlayerBattleFinishData>(
                NetPlayerEvent.BattleFinish, _ => MetricUtils.SendMetric($"{_phase.TechnicalName}_battleFinish")),
            Streams.Subscribe(UiEvent.TutorialTriggerTeammateBot, () => (teams.Teammate as Player)?.PerformBotLogic()),
            Streams.Subscribe(UiEvent.BattleEscape, SkipTutorial),
            Streams.Subscribe(UiEvent.AuthNetworkError, Dispose),
            Streams.Subscribe(DebugEvent.WinFight, Dispose),
            Streams.Subscribe(DebugEvent.LoseFight, Dispose));
        _subscriptions.Add(player.Summons.Subscribe(_ => OnSummonsChanged().Forget("#tutor# Counting summons")));
    }

    /// <summary>
    /// The subscriptions must go last: Pass can raise TutorialTriggerTeammateBot, which this class
    /// itself handles. A repeated call finds no dialog to end and does no harm.
    /// </summary>
    public void Dispose()
    {
        if (_appearing >= 0)
        {
            Pass();
        }

        CloseDialog();
        _gone.Cancel();
        _subscriptions.Dispose();
    }

    private BattleTriggerQuery Now() => new(Round: _roundIndex);

    /// <summary>Skips the compulsory part of the tutorial, because the player has left one of its battles.</summary>
    private void SkipTutorial()
    {
        var end = storage.BattlePassSettings.MinTutorialPhaseIndex;
        // The phase only ever moves forward here. A player who is already past the compulsory part
        // keeps their progress, and no command is sent.
        if (user.TutorialPhaseIndex.Value < end)
        {
            user.TutorialPhaseIndex.Value = end;
            new SetTutorialPhaseCommand(end).Send();
        }
    }

    /// <summary>
    /// Reports how many cards the player can still place. Several changes within two frames count as one.
    /// </summary>
    private async Task OnSummonsChanged()
    {
        // If three changes come in quickly, they get the numbers 1, 2 and 3. After the wait, the
        // first two see that the latest is 3 and stop, so only the third reports.
        var change = ++_summonsChanges;
        await Waits.WaitOneFrame(_gone.Token);
        await Waits.WaitForEndOfFrame(_gone.Token);
        if (change != _summonsChanges || _roundIndex < 0)
        {
            return;
        }

        // Read after the wait, so that this is the settled number. When it is 0, dialogs can react
        // to the count or to the separate event for the end of summons.
        var left = player.Summons.Value;
        Perform(HideType.SummonsCount, ShowType.SummonsCount, Now() with { SummonsCount = left });
        if (left == 0)
        {
            Perform(HideType.SummonEnds, ShowType.SummonEnds, Now());
        }
    }

    private void OnTap()
    {
        // A dialog that opened at 12.0 ignores a tap at 12.3 and accepts one at 12.5. The index is
        // tested first because _lastDialog is null until a dialog has opened.
        if (_lastOpenedIndex >= 0
            && (_lastDialog!.HideTrigger.DisableScreenTapMinDelay || loop.Clock.Time - _startDialogTime >= MinTapDelay))
        {
            Perform(HideType.ScreenTap, ShowType.DialogClosedByTap, Now() with { DialogName = _lastDialog.TechnicalName });
        }
    }

    private void OnScreenClosed(ScreenType screen)
    {
        // Closing a tutorial dialog is this class's own doing and must not count as an event that
        // drives the dialogs.
        if (screen != ScreenType.TutorialDialog)
        {
            Hide(HideType.ScreenClosed, new(ClosedScreen: $"{screen}"));
            Show(ShowType.ScreenClosed, Now() with { ClosedScreen = $"{screen}" });
        }
    }

    /// <summary>
    /// Hiding must come first. In the other order, Show could open a dialog and the same event
    /// would then be tested against that dialog's own hide trigger.
    /// </summary>
    private void Perform(HideType hide, ShowType show, BattleTriggerQuery query)
    {
        Hide(hide, query);
        Show(show, query);
    }

    private void Hide(HideType type, BattleTriggerQuery query)
    {
        // With no open dialog, the index is -1 and ElementAtOrDefault returns null, so the test
        // moves on to the appearing one.
        if (Dialogs.ElementAtOrDefault(_lastOpenedIndex)?.HideTrigger.Match(type, query) == true)
        {
            CloseDialog();
        }
        else if (_appearing >= 0 && Dialogs[_appearing].HideTrigger.Match(type, query))
        {
            // The dialog hasn't appeared yet, but the event that closes it has already happened.
            Pass();
        }
    }

    private void Show(ShowType type, BattleTriggerQuery query)
    {
        // Suppose dialog 2 is open, so _nextOpenableIndex is 2. An event for dialog 3 matches the
        // second branch, which ends dialog 2 and opens 3. Another event for dialog 2 reaches Open,
        // which ignores it.
        if (Matches(_nextOpenableIndex))
        {
            Open(_nextOpenableIndex).Forget("#tutor# Opening a dialog");
        }
        else if ((_lastOpenedIndex >= 0 || _appearing >= 0) && Matches(_nextOpenableIndex + 1))
        {
            // Both ways increase _nextOpenableIndex by one, because CloseDialog calls Pass itself.
            // The call of Open below relies on that.
            if (_lastOpenedIndex >= 0)
            {
                CloseDialog();
            }
            else
            {
                Pass();
            }

            Open(_nextOpenableIndex).Forget("#tutor# Opening a dialog");
        }

        bool Matches(int index) => Dialogs.ElementAtOrDefault(index)?.ShowTrigger.Match(type, query) == true;
    }

    private async Task Open(int index)
    {
        if (_lastOpenedIndex == index || _appearing == index)
        {
            return;
        }

        // Apply the dialog's restrictions before it appears. Otherwise, the player could quickly place cards that get
        // in the way of the next dialogs.
        var dialog = Dialogs[index];
        // Set before the wait, so that Hide and Show can already pass this dialog during its
        // delay.
        _appearing = index;
        Apply(dialog, isOn: true);
        if (dialog.Properties.AppearDelay > 0f)
        {
            await Waits.WaitSeconds(dialog.Properties.AppearDelay, _gone.Token);
        }

        // Passing a dialog doesn't cancel its delay. The wait runs out, and this check keeps the
        // dialog from opening after its turn.
        if (_appearing != index)
        {
            return;
        }

        _appearing = -1;
        // The dialog needs a summon to be left and the preparation to be still going on. Otherwise
        // its restrictions are lifted, but it isn't passed: _nextOpenableIndex stays, and a later
        // matching event can try again.
        if (dialog.ShowTrigger.CheckSummonsAvailability
            && (player.ReservedSummons <= 0 || battleContext.BattlePhase.Value != BattlePhase.RoundPreparation))
        {
            Apply(dialog, isOn: false);
            return;
        }

        (_lastDialog, _lastOpenedIndex, _startDialogTime) = (dialog, index, loop.Clock.Time);
        var step = $"{_phase.TechnicalName}_{dialog.TechnicalName}";
        Log.Info($"#tutor# dialog opened {step}");
        MetricUtils.SendMetric(step);
        ScreenType.TutorialDialog.Open(marks.Describe(dialog));
        if (dialog.HideTrigger.Type == HideType.TimeSinceDialogStart)
        {
            // A new source is needed each time, because closing a dialog leaves the old one
            // cancelled.
            _dialogEnd = new CancellationTokenSource();
            await Waits.WaitSeconds(dialog.HideTrigger.Timer, _dialogEnd.Token);
            Hide(HideType.TimeSinceDialogStart, default);
        }
    }

    private void CloseDialog()
    {
        if (_lastOpenedIndex < 0)
        {
            return;
        }

        var dialog = Dialogs[_lastOpenedIndex];
        Log.Info($"#tutor# dialog closed {_phase.TechnicalName}_{dialog.TechnicalName}");
        // Reset before the steps below, which can run other code: anything that calls back into
        // this class then finds no open dialog and can't close it twice.
        _lastOpenedIndex = -1;
        _dialogEnd.Cancel();
        Pass();
        ScreenType.TutorialDialog.Close();
        if (dialog == Dialogs[^1])
        {
            Streams.Raise(UiEvent.TutorialNextPhase, FinishCondition.DialogsComplete);
        }
    }

    /// <summary>
    /// Lifts the restrictions of the current dialog, even if it hasn't appeared yet, and lets the next dialog open.
    /// </summary>
    private void Pass()
    {
        // Call this only while a dialog is open or appearing. Otherwise the index would skip a
        // dialog that was never shown.
        var dialog = Dialogs[_nextOpenableIndex++];
        _appearing = -1;
        Apply(dialog, isOn: false);
        if (dialog.Properties.TriggerTeammateBotLogicOnHide)
        {
            Streams.Raise(UiEvent.TutorialTriggerTeammateBot);
        }
    }

    /// <summary>Applies or lifts the dialog's restrictions, including where units must be placed.</summary>
    private void Apply(BattleDialogInfo dialog, bool isOn)
    {
        var switches = dialog.Properties;
        // Applying and lifting touch only what this dialog disables, so other switches keep their
        // state.
        if (switches.DisableFightButton)
        {
            Streams.Raise(isOn ? UiEvent.DisableFightButton : UiEvent.EnableFightButton);
        }

        if (switches.DisableUnitInfo)
        {
            battle.IsBattleUnitInfoDisabled.Value = isOn;
        }

        Switch(switches.DisableSummonClick, UiEvent.SetSummonClicksDisabled, isOn);
        Switch(switches.DisableSummonDrag, UiEvent.SetSummonDragDisabled, isOn);
        Switch(switches.DisablePings, UiEvent.SetPingsDisabled, isOn);
        Switch(switches.DisableUnitSelling, UiEvent.SetBattleUnitSellingDisabled, isOn);
        // This event carries whether moving is allowed, hence the reversed value: applying the
        // restriction sends false.
        Switch(switches.DisableUnitMoving, UiEvent.SetUnitMovingState, !isOn);
        // Lifting removes the placement constraint whether or not this dialog had set one. When
        // applying, a hide trigger that waits for a unit at certain coordinates takes precedence
        // over the hand, and it alone also names the card.
        if (!isOn)
        {
            Streams.Raise(UiEvent.DisableMovingConstraints);
        }
        else if (dialog.HideTrigger is { Type: HideType.UnitMovedToCoords } moved)
        {
            Constrain(moved.Coords, storage.Cards[moved.CardId]);
        }
        else if (switches.HandType == HandType.Cell)
        {
            Constrain(switches.CellCoords, null);
        }
        else if (switches.HandType == HandType.AnimateFromDeckToCell)
        {
            Constrain(switches.AnimateFromDeckToCellCoords, null);
        }
    }

    private static void Switch(bool isUsed, UiEvent what, bool value)
    {
        if (isUsed)
        {
            Streams.Raise(what, value);
        }
    }

    /// <summary>
    /// Coords takes the row first, whereas Initialize creates a Cell with the column first. Mixing
    /// them up would swap the two axes.
    /// </summary>
    private static void Constrain(Cell cell, Content.Battle.Cards? card) =>
        Streams.Raise(UiEvent.EnableMovingConstraints, new PlacementConstraints(new Coords(cell.Row, cell.Col), card));
}
