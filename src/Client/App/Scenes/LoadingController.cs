using Kesh.Client.App.Downloads;
using Kesh.Client.App.Login;
using Kesh.Client.App.Startup;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Platform;
using Kesh.Client.Platform.Social;
using Kesh.Client.Platform.Tolv;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Tree;
using Kesh.Net.Commands;
using Kesh.Net.Connection;
using Kesh.Net.Login;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.App.Scenes;

/// <summary>
/// Takes the game from its start, or from a reload, to the home screen or a tutorial battle: identifies the device,
/// logs in, loads the content and connects to the game server. If the login or a later step fails, the player sees a
/// message.
/// </summary>
public sealed class LoadingController(
    TolvManager tolvManager,
    SessionManager sessionManager,
    LoginRequest login,
    Auth auth,
    SocialController social,
    Slot<ClientIdentity> identity,
    ProjectInstaller projectInstaller,
    EsrvManager esrvManager,
    StorageDataManager storageDataManager,
    UserInfo userInfo,
    TutorialManager tutorialManager,
    CommandsCache commandsCache,
    GameOptions options,
    DB facts,
    ServerTime serverTime,
    Stage stage,
    IAppLinks links,
    BuildUpdates updates) : IInitializable, IDisposable, ITOLVGDPRDelegate
{
    /// <summary>Pause before the game repeats a failed login, content download or connection, in seconds.</summary>
    private const float PauseAfterFailure = 1f;

    private readonly CancellationTokenSource _gone = new();
    private readonly TaskCompletionSource _agreed = new();

    /// <summary>Reads the value for <see cref="ClientIdentity.Animations"/> on another thread, to save time.</summary>
    private readonly Task<string> _animations = Task.Run(static () => CurrentFightContent.ReadAnimationLengths().GetFingerprint());

    /// <summary>Task that loads pictures for the next scene.</summary>
    private Task _pictures = Task.CompletedTask;

    private string AppId => $"{Conf.TolvId}";

    private PlatformConf Conf => facts.GetFirst<BuildSettings>().Flavour!.PlatformConf;

    public void Initialize()
    {
        Log.Info("#loader# Initialized");
        Start(Process.Launching);
        Start(Process.AppLoading);
        Start(Process.Agreement);
        ScreenType.PopupNetworkError.Close();
        ScreenType.MainLoadingSplashScreen.Open();
        updates.CheckAtStart();
        TOLVGDPR.getInstance().Delegate = this;
        // Without stored content, the player is probably new and may start with a fight. Then load only the pictures
        // that home and battles share.
        _pictures = storageDataManager.HasContent
            ? ScenePictures.Load(stage, SceneNames.Base)
            : ScenePictures.LoadShared(stage);
        storageDataManager.Prepare(userInfo.PrefsData.Lang ?? "en");
        Run().Forget("#loader# Starting");
    }

    public void Dispose() => _gone.Cancel();

    public void userHasAcceptedGDPR(bool withAdvertising)
    {
        Log.Info($"#loader# onUserHasAcceptedGDPR(withAdvertising: {withAdvertising})");
        Finish(Process.Agreement);
        if (TOLVDevice.getInstance().shouldShowTrackingAuthorizationDialog())
        {
            TOLVDevice.getInstance().requestTrackingAuthorizationWithCompletionHandler(_ => _agreed.TrySetResult());
        }
        else
        {
            _agreed.TrySetResult();
        }
    }

    public void errorShowingAgreement()
    {
        Log.Info("#loader# onGDPRError");
        ScreenType.PopupAlert.Open(new AlertContext(
            BuiltinStorage.GetPhrase("GdprError_PopupTitle"), BuiltinStorage.GetPhrase("GdprError_PopupDescription"), ShowAgreement));
    }

    private static void Start(Process process) => Streams.Raise(ProfilerEvent.ProcessStarted, process);

    private static void Finish(Process process) => Streams.Raise(ProfilerEvent.ProcessFinished, process);

    private async Task Run()
    {
        if (!projectInstaller.HasStorageBinding)
        {
            AskForAgreement();
            await Here(_agreed.Task);
        }

        await InitTolv();
        try
        {
            if (await Enter())
            {
                await GoOn();
            }
        }
        catch (OutdatedGameException error) when (!_gone.IsCancellationRequested)
        {
            Log.Error($"#loader# {error.Message}");
            ScreenType.PopupAlert.Open(new AlertContext(
                BuiltinStorage.GetPhrase("OutdatedGame_Title"), BuiltinStorage.GetPhrase("OutdatedGame_Description"), stage.QuitApplication));
        }
        catch (Exception error) when (!_gone.IsCancellationRequested)
        {
            Log.Error($"#loader# The start failed: {error.Message}");
            Streams.Raise(UiEvent.AuthNetworkError);
        }
    }

    private void AskForAgreement()
    {
        var parameters = TOLVCOPPA.getInstance().Parameters;
        parameters.DisableAccessForUnderagedUsers = true;
        parameters.SetCustomEmailEnterFilePath("custom_coppa_email.html");
        TOLVGDPR.getInstance().enableAutomaticCOPPAFlow(AppId, Conf.TolvSecret);
        ShowAgreement();
    }

    private void ShowAgreement()
    {
        if (!_gone.IsCancellationRequested)
        {
            TOLVGDPR.getInstance().showDefaultAgreement(AppId);
        }
    }

    private async Task InitTolv()
    {
        Log.Info("#loader# InitTolv");
        Start(Process.TolvInit);
        var device = await Here(tolvManager.InitTolv(userInfo));
        (auth.OpenUdid, auth.Country) = (device.OpenUDID, device.Country);
        identity.Value = new ClientIdentity(device.OpenUDID, device.Country, options.Version, "android");
        Log.Info($"#loader# Auth.Country = {auth.Country}");

        // Show only the beginning of the id, because it gives access to the account and other people may read the log.
        Log.Watch("Auth.OpenUdid", $"{auth.OpenUdid.AsSpan(0, Math.Min(4, auth.OpenUdid.Length))}…");
        TOLVService.getInstance().checkIntegration();
        social.Init();
        Finish(Process.TolvInit);
    }

    /// <summary>
    /// Logs in, loads the content and connects. After most errors, it tries once more, because another game on this
    /// machine may have just closed the server that both used. Returns false if the server doesn't let the player in.
    /// </summary>
    private async Task<bool> Enter()
    {
        try
        {
            return await TryToEnter();
        }
        catch (Exception error) when (error is not OutdatedGameException && !_gone.IsCancellationRequested)
        {
            Log.Warning($"#loader# The game logs in again: {error.Message}");
        }

        await Here(Waits.WaitSeconds(PauseAfterFailure));
        return await TryToEnter();
    }

    private async Task<bool> TryToEnter()
    {
        var session = await LogIn();
        await LoadContent(session);
        if (IsStopped(session))
        {
            return false;
        }

        await Connect(session);
        return true;
    }

    private async Task<Session> LogIn()
    {
        esrvManager.Disconnect();
        Start(Process.PhpAuth);
        sessionManager.Parse(await Here(login.MakeRequest(LoginRequest.Login, userInfo.PrefsData.Lang ?? "en")));
        Log.Info("#loader# OnAuthSuccess");
        var session = sessionManager.Session!;
        userInfo.KeepNewsOf(session.Uid);
        Finish(Process.PhpAuth);
        return session;
    }

    private async Task LoadContent(Session session)
    {
        Start(Process.StorageLoading);
        var content = session.Content!;
        var storage = await Here(storageDataManager.Load(
            content.ContentUrl!.OriginalString + content.ConfigUrl, session.Lang ?? "en", unchecked((int)content.BuildTs)));
        try
        {
            projectInstaller.BindStorage(storage);
        }
        catch
        {
            // The stored content may be damaged. Drop its version, so that the next load compares it with the server's.
            storageDataManager.ResetBuildTimestamp();
            throw;
        }

        Finish(Process.StorageLoading);
    }

    /// <summary>
    /// Whether the player can't continue, because of maintenance or because their version is too old. Opens a window
    /// that says so.
    /// </summary>
    private bool IsStopped(Session session)
    {
        if (session.IsMaintenance && !session.TechWorksFinished(serverTime.UtcNow))
        {
            ScreenType.TechWorks.Open();
            return true;
        }

        if (session.Platform is { } platform && int.Parse(identity.Value!.Build, null) < platform.MinClientVersion)
        {
            ScreenType.NewVersion.OpenWithCallback<Window>(window => window!.GetButton(ButtonRole.Ok)?
                .Subscribe(() => links.OpenBrowser(platform.AppStoreUrl?.OriginalString ?? "")).AddTo(window.WhileOpened));
            return true;
        }

        return false;
    }

    private async Task Connect(Session session)
    {
        Start(Process.EsrvConnection);
        var connected = new TaskCompletionSource();
        esrvManager.Connect(session, () => connected.TrySetResult(), error => connected.TrySetException(error));
        await Here(connected.Task);
        Log.Info("#loader# OnEsrvConnectionSuccess");
        identity.Value = identity.Value! with { Animations = await Here(_animations) };
        var accepted = new TaskCompletionSource();
        esrvManager.SendCommand(new AuthCommand(session, identity.Value!, commandsCache.HasCachedCommand())
        {
            OnSuccess = _ => accepted.TrySetResult(),
            OnError = error => accepted.TrySetException(new InvalidOperationException(error)),
            OnTransportError = error => accepted.TrySetException(new IOException(error)),
        });
        await Here(accepted.Task);
        Log.Info("#loader# OnEsrvAuthSuccess");
        projectInstaller.BindUserInfoDependencies();
        Finish(Process.EsrvConnection);
    }

    private async Task GoOn()
    {
        if (commandsCache.HasCachedCommand())
        {
            await Here(commandsCache.SendCommands());
            commandsCache.Clear();
            Streams.Raise(SyncEvent.ReloadApp);
        }
        else if (tutorialManager.TryGetTutorialPhase(out var phase) && phase is { PhaseType: PhaseType.Fight, WaitFightClick: false })
        {
            Streams.Raise(UiEvent.StartTutorialFight, phase);
        }
        else
        {
            Finish(Process.AppLoading);
            _pictures = ScenePictures.Load(stage, SceneNames.Base);
            await Here(Waits.WaitSeconds(userInfo.Storage.LoaderPhrasesSettings.LoadingFinishDelay));
            await Here(_pictures);
            Streams.Raise(UiEvent.LoadBase);
        }
    }

    /// <summary>Waits for a step and throws if the scene has been unloaded in the meantime.</summary>
    private async Task Here(Task step)
    {
        await step;
        _gone.Token.ThrowIfCancellationRequested();
    }

    private async Task<T> Here<T>(Task<T> step)
    {
        var result = await step;
        _gone.Token.ThrowIfCancellationRequested();
        return result;
    }
}
