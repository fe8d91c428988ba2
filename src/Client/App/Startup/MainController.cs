using Kesh.Client.App.StartPopups;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.App.Startup;

/// <summary>
/// Follows the player between home and battles, opens the home screen, and checks the connection when the player
/// returns.
/// </summary>
public sealed class MainController(
    UserInfo userInfo,
    AppContext appContext,
    SessionManager sessionManager,
    TutorialManager tutorialManager,
    StartScreensController startScreensController,
    OffersQueueAdder offersQueueAdder,
    ServerTime serverTime,
    Tweaks tweaks,
    FrameLoop loop) : IInitializable, ILateTickable, IDisposable
{
    /// <summary>
    /// If the game's window was minimized during a battle for at least this time, in seconds, the connection is checked
    /// when the player returns.
    /// </summary>
    private const double MaxPhotonBackgroundTime = 10.0;

    private readonly CompositeDisposable _disposable = [];

    /// <summary>Whether the game reloads as soon as no battle is running or being loaded.</summary>
    private bool _reloadOnBattleFinish;
    private bool _techWorksShown;
    private double _lastUnfocusTime;
    private bool _isHomeNext;

    /// <summary>
    /// Whether a battle is running or may be loading behind the splash screen. A reload would cancel that battle.
    /// </summary>
    private bool IsInBattle =>
        appContext.AppPhase.Value == AppPhase.Battle || (ScreenType.LoadingSplashScreen.IsOpened() && !_isHomeNext);

    public void Initialize()
    {
        Streams.AddRange(
            _disposable,
            Streams.Subscribe<Core.Amf3.Amf>(SyncEvent.AppReset, _ => OnAppReset()),
            Streams.Subscribe(SceneEvent.BattleLoaded, OnBattleLoaded),
            Streams.Subscribe(SceneEvent.BaseLoaded, OnBaseLoaded),
            Streams.Subscribe<ScreenType>(UiEvent.ScreenActivated, OnScreenActivated),
            Streams.Subscribe<MainMenuTabs>(UiEvent.TabClicked, OnTabClicked),
            Streams.Subscribe<bool>(UiEvent.AppFocusChanged, OnApplicationFocus),
            Streams.Subscribe<bool>(UiEvent.AppPausedChanged, static paused => Log.Info($"OnApplicationPaused: {paused}")),
            appContext.TopScreen.Subscribe(static screen => Log.Watch("TopScreen", screen)));
        Log.Watch("Esrv", sessionManager.Session?.Esrv?.Host);
    }

    /// <summary>
    /// Reloads the game if that had to wait for a battle. Otherwise, opens the home screen in the same frame in which
    /// the splash screen has closed, because that frame would be empty.
    /// </summary>
    public void LateTick()
    {
        if (_reloadOnBattleFinish && !IsInBattle)
        {
            _reloadOnBattleFinish = false;
            Streams.Raise(SyncEvent.ReloadApp);
        }
        else if (_isHomeNext && !ScreenType.LoadingSplashScreen.IsOpened())
        {
            _isHomeNext = false;
            ShowHome();
            ScreenType.MainLoadingSplashScreen.Close();
        }
    }

    public void Dispose() => _disposable.Dispose();

    private static void Finish(Process process) => Streams.Raise(ProfilerEvent.ProcessFinished, process);

    /// <summary>
    /// Checks the connection. Without this, the player would notice a lost connection only at their next action.
    /// </summary>
    private static void SendFastPing() => new FastPingCommand
    {
        OnTransportError = static _ => Streams.Raise(UiEvent.NetworkError),
    }.Send();

    /// <summary>
    /// Called when the game has to reload, for example because the server asks for it. A running battle is finished
    /// first.
    /// </summary>
    private void OnAppReset()
    {
        if (IsInBattle)
        {
            _reloadOnBattleFinish = true;
        }
        else
        {
            Streams.Raise(SyncEvent.ReloadApp);
        }
    }

    private void OnBattleLoaded()
    {
        appContext.AppPhase.Value = AppPhase.Battle;
        Finish(Process.Launching);
    }

    private void OnBaseLoaded()
    {
        Finish(Process.BaseSceneLoading);
        Finish(Process.AppReloading);
        Finish(Process.LanguageChanging);
        if (appContext.AppPhase.Value == AppPhase.Battle)
        {
            ScreenType.LoadingSplashScreen.Open();
        }

        appContext.AppPhase.Value = AppPhase.Base;
        Finish(Process.Launching);
        if (_reloadOnBattleFinish)
        {
            _reloadOnBattleFinish = false;
            Streams.Raise(SyncEvent.ReloadApp);
            return;
        }

        SendFastPing();
        _isHomeNext = true;
    }

    private void ShowHome()
    {
        appContext.IsFirstLoading.Value = false;
        if (!startScreensController.TryToEnqueueScreens())
        {
            TryActivateBaseTutorial();
        }

        MainMenuTabs.Home.Activate();
        if (!_techWorksShown && userInfo.IsHardTutorialComplete && !tweaks.SkipPopupsOnStart &&
            sessionManager.Session?.TechWorksFinished(serverTime.UtcNow) == false)
        {
            _techWorksShown = true;
            ScreenType.TechWorks.Open();
        }
    }

    private void TryActivateBaseTutorial()
    {
        if (tutorialManager.TryGetTutorialPhase(out var phase) && phase.PhaseType == PhaseType.Base)
        {
            Streams.Raise(UiEvent.ActivateBaseTutorial, phase);
        }
    }

    private void OnScreenActivated(ScreenType screen)
    {
        if (screen == ScreenType.Home)
        {
            TryActivateBaseTutorial();
        }
    }

    private void OnTabClicked(MainMenuTabs tab)
    {
        if (tab == MainMenuTabs.Home)
        {
            offersQueueAdder.TryEnqueue();
        }
    }

    private void OnApplicationFocus(bool hasFocus)
    {
        Log.Info($"OnApplicationFocus: {hasFocus}");
        if (!hasFocus)
        {
            _lastUnfocusTime = loop.Clock.RealTime;
        }
        else if (appContext.AppPhase.Value != AppPhase.Battle || loop.Clock.RealTime - _lastUnfocusTime >= MaxPhotonBackgroundTime)
        {
            SendFastPing();
        }
    }
}
