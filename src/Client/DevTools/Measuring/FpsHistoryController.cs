/*
 * Collects one FpsPhaseInfo per phase of the game and feeds it from Tick with the current average
 * frame rate. Events only note which windows were requested; the next Tick moves them to the
 * current record before it applies the frame rate. A change of phase stores that record in the
 * buffer and starts another, and a report combines both. While the counter is shown, it displays
 * the current record.
 */
using Kesh.Client.Foundation;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Scenes;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.DevTools.Measuring;

/// <summary>
/// Records the frame rates since the start, for each phase of the game and the windows that were opened in it. Only
/// windows that were opened with the event <c>OpenScreen</c> are included.
/// </summary>
public sealed class FpsHistoryController(AppContext appContext, SceneManager scenes, FrameClock clock) : IInitializable, ITickable, IDisposable
{
    /// <summary>
    /// Holds finished phases only. The running one stays in _info, and a report appends it to a
    /// copy of this list.
    /// </summary>
    private readonly List<FpsPhaseInfo> _buffer = [];
    private readonly List<ScreenType> _newScreens = [];
    private readonly CompositeDisposable _disposable = [];
    private FpsPhaseInfo? _info;
    private FpsCounterView? _view;

    public void Initialize() => Streams.AddRange(
        _disposable,
        appContext.AppPhase.Subscribe(OnAppPhaseChanged),
        Streams.Subscribe<FightMode>(SyncEvent.BattleStartedWithMode, mode => _info?.Tag = $"{mode}"),
        Streams.Subscribe<ScreenQuery>(UiEvent.OpenScreen, query => _newScreens.Add(query.ScreenType)),
        Streams.Subscribe<ScreenType>(UiEvent.ScreenClosed, OnScreenClosed),
        Streams.Subscribe<Action<List<FpsPhaseInfo>>>(DebugEvent.GetFpsReport, tell => tell?.Invoke(_info == null ? [.. _buffer] : [.. _buffer, _info])),
        Streams.Subscribe<bool>(DebugEvent.ShowFps, OnShowFps));

    public void Tick()
    {
        if (_info == null)
        {
            return;
        }

        // Windows are opened before the frame rate is applied, so that this frame already counts
        // for them.
        foreach (var screen in _newScreens)
        {
            _info.OpenScreen(screen);
        }

        _newScreens.Clear();
        if (appContext.Fps.Queue.Count > 0)
        {
            _info.ApplyFps(appContext.AverageFps, clock.FrameCount);
            _view?.SetFps(_info);
        }
    }

    public void Dispose()
    {
        OnShowFps(false);
        _disposable.Dispose();
    }

    private void OnAppPhaseChanged(AppPhase phase)
    {
        // A repeated event for the same phase must not split its record in two.
        if (_info?.AppPhase == phase)
        {
            return;
        }

        if (_info != null)
        {
            _buffer.Add(_info);
        }

        _info = new FpsPhaseInfo(phase);
    }

    private void OnScreenClosed(ScreenType screen)
    {
        if (_info != null)
        {
            // A window can be closed before Tick has handled its opening. If its entry stayed
            // queued, Tick would mark the closed window as active and go on measuring it.
            _newScreens.RemoveAll(opened => opened == screen);
            _info.CloseScreen(screen);
        }
    }

    private void OnShowFps(bool isShown)
    {
        if (isShown)
        {
            // Showing the counter twice keeps the existing view instead of stacking a second one.
            _view ??= FpsCounterView.Create(scenes.Lasting);
        }
        else
        {
            _view?.Node.Destroy();
            _view = null;
        }
    }
}
