/*
 * Wires up the game and owns its lifetime, from the first container to the last saved setting. The
 * constructor builds the process container and hooks several static classes up to this game; Start
 * then loads the first scene. Loaded content comes in through BindStorage, which passes it to the
 * objects that hold it and fills the slots declared in BindGround. A login gets a container on top
 * of the process one through BindUserInfoDependencies, and a reload takes it away again while the
 * process container stays. Dispose takes everything down from the scene outwards and then resets
 * the static classes.
 */
using Kesh.Client.App.Downloads;
using Kesh.Client.App.Login;
using Kesh.Client.App.Scenes;
using Kesh.Client.Battle.Match.Launch;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Battle.View;
using Kesh.Client.DevTools;
using Kesh.Client.DevTools.Measuring;
using Kesh.Client.DevTools.Overlay;
using Kesh.Client.DevTools.Terminal;
using Kesh.Client.DevTools.UiTests;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Meta.Features.Adventure;
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Meta.Payments;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Platform;
using Kesh.Client.Platform.Notifications;
using Kesh.Client.Platform.Phone;
using Kesh.Client.Platform.Social;
using Kesh.Client.Platform.Support;
using Kesh.Client.Platform.Tolv;
using Kesh.Client.Ui.Gestures;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Snapshot;
using Kesh.Content;
using Kesh.Content.App;
using Kesh.Content.Battle;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Formulas;
using Kesh.Core.Rooms;
using Kesh.Core.Time;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Net.Commands;
using Kesh.Net.Connection;
using Kesh.Net.Http;
using Kesh.Net.Rooms;
using Kesh.Runtime;
using ClientIdentity = Kesh.Net.Login.ClientIdentity;

namespace Kesh.Client.App.Startup;

/// <summary>
/// The whole game, which is shown on a stage. Its objects are in three levels of containers: those of the process are
/// declared here, those of a login in <see cref="MainInstaller"/>, and those of a scene in the installers of
/// <see cref="GameScenes"/>.
/// </summary>
public sealed class ProjectInstaller : IDisposable
{
    private readonly Stage _stage;
    private readonly GameOptions _options;
    private readonly SceneManager _scenes;
    private readonly GameAssets _assets;
    private readonly Slot<Storage> _storage = new();
    private readonly Slot<Settings> _settings = new();
    /// <summary>
    /// The game's settings and the phone's, kept here because both files are flushed at the end of
    /// Dispose.
    /// </summary>
    private readonly PersistentSettings[] _kept;
    private readonly Slot<GameSettings> _gameSettings = new();
    private readonly Slot<CardUnitSettings> _cardUnitSettings = new();
    private readonly HttpClient _http = Request.CreateClient();
    private readonly Request _request;
    private readonly Level _process;
    /// <summary>
    /// Null while nobody is logged in. Lambdas and Level read this field at the time of the call,
    /// so they follow a change of login without being registered again.
    /// </summary>
    private Level? _main;
    /// <summary>
    /// The room client as the game sees it, kept so that WatchRooms runs only once for this game.
    /// </summary>
    private IRoomClient? _rooms;

    public ProjectInstaller(Stage stage, GameOptions options)
    {
        (_stage, _options) = (stage, options);
        _scenes = new SceneManager(stage);
        _assets = new GameAssets(stage, options.ContentFolder);
        // Finds nothing before the login, because the films belong to the login's container.
        _assets.Set(name => _main?.Get<FightFilms>().Find(name));
        ResourceManagerExt.Source = _assets;
        // Hands out this object before _process is set. The containers can be used only once the
        // constructor has got past the creation of the process level.
        GameScenes.Register(_scenes, this);
        _request = new Request(_http) { LeastPatience = options.LeastPatience };
        var (settings, phone) = (new PersistentSettings(options.SettingsFile), new PersistentSettings(options.PhoneFile));
        _kept = [settings, phone];
        // If loading was started earlier, this blocks until it is done and rethrows its exception.
        // Without such a task, the facts are loaded here, on the calling thread. A task passed in
        // is used as it is, so it must have included the developers' facts itself if IsDev is set.
        var facts = options.Facts?.GetAwaiter().GetResult() ?? LoadFacts(options.IsDev);
        var device = new InProcessPhone(
            phone, settings, options.Country, facts.GetFirst<PhoneShop>(), options.Clock, new PhoneNetwork(_request, options.FindAuthUrl));
        JavaBridge.Use(device, stage.Loop.Main);
        if (options.IsDev)
        {
            ConsoleCommands.Listen(stage.Loop.Main);
        }

        // InstallBindings reads the fields assigned above, such as _scenes, _assets and _request,
        // so they must be set before this point.
        _process = new Level(null, stage.Loop, bindings =>
        {
            bindings.Instance(device);
            InstallBindings(bindings, settings, facts);
        });
        var user = _process.Get<UserInfo>();
        // Evaluated on each call, so a language chosen later takes effect without another
        // assignment. As long as the player has none stored, the result is "en".
        BuiltinStorage.GetLanguageCode = () => user.PrefsData.Lang ?? "en";
        if (options.IsDev)
        {
            ConsoleCommands.Register(_process);
            new ContentCommand(_process.Get<StorageDataManager>()).Register();
        }
    }

