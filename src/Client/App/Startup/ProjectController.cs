using Kesh.Client.App.Scenes;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Platform.Facebook;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Engine.Scenes;
using Kesh.Net.Rooms;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.App.Startup;

/// <summary>
/// Changes scenes and reloads the game when events ask for it, and tells the player about a lost connection.
/// </summary>
public sealed class ProjectController : ITickable, IDisposable
{
    private const float FpsSmoothing = 0.1f;

    /// <summary>
    /// Time after which a new scene is complete and nothing of the previous one is shown any more, in seconds.
    /// </summary>
    private const float SettlingTime = 2f;

    private readonly CompositeDisposable _disposable = [];
    private readonly AppContext _appContext;
    private readonly ProjectInstaller _projectInstaller;
    private readonly SceneManager _scenes;
    private readonly SceneChanges _changes;
    private readonly UserInfo _userInfo;
    private readonly NetworkRoomClient _rooms;
    private readonly FrameLoop _loop;
    private float _deltaTime;
    private bool _isReloading;

    /// <summary>Action for when the player closes the message about a lost connection.</summary>
    private Action? _retry;

    private bool _isAway;

    public ProjectController(
        SceneManager scenes, SceneChanges changes, AppContext appContext, ProjectInstaller projectInstaller, UserInfo userInfo,
        NetworkRoomClient rooms, IRoomClient client, FrameLoop loop)
    {
        (_scenes, _changes, _appContext, _projectInstaller, _userInfo, _rooms, _loop) =
            (scenes, changes, appContext, projectInstaller, userInfo, rooms, loop);
        appContext.AppPhase.Value = AppPhase.Loading;
        NetworkUtils.Client = client;
        CustomPhotonTypesProvider.Register(NetworkUtils.Client);
        NetworkUtils.Client.SceneLoader = scene => LoadScene(scene, Process.CoreGameplayLoading);
        _disposable.Add(appContext.AppPhase.Subscribe(static phase => Log.Watch("AppPhase", phase)));
        scenes.Loaded += OnSceneLoaded;
        scenes.Unloaded += OnSceneUnloaded;
        Streams.AddRange(
            _disposable,
            Streams.Subscribe<Task>(UiEvent.DelaySceneChanging, changes.Delay),
            Streams.Subscribe(UiEvent.LoadBase, () => LoadScene(SceneNames.Base, Process.BaseSceneLoading)),
            Streams.Subscribe(UiEvent.LoadCoreGameplay, () => NetworkUtils.Client.LoadSceneForAll(SceneNames.CoreGameplay)),
            Streams.Subscribe(UiEvent.NetworkError, () => TellNetworkError(static () => Streams.Raise(SyncEvent.Reconnect))),
            Streams.Subscribe(UiEvent.AuthNetworkError, () => TellNetworkError(Reload)),
            Streams.Subscribe(SyncEvent.ReloadApp, Reload));
    }

    public void Tick()
    {
        if (!_scenes.Stage.IsMinimized)
        {
            MeasureFps();
        }

        // Scenes should load as fast as ever while the player is away. Opponents may wait for this one.
        _loop.IsBusy |= ScreenType.MainLoadingSplashScreen.IsTop() || ScreenType.LoadingSplashScreen.IsTop()
            || (_appContext.AppPhase.Value == AppPhase.Base && _rooms.IsConnected);
        if (_scenes.Stage.IsMinimized != _isAway)
        {
            _isAway = !_isAway;
            TellFocus(!_isAway);
        }
    }

    public void Dispose()
    {
        _disposable.Dispose();
        NetworkUtils.Client.SceneLoader = null;
        _scenes.Loaded -= OnSceneLoaded;
        _scenes.Unloaded -= OnSceneUnloaded;
    }

    private void MeasureFps()
    {
        _deltaTime += (_loop.Clock.RealDelta - _deltaTime) * FpsSmoothing;
        if (_deltaTime > 0f)
        {
            _appContext.Fps.Enqueue(1f / _deltaTime);
        }
    }

    private void TellFocus(bool hasFocus)
    {
        Streams.Raise(UiEvent.AppFocusChanged, hasFocus);
        if (_appContext.AppPhase.Value == AppPhase.Battle)
        {
            Streams.Raise(UiEvent.BattleFocusChanged, hasFocus);
        }

        Streams.Raise(UiEvent.AppPausedChanged, !hasFocus);
        FacebookUtils.OnApplicationPause(!hasFocus);
    }

    private Task LoadScene(string scene, Process process) => _changes.Load(scene, () =>
    {
        Streams.Raise(ProfilerEvent.ProcessStarted, process);
        return scene == SceneNames.CoreGameplay
            ? ScenePictures.LoadBattle(_scenes.Stage, _projectInstaller.Level.Get<BattleContext>())
            : ScenePictures.Load(_scenes.Stage, scene);
    });

    private void Reload()
    {
        if (_isReloading)
        {
            return;
        }

        _isReloading = true;
        Streams.Raise(ProfilerEvent.ProcessStarted, Process.AppReloading);
        _changes.Restart(SceneNames.Loader, () =>
        {
            _userInfo.Clear();
            _projectInstaller.UnbindMainInstaller();
        });
    }

    private void TellNetworkError(Action retry)
    {
        if (!ScreenType.PopupNetworkError.IsOpened())
        {
            _retry = retry;
            ScreenType.PopupNetworkError.OpenWithOnCloseCallback<PopupNetworkErrorView>(_ => Retry());
        }
    }

    private void Retry()
    {
        var retry = _retry;
        _retry = null;
        if (!_isReloading)
        {
            retry?.Invoke();
        }
    }

    private void OnSceneLoaded(string scene)
    {
        _isReloading = false;
        Log.Info($"#app# OnSceneLoaded {scene}, LoadSceneMode Single");
        if (scene != SceneNames.Loader)
        {
            PrepareRest(scene).Forget("#art# Drawing pictures for later");
        }
    }

    /// <summary>
    /// Draws the other pictures and prepares the messages of battles, because the player has something to look at now.
    /// Then frees what loading and the previous scene have left in memory. In a battle, freeing all of it would
    /// interrupt the fight, so there only textures are freed, and the garbage of loading is collected while the
    /// opponents are introduced.
    /// </summary>
    private async Task PrepareRest(string scene)
    {
        var preparing = _scenes.Stage.Art.PrepareRest();
        await _loop.Waits.RealSeconds(SettlingTime);
        Task.Run(CustomPhotonTypesProvider.WarmUp).Forget("#photon# Warming up");
        _scenes.Stage.Art.ReleaseHidden(_scenes.Stage.DrawList);
        if (scene == SceneNames.CoreGameplay)
        {
            SceneManager.Settle();
        }

        await preparing;
        if (scene == SceneNames.Base && _scenes.Active == scene)
        {
            SceneManager.Release();
        }
    }

    private void OnSceneUnloaded(string scene)
    {
        _rooms.OnSceneUnloaded();

        // An open popup about a lost connection is gone with the scene, so continue as if the player had closed it.
        Retry();
        Log.Info($"#app# OnSceneUnloaded {scene}");
        Streams.Raise(SyncEvent.SceneUnloaded);
        Streams.ForgetPayloads();

        // At the start, players wait for home. What the loader leaves is freed when home is shown.
        if (scene != SceneNames.Loader)
        {
            SceneManager.Release();
        }
    }
}
