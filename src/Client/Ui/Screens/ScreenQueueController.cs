using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Ui.Screens;

/// <summary>
/// Shows popups one after the other, but only above the home screen. The first one waits until the player can see home
/// and the rewards of their battle have landed. A click or key ends this wait.
/// </summary>
public sealed class ScreenQueueController(AppContext appContext, Stage stage) : IInitializable, IDisposable
{
    /// <summary>
    /// Time for which a new popup ignores touches, in seconds. Otherwise, a player who was about to tap on something
    /// else could close it by accident.
    /// </summary>
    private const float SecondsUntouchable = 0.4f;

    /// <summary>
    /// Time between the end of a loading screen and the first popup, in seconds. Otherwise, the popup would open while
    /// the player can't see home yet.
    /// </summary>
    private const float SecondsAfterLoading = 0.25f;

    /// <summary>
    /// Maximum time that counts for one frame, in seconds. Home's first frame often takes longer than the whole wait,
    /// and players see it only afterwards.
    /// </summary>
    private const float LongestStep = 1f / 30f;

    /// <summary>Keys that end the wait for the first popup, like a click.</summary>
    private static readonly Key[] KeysToContinue = [Key.Enter, Key.Space, Key.Escape];

    private readonly Queue<QueueItem> _queue = [];
    private readonly CompositeDisposable _subscriptions = [];
    private ScreenType _topScreen;

    /// <summary>
    /// Time until the popup after a closed screen opens, in seconds; null if no screen has closed.
    /// </summary>
    private float? _wait;

    /// <summary>Whether rewards still fly above home; null if the next popup doesn't wait for them.</summary>
    private Func<bool>? _areRewardsFlying;
    private TaskCompletionSource? _landing;

    /// <summary>Whether a popup from the queue is open or waits to be shown.</summary>
    public bool IsActive { get; private set; }

    /// <summary>
    /// Ends when the rewards have landed for which the first popup waits, or when the player ends this wait. If the
    /// code that awaits this task locks the UI at once, the player's click does nothing else.
    /// </summary>
    public Task Landing => _landing?.Task ?? Task.CompletedTask;

    private bool IsWaiting => _wait > 0f || _areRewardsFlying != null;

    public void Initialize()
    {
        Streams.AddRange(
            _subscriptions,
            appContext.TopScreen.Subscribe(OnTopScreenChange),
            Streams.Subscribe<ScreenType>(UiEvent.ScreenClosed, OnScreenClosed),
            stage.Loop.Every(FramePhase.Routines, Step),
            Streams.Subscribe(DebugEvent.CloseAllPopups, _queue.Clear));
        stage.Pointers.Pressing += EndWait;
    }

    public void Dispose()
    {
        stage.Pointers.Pressing -= EndWait;
        _subscriptions.Dispose();
    }

    /// <param name="condition">Checked when it is the popup's turn. If it returns false, the popup is skipped.</param>
    public void Add(ScreenType screenType, object? context = null, Func<bool>? condition = null)
    {
        _queue.Enqueue(new QueueItem(screenType, context, condition));
        IsActive = true;
        TryShowScreenFromQueue();
    }

    public void Clear()
    {
        IsActive = false;
        _queue.Clear();
    }

    /// <summary>
    /// Lets the next popup wait until rewards have landed. Otherwise, they would fly across its text and buttons.
    /// </summary>
    /// <param name="areFlying">Called in each frame until it returns false.</param>
    public void WaitForRewards(Func<bool> areFlying)
    {
        _areRewardsFlying = areFlying;
        _landing ??= new TaskCompletionSource();
    }

    private void OnTopScreenChange(ScreenType top)
    {
        _topScreen = top;
        TryShowScreenFromQueue();
    }

    private void OnScreenClosed(ScreenType closed)
    {
        var pause = closed is ScreenType.MainLoadingSplashScreen or ScreenType.LoadingSplashScreen ? SecondsAfterLoading : 0f;
        _wait = Math.Max(_wait ?? 0f, pause);
        TryShowScreenFromQueue();
    }

    private void Step()
    {
        if (_wait > 0f)
        {
            _wait -= Math.Min(stage.Loop.Clock.RealDelta, LongestStep);
        }

        if (IsWaiting && Array.Exists(KeysToContinue, stage.Keyboard.WasPressed))
        {
            EndWait();
        }
        else if ((_wait != null || _areRewardsFlying != null) && !(_wait > 0f) && _areRewardsFlying?.Invoke() != true)
        {
            Continue();
        }
    }

    /// <summary>
    /// Opens the next popup early if the player clicks or presses a key. Otherwise, the click could lead them away from
    /// home, and they would miss the popup. A popup that opens locks the UI, so that the click does nothing else. If no
    /// popup opens, the click counts.
    /// </summary>
    private void EndWait()
    {
        if (IsWaiting && IsHomeUncovered())
        {
            Continue();
        }
    }

    /// <summary>
    /// Opens the next popup. If a screen has closed, this happens in the same frame, but after the code that closed it,
    /// which may open a screen of its own. If the queue waited for the top screen, the bare home screen would flash
    /// between the popups.
    /// </summary>
    private void Continue()
    {
        var landing = _landing;
        (_wait, _areRewardsFlying, _landing) = (null, null, null);
        if (!TryOpenNext())
        {
            TryShowScreenFromQueue();
        }

        landing?.TrySetResult();
    }

    private void TryShowScreenFromQueue()
    {
        if (!IsWaiting && _topScreen == ScreenType.Home && IsHomeUncovered() && !TryOpenNext() && IsActive)
        {
            IsActive = false;
            Streams.Raise(UiEvent.ScreenQueueFinished);
        }
    }

    /// <summary>Whether home is the last open screen. The top screen is updated one frame late.</summary>
    private static bool IsHomeUncovered() => UIController.GetOpenedScreens()?.LastOrDefault() == ScreenType.Home;

    private bool TryOpenNext()
    {
        while (_queue.Count > 0 && IsHomeUncovered())
        {
            if (_queue.Dequeue().TryOpen())
            {
                KeepUntouched().Forget("#ui# A popup that came by itself");
                return true;
            }
        }

        return false;
    }

    private async Task KeepUntouched()
    {
        using (stage.Pointers.Lock())
        {
            await Waits.WaitSecondsRealtime(SecondsUntouchable);
        }
    }

    private readonly record struct QueueItem(ScreenType ScreenType, object? Context, Func<bool>? Condition)
    {
        public bool TryOpen()
        {
            if (!ScreenType.Exists())
            {
                Log.Warning($"#app# There is no {ScreenType} to show");
                return false;
            }

            // Check the condition last. Some conditions have side effects that are wrong if the popup doesn't open
            // after all.
            if (Condition?.Invoke() == false)
            {
                return false;
            }

            ScreenType.Open(Context);
            return true;
        }
    }
}