    /// <summary>Loads the facts that the game uses. Can run on another thread.</summary>
    /// <param name="isDev">Whether to include the facts of the developers' tools.</param>
    public static DB LoadFacts(bool isDev) => DB.Load(
        DB.PackedFolder, isDev ? [typeof(RoomInfoConfig), typeof(Testify), typeof(UiToolsConfig), typeof(UiInspectionChecklist)] : [typeof(RoomInfoConfig)]);

    /// <summary>Whether the content has been loaded since the program started.</summary>
    public bool HasStorageBinding => _storage.Value != null;

    public AppContext AppContext => _process.Get<AppContext>();

    /// <summary>
    /// The container that provides the scenes with objects. It is the login's container, or that of the process if the
    /// player isn't logged in.
    /// </summary>
    public Level Level => _main ?? _process;

    /// <summary>Loads the first scene, the loader.</summary>
    public void Start()
    {
        // Kept out of the constructor so that a caller can fetch objects from the containers
        // before the first scene loads, as SteppedGame does.
        _scenes.Load(SceneNames.Loader);
        // The pattern also fails when Flavour is null, so a build without one doesn't run the
        // tests.
        if (_options.IsDev && _process.Get<DB>().GetFirst<BuildSettings>().Flavour is { EnablePocoManager: true })
        {
            CommandLine.Run(["testify all"]).Forget("#testify# All tests");
        }
    }

    /// <summary>Gives newly loaded content to all objects that keep a reference to it.</summary>
    public void BindStorage(Storage storage)
    {
        // Comes first, so that nobody receives content that is only partly prepared.
        storage.PrepareSpecialContent();
        _process.Get<FormulaManager>().SetStorage(storage);
        foreach (var user in _process.Get<IEnumerable<IStorageUser>>())
        {
            user.SetStorage(storage);
        }

        // The slots are filled last. HasStorageBinding therefore turns true only after the users
        // above have the content, and a user that reads a slot inside SetStorage still finds the
        // previous value, or null the first time.
        _storage.Value = storage;
        _settings.Value = storage.Settings;
        _gameSettings.Value = storage.GameSettings;
        _cardUnitSettings.Value = storage.CardUnitSettings;
    }

    /// <summary>Disposes the container of the previous login, if there is one, and creates a new one.</summary>
    public void BindUserInfoDependencies()
    {
        UnbindMainInstaller();
        // While the new level is being built, _main is still null, so code that asks Level in the
        // meantime gets the process container.
        _main = new Level(_process, _stage.Loop, MainInstaller.InstallBindings);
        ConsoleCommands.RegisterMainInstallerContainer(_main);
    }

    /// <summary>
    /// Does nothing without a login, so it can be called repeatedly: before a new login, on a
    /// reload and at the end. The field is cleared only after the disposal, so objects that use
    /// Level while they are being disposed still reach the login's container.
    /// </summary>
    public void UnbindMainInstaller()
    {
        _main?.Dispose();
        _main = null;
    }

    /// <summary>
    /// Goes from the inside out: scene, login, process, then what the process objects used. The
    /// stage and its loop are left to the caller, who must dispose them afterwards.
    /// </summary>
    public void Dispose()
    {
        _scenes.Root?.DestroyNow();
        // Must be raised while the containers still exist, because their subscribers are gone
        // after the next two lines.
        Streams.Raise(SyncEvent.SceneUnloaded);
        UnbindMainInstaller();
        _process.Dispose();
        _http.Dispose();
        // Flushed after the containers are disposed, so that values stored during their disposal
        // reach the files too.
        foreach (var settings in _kept)
        {
            settings.Flush();
        }

        // Reset static classes that still refer to this game.
        NetworkUtils.Client = new OfflineRoomClient();
        // Like the replacement of the room client above, this has to wait until the process
        // container is disposed: ProjectController clears SceneLoader on whichever client is set
        // at that moment.
        UIController.Reset();
        ResourceManagerExt.Reset();
        BuiltinStorage.GetLanguageCode = static () => "en";
    }

