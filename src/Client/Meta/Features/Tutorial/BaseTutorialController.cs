using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;
using R3;
using HideType = Kesh.Content.Facts.BaseHideTriggerInfo.TriggerType;
using ShowType = Kesh.Content.Facts.BaseShowTriggerInfo.TriggerType;

namespace Kesh.Client.Meta.Features.Tutorial;

/// <summary>
/// Shows the dialogs of the tutorial outside battles, one after the other. Each dialog names an event that opens it and
/// one that closes it.
/// </summary>
public sealed class BaseTutorialController(UserInfo userInfo, ScreenQueueController screenQueueController, Stage stage)
    : IInitializable, IDisposable
{
    /// <summary>Time after the opening of a dialog before a tap anywhere can close it, in seconds.</summary>
    private const double MinTapDelay = 0.5;

    /// <summary>Maximum time for which input is blocked before the next dialog opens, in seconds.</summary>
    private const double MaxLockSeconds = 3;

    private readonly CompositeDisposable _disposable = [];
    private readonly CancellationTokenSource _gone = new();

    /// <summary>Indexes of the dialogs that have been shown.</summary>
    private readonly HashSet<int> _shown = [];

    /// <summary>
    /// Indexes of the dialogs from which the tutorial has returned to an earlier one, because their button was missing.
    /// This happens only once for each dialog.
    /// </summary>
    private readonly HashSet<int> _ledBack = [];

    /// <summary>Index of the dialog from which the tutorial has last returned to an earlier one; otherwise 0.</summary>
    private int _ledBackFrom;
    private TutorialPhaseConf? _phase;
    private int _seqIndex;

    /// <summary>Index of the dialog that is open or about to open; -1 if there is none.</summary>
    private int _opened = -1;
    private UiRect? _target;
    private bool _needsTarget;
    private double _shownAt = double.MaxValue;

    /// <summary>Set this to false while the UI elements that the next dialog marks are still moving.</summary>
    public bool CanShowDialog { get; set; } = true;

    private BaseDialogInfo? Current => _phase?.DialogSequence.ElementAtOrDefault(_seqIndex);

    private bool IsTargetGone => _needsTarget && _target is not { IsDestroyed: false, Node.IsActive: true };

    public void Initialize() =>
        _disposable.Add(Streams.Subscribe<TutorialPhaseConf>(UiEvent.ActivateBaseTutorial, OnActivateBaseTutorial));

    public void Dispose()
    {
        _gone.Cancel();
        _disposable.Dispose();
    }

    private void OnActivateBaseTutorial(TutorialPhaseConf phase)
    {
        if (_phase != null)
        {
            return;
        }

        if (phase.SkipAfterUpgrade && userInfo.AvailCards.Any(static card => card.LevelIndex > 0))
        {
            // This phase teaches how to upgrade cards. The player has already upgraded one, so skip the phase.
            Streams.Raise(UiEvent.TutorialNextPhase, FinishCondition.DialogsComplete);
            return;
        }

        if (!CanActivate(phase))
        {
            return;
        }

        _phase = phase;
        Streams.AddRange(
            _disposable,
            Streams.Subscribe<ScreenOpeningInfo>(UiEvent.ScreenOpened, info => OnScreenOpened(info.Screen)),
            Streams.Subscribe<ScreenType>(UiEvent.ScreenClosed, OnScreenClosed),
            Streams.Subscribe<ClickInfo>(UiEvent.ScreenButtonClick, OnScreenButtonClick),
            Streams.Subscribe(UiEvent.BaseScreenTouch, OnBaseScreenTouch),
            Streams.Subscribe(UiEvent.ScreenQueueFinished, () => OnScreenOpened(ScreenType.Home)));
        if (phase.ActivateImmediately && UIController.LastActivatedScreen is { } last)
        {
            OnScreenOpened(last.Screen);
        }
    }

    private bool CanActivate(TutorialPhaseConf phase) => phase.ActivationCondition switch
    {
        ActivationCondition.CanUpgradeAnyCard => userInfo.AvailCards.Any(userInfo.CanUpgrade),
        ActivationCondition.ReceivedCard => userInfo.FindCard(phase.ActivationConditionReceivedCardId) != null,
        _ => true,
    };

    private void OnScreenOpened(ScreenType screen)
    {
        Log.Info($"#tutor# OnScreenOpened {screen}");
        if (screen != ScreenType.TutorialDialog && !screenQueueController.IsActive)
        {
            Perform(HideType.ScreenOpened, ShowType.ScreenOpened, new(OpenedScreen: $"{screen}"));
        }
    }

    private void OnScreenClosed(ScreenType screen)
    {
        Log.Info($"#tutor# OnScreenClosed {screen}");
        if (screen != ScreenType.TutorialDialog)
        {
            Perform(HideType.ScreenClosed, ShowType.ScreenClosed, new(ClosedScreen: $"{screen}"));
        }
    }

    private void OnScreenButtonClick(ClickInfo click) =>
        Perform(HideType.ButtonClick, ShowType.ButtonClick, new(Click: name => name.ToSelector().Match(click)));

    private void OnBaseScreenTouch()
    {
        if (_opened < 0 || stage.Loop.Clock.RealTime - _shownAt < MinTapDelay || Current is not { } dialog)
        {
            return;
        }

        if (IsTargetGone)
        {
            GoOnWithoutTarget().Forget("#tutor# Going on without a button");
        }
        else if (dialog.HideTrigger.Type == HideType.ScreenTap)
        {
            CloseCurrentDialogAndGetNext();
            Show(ShowType.TutorialDialogClosedByScreenTap, new(DialogName: dialog.TechnicalName));
        }
    }

    private async Task GoOnWithoutTarget()
    {
        // Wait until the player has lifted their finger, because the dialog's button may be visible again after the
        // tap.
        var index = _opened;
        await Waits.WaitForCondition(() => stage.Pointers.TouchCount == 0 && CanShowDialog, _gone.Token);
        if (_opened == index && IsTargetGone && !TryGoBack())
        {
            CloseCurrentDialogAndGetNext();
            OpenNext();
        }
    }

    private void Perform(HideType hide, ShowType show, BaseTriggerQuery query)
    {
        // If the player has done what the current dialog asks for, close the dialog, or skip it if it hasn't opened
        // yet.
        if (Current?.HideTrigger.Is(hide, query) == true)
        {
            CloseCurrentDialogAndGetNext();
            if (TryLeadForward())
            {
                return;
            }
        }
        else if (Current != null && _phase!.DialogSequence.ElementAtOrDefault(_seqIndex + 1)?.ShowTrigger.Is(show, query) == true)
        {
            // The player has reached the next dialog without doing what the current one asks for.
            CloseCurrentDialogAndGetNext();
        }
        else if (_shown.Count > 0 && Current != null && _phase!.DialogSequence[^1].HideTrigger.Is(hide, query))
        {
            // The player has already done what the last dialog of the phase asks for, so skip the others. But don't
            // skip a phase of which they haven't seen any dialog yet.
            _seqIndex = _phase.DialogSequence.Count - 1;
            CloseCurrentDialogAndGetNext();
        }

        Show(show, query);
    }

    private void Show(ShowType type, BaseTriggerQuery query)
    {
        if (_opened != _seqIndex && Current is { } dialog && dialog.ShowTrigger.Is(type, query))
        {
            OpenDialog(dialog).Forget("#tutor# Opening a dialog");
        }
    }

    /// <summary>Opens the current dialog without waiting for its trigger, which may not occur any more.</summary>
    private void OpenNext()
    {
        if (Current is { } next)
        {
            OpenDialog(next).Forget("#tutor# Opening a dialog");
        }
    }

    private void CloseCurrentDialogAndGetNext()
    {
        _opened = -1;
        _shownAt = double.MaxValue;
        _seqIndex++;
        ScreenType.TutorialDialog.Close();
        if (Current == null)
        {
            Streams.Raise(UiEvent.TutorialNextPhase, FinishCondition.DialogsComplete);
        }
    }

    private async Task OpenDialog(BaseDialogInfo dialog)
    {
        var index = _opened = _seqIndex;
        var step = $"{_phase!.TechnicalName}_{dialog.TechnicalName}";
        if (!await WaitForRewards(index))
        {
            return;
        }

        // Block input before the dialog opens. Otherwise, a second click could close or change what the dialog points
        // at.
        using var input = stage.Pointers.Lock();

        // The marked elements may get their positions only when this frame is drawn.
        await Waits.WaitOneFrame(_gone.Token);
        var latest = stage.Loop.Clock.RealTime + MaxLockSeconds;
        await Waits.WaitForCondition(() => CanShowDialog || _opened != index || stage.Loop.Clock.RealTime >= latest, _gone.Token);
        if (!CanShowDialog && _opened == index)
        {
            Log.Warning($"#tutor# {step} has to wait for long: until then all can be touched");
            input.Dispose();
            await Waits.WaitForCondition(() => CanShowDialog || _opened != index, _gone.Token);
        }

        if (_opened != index)
        {
            return;
        }

        var context = Describe(dialog);
        if (context.IsTargetMissing)
        {
            if (TryGoBack())
            {
                return;
            }

            var isDone = IsDone(dialog);
            if (!isDone)
            {
                Log.Error($"#tutor# What {step} points at isn't there");
            }

            if (isDone || dialog.HideDialog)
            {
                CloseCurrentDialogAndGetNext();
                OpenNext();
                return;
            }
        }

        Log.Info($"#tutor# dialog {step} opened");
        if (_shown.Add(index))
        {
            MetricUtils.SendMetric(step);
        }

        _shownAt = stage.Loop.Clock.RealTime;
        ScreenType.TutorialDialog.Open(context);
    }

    /// <summary>
    /// Waits until the rewards of the player's battle have landed at home, or until the player clicks. Returns whether
    /// the dialog can open now.
    /// </summary>
    private async Task<bool> WaitForRewards(int index)
    {
        if (screenQueueController.Landing.IsCompleted)
        {
            return true;
        }

        await screenQueueController.Landing;
        if (_gone.IsCancellationRequested || _opened != index)
        {
            return false;
        }

        if (screenQueueController.IsActive)
        {
            // A popup has come in the meantime. The dialog opens when the queue of popups is empty.
            _opened = -1;
            return false;
        }

        return true;
    }

    /// <summary>
    /// Returns to the nearest earlier dialog whose step the player can do now. Used when the button of the current
    /// dialog is missing.
    /// </summary>
    /// <returns>
    /// False if there is no such dialog, if the tutorial has already returned from the current dialog once, or if the
    /// current dialog's task is already done.
    /// </returns>
    private bool TryGoBack()
    {
        var sequence = _phase!.DialogSequence;
        var earlier = _seqIndex - 1;
        while (earlier >= 0 && !CanBeDone(sequence[earlier]))
        {
            earlier--;
        }

        if (earlier < 0 || IsDone(sequence[_seqIndex]) || !_ledBack.Add(_seqIndex))
        {
            return false;
        }

        Log.Info($"#tutor# What {sequence[_seqIndex].TechnicalName} points at has gone: back to {sequence[earlier].TechnicalName}");
        ScreenType.TutorialDialog.Close();
        _ledBackFrom = _seqIndex;
        _seqIndex = earlier;
        OpenNext();
        return true;
    }

    /// <summary>
    /// Skips the dialogs whose tasks the player had already done when the tutorial returned to an earlier dialog. Those
    /// in the window that it left are shown again, because that window may look different now.
    /// </summary>
    /// <returns>Whether dialogs were skipped and the next one is opening.</returns>
    private bool TryLeadForward()
    {
        var (sequence, next) = (_phase!.DialogSequence, _ledBackFrom);
        while (next > _seqIndex && FindScreen(sequence[next - 1]) == FindScreen(sequence[next]))
        {
            next--;
        }

        if (next <= _seqIndex || !CanBeDone(sequence[next]))
        {
            return false;
        }

        _seqIndex = next;
        OpenNext();
        return true;
    }

    private static string? FindScreen(BaseDialogInfo dialog) => dialog.Properties.HandTypeScreenButtonSelector?.Screen;

    private static bool CanBeDone(BaseDialogInfo dialog) =>
        dialog.Properties.HandTypeScreenButtonSelector is { } button && !IsDone(dialog)
        && TutorialWindow.IsOnTop(button.ToSelector().Screen) && Find(button) != null;

    /// <summary>
    /// Whether the dialog's task is already done: the window to open is in front, or the window to close is closed.
    /// False if the dialog waits for something else.
    /// </summary>
    private static bool IsDone(BaseDialogInfo dialog) => dialog.HideTrigger switch
    {
        { Type: HideType.ScreenOpened, ScreenOpenedScreenType: var screen } => TutorialWindow.IsOnTop(Enum.Parse<ScreenType>(screen)),
        { Type: HideType.ScreenClosed, ScreenClosedScreenType: var screen } => !Enum.Parse<ScreenType>(screen).IsOpened(),
        _ => false,
    };

    private TutorialWindowContext Describe(BaseDialogInfo dialog)
    {
        var properties = dialog.Properties;
        var name = properties.HandTypeScreenButtonSelector;
        _needsTarget = name != null;
        _target = Find(name);
        var marked = properties.MaskType == MaskType.ScreenButton ? Find(properties.MaskScreenButtonSelector) : null;
        return new TutorialWindowContext(dialog, name?.ToSelector().Screen ?? ScreenType.Home)
        {
            HandPosition = _target, IsTargetMissing = _needsTarget && _target == null, IsNextDark = IsNextDark(dialog),
            FollowGraphic = marked == null ? null : () => marked.Node.IsActive ? marked.WorldBox : null,
            BlockUiAroundRect = properties.UiBlockerType == UiBlockerType.AroundScreenButton ? Find(properties.UiBlockerTypeButtonSelector) : null,
        };
    }

    /// <summary>
    /// Whether the dialog closes together with a window, and the next one then darkens what is below that window.
    /// </summary>
    private bool IsNextDark(BaseDialogInfo dialog)
    {
        var next = _phase!.DialogSequence.ElementAtOrDefault(_seqIndex + 1);
        return dialog.HideTrigger.Type == HideType.ScreenClosed && next?.ShowTrigger.Type == ShowType.ScreenClosed
            && next.ShowTrigger.ScreenClosedScreenType == dialog.HideTrigger.ScreenClosedScreenType
            && next.Properties.MaskType != MaskType.None;
    }

    /// <summary>Finds a button that is visible and stays so. Those of a tab that slides out don't count.</summary>
    private static UiRect? Find(ButtonName? button) =>
        button.Find()?.Ref.Button.Node is { IsActive: true } node && node.GetInParents<SwitchableWindow>() is not { IsLeaving: true }
            ? node.Rect
            : null;
}