    // The order matters: objects are initialized, ticked and disposed in this order.
    private void InstallBindings(Bindings bindings, PersistentSettings settings, DB facts)
    {
        BindGround(bindings, settings, facts);
        bindings.Instance(this);
        bindings.Single(level => new UserInfo(level.Get<ServerTime>(), level.Get<PersistentSettings>()) { SystemLanguage = _stage.SystemLanguage });
        bindings.Single<FormulaManager>();
        bindings.Single(static level => new CommandsCache(level.Get<PersistentSettings>(), CachedCommands.Restorers));
        bindings.Single<TutorialManager>();
        bindings.Single<AppContext>();
        bindings.Single<BattleTimeManager>();
        bindings.Single<SupportManager>(atOnce: true);
        bindings.Single<ShowcaseManager>(atOnce: true);
        bindings.Single<TolvManager>();
        bindings.Single<SafeAreaEnhanced>();
        bindings.Single<PhoneVideos>();
        bindings.Single<SessionManager>();
        bindings.Single<EsrvManager>();
        bindings.AddSounds(_stage, _assets);
        bindings.Single<EsrvController>(atOnce: true);
        bindings.Single(_ => new StreamsController(_options.Clock), atOnce: true);
        bindings.Single<EsrvUserInfoController>();
        // The session is looked up on each call, since there is none when the client is created.
        // Until the login, the function returns null.
        bindings.Single(level => new NetworkRoomClient(
            _stage.Loop, () => level.Get<SessionManager>().Session?.FindRoomDoor(), _options.Clock, _options.RoomNetwork));
        // A second call of WatchRooms would make a second wrapper. In SteppedGame, Room would then
        // refer to a different client from the one that the game uses.
        bindings.Face(level => _rooms ??= _options.WatchRooms(level.Get<NetworkRoomClient>()));
        // Created at once because it works through event subscriptions and also sets
        // NetworkUtils.Client.
        bindings.Single<ProjectController>(atOnce: true);
        bindings.Single<GesturesController>(atOnce: true);
        bindings.Single<UserNotificationManager>();
        bindings.Single<LocalNotificationsProvider>();
        bindings.Single<NotificationController>();
        bindings.Single<PhoneTray>();
        bindings.Single<ScreenQueueController>();
        bindings.Single<TolvBankManager>();
        bindings.Single<RewardShower>();
        bindings.Single<PurchaseOutcome>();
        bindings.Single<PaymentsController>(atOnce: true);
        bindings.Single<OutdatedPriceNotice>(atOnce: true);
        bindings.Single<PVEUnlockNotification>(atOnce: true);
        bindings.Single<BuildUpdates>();
        bindings.Single<ConsoleSectionsController>();
        bindings.Single<ProfilingController>(atOnce: true);
        bindings.Single<FpsHistoryController>(atOnce: true);
        if (_options.IsDev)
        {
            bindings.Single<DamageLog>(atOnce: true);
            bindings.Single<DebugController>(atOnce: true);
            bindings.Single<TouchesViewer>(atOnce: true);
        }

        bindings.Each<EsrvConnection>();
        bindings.Each<StatsContainer>();
    }

    /// <summary>Adds basic objects that others need, such as the settings and the clock.</summary>
    private void BindGround(Bindings bindings, PersistentSettings settings, DB facts)
    {
        bindings.Instance(_options);
        bindings.Instance(_options.Clock);
        // This instance is static and outlives the game, so a tweak that is changed here stays
        // changed for the next game in the same process unless someone resets it.
        bindings.Instance(Tweaks.Instance);
        bindings.Instance(_stage);
        bindings.Instance(_stage.Loop);
        bindings.Instance(_stage.Loop.Clock);
        bindings.Instance(_stage.Loop.Main);
        bindings.Instance(_scenes);
        bindings.Instance(_assets);
        // Only the game's own settings are bound. The phone's have the same type, but they go
        // straight to the device in the constructor.
        bindings.Instance(settings);
        bindings.Instance(new ScreenFiles());
        bindings.Instance(new Node("Pool", _scenes.Lasting).Add(new UiSharedPool()));
        bindings.Single<ServerTime>();
        bindings.Single<SceneChanges>();
        bindings.Single<WaitingScreen>();
        bindings.Instance(_request);
        bindings.Single<Auth>();
        bindings.Single<SocialController>();
        bindings.Single<LoginRequest>();
        bindings.Single<StorageDataManager>();
        bindings.Instance<IAppLinks>(new AppLinks(_options.OpenPage, () => Level.Get<SessionManager>().Session?.Content?.ServerUrl));

        bindings.Instance(facts);
        bindings.Instance(facts.GetFirst<BattleSettings>());
        bindings.Instance(facts.GetFirst<CardShows>());

        // The slots below get their objects later. The identity comes from the phone, the others come with the content.
        bindings.Slot(new Slot<ClientIdentity>());
        // These must be the same slot objects that BindStorage fills; a new slot here would stay
        // empty.
        bindings.Slot(_storage);
        bindings.Slot(_settings);
        bindings.Slot(_gameSettings);
        bindings.Slot(_cardUnitSettings);
    }
}
