using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Bots;
using Kesh.Client.Battle.Match.Fights;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Battle.Talents;
using Kesh.Content.Facts;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Core.Time;
using Kesh.Net.Login;
using Kesh.Runtime;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Testing;

namespace Kesh.Client.Tests.Battle.Match;

/// <summary>
/// A duel between the local player and a bot, offline and without a window, with the game's own cards.
/// </summary>
public sealed class MatchFixture : IDisposable
{
    public const int UserId = 1000;

    private static readonly Storage Content = LoadContent();
    public static readonly FightContent Fights = FightContentReader.Read(Content, AnimationTable.Parse("{}"), static _ => { });

    private readonly FrameLoop _loop = new();
    private readonly IRoomClient _before = NetworkUtils.Client;
    private readonly StreamsController _pump = new();
    private readonly List<IDisposable> _services = [];

    public MatchFixture(string bot = "miller")
    {
        _loop.Every(FramePhase.Update, _pump.Tick);
        Room = new OfflineRoomClient(_loop.Clock);
        NetworkUtils.Client = Room;
        CustomPhotonTypesProvider.Register(Room);
        User = new UserInfo(new ServerTime(TimeProvider.System), new PersistentSettings());
        User.SetStorage(Content);
        User.Id.Value = UserId;
        User.BotId.Value = Content.GameSettings.DefaultBot!.Id;
        User.CastleLevel.Value = 1;
        User.Decks.Add(new DeckInfo());
        User.Deck.Cards.AddRange(Content.SortedLeagues[0].Cards.Select(id => new CardInfo(Content.Cards[id])));
        Bot = Content.Bots.Values.First(candidate => candidate.Avatar.Contains(bot) || candidate.Id == 1);
        RoomInfo = EsrvRoomInfo.CreateForDuelWithBot(User, Bot);
        Time = new BattleTimeManager(_loop.Clock, Room);
        var conf = new BattleContext.InitConf(RoomInfo, Content.SortedLeagues[0], new FieldGeometry(8, 5))
        {
            IsBotFight = true, Bot = Bot,
        };
        Context = new DuelBattleContext(conf, new AppContext(), User, Content, Tweaks.Instance, Time, Room);
        Mobs = new MobsManager(Content, Context, Tweaks.Instance);
        Teams teams = null!;
        var factory = new PlayerFactory(Content, () => new BotBehaviour(Context, Content, Fights, teams, State, Mobs, Tweaks.Instance));
        Teams = teams = new Teams(Battle, User, Context, factory, Content, new BotDataFactory(Content, Context));
        Gate = new RoomMessageGate(Content, new BattleSettings(), Room);
        Manager = new DuelPhotonManager(Content, User, new Slot<ClientIdentity>(), Time, Gate, Room);
        Manager.Initialize();
        Figures = new PlayerManager(Context, Teams, Content);
        Reveal = new OpponentAnimationManager(Context, Round, _loop, new HiddenFight());
        Memory = new BattleMemory(State, Context, Teams, Content, Time, Reveal, Gate);
        Start(Memory);
    }

    public FrameLoop Loop => _loop;

    public OfflineRoomClient Room { get; }

    public UserInfo User { get; }

    public Bot Bot { get; }

    public EsrvRoomInfo RoomInfo { get; }

    public BattleTimeManager Time { get; }

    public BattleContext Context { get; }

    public BattleManager Battle { get; } = new();

    public SharedState State { get; } = new();

    public BattleMemory Memory { get; }

    public Round Round { get; } = new();

    public OpponentAnimationManager Reveal { get; }

    public MobsManager Mobs { get; }

    public Teams Teams { get; }

    public RoomMessageGate Gate { get; }

    public DuelPhotonManager Manager { get; }

    public Storage Storage => Content;

    /// <summary>
    /// Lives and castles of both sides. They change only once this service has been initialized, for example by
    /// <see cref="StartFights"/>.
    /// </summary>
    public PlayerManager Figures { get; }

    public CapturedLog Log { get; } = new();

    public Player Opponent => Teams.GetOpponents()[0]!;

    /// <summary>Enters the battle as its scene does: the players announce themselves, and then the bots join.</summary>
    public void EnterBattle()
    {
        Manager.StartOffline(RoomInfo);
        using var ready = Streams.Subscribe<PlayerReadyData>(NetGlobalEvent.PlayerReady, data => Teams.AddPlayer(data));
        Context.SendPlayerReady();
        for (var frame = 0; Battle.Players.Count == 0 && frame < 100; frame++)
        {
            Step();
        }

        Teams.Init();
        Context.OnBattleReady(Teams);
    }

    /// <summary>
    /// Starts the services that run the fight of each round. Must be called before the battle begins.
    /// </summary>
    /// <param name="display">If it is null, the fights aren't shown.</param>
    public BattleController StartFights(IFightDisplay? display = null)
    {
        var fights = new BattleController(
            Battle, Figures, Context, Mobs, Reveal, Teams, State, Time, Round, display ?? new HiddenFight(), new UnitLog(Round, Tweaks.Instance));
        Start(Figures);
        Start(new BattleUnitsController(Battle, Mobs, Context, Teams, State, Figures, Reveal, fights, Fights));
        Start(fights);
        return fights;
    }

    /// <summary>Starts a service of the battle's scene. The fixture disposes it.</summary>
    public void Start<T>(T service)
        where T : IInitializable, IDisposable
    {
        service.Initialize();
        _services.Add(service);
    }

    public void Step(int frames = 1, double seconds = 1.0 / 60.0)
    {
        for (; frames > 0; frames--)
        {
            _loop.Step(seconds);
        }
    }

    /// <summary>
    /// Runs frames until all events have been delivered. That may take several, because bots also send emojis.
    /// </summary>
    public void DeliverAll()
    {
        do
        {
            Step();
        }
        while (!Streams.IsQueueEmpty());
    }

    public void Dispose()
    {
        _services.ForEach(static service => service.Dispose());
        Teams.Dispose();
        Manager.Dispose();
        while (!Streams.IsQueueEmpty())
        {
            Streams.ProcessQueue();
        }

        NetworkUtils.Client = _before;
        _loop.Dispose();
        Log.Dispose();
    }

    private static Storage LoadContent()
    {
        var storage = new Storage();
        storage.UseFolder(Path.Combine(System.AppContext.BaseDirectory, "content"));

        // Tests rely on these settings, whatever authors choose for the game. Only players of the highest league are
        // sure to meet mobs: two on each half.
        var (settings, mobs) = (storage.GameSettings, storage.SortedLeagues[^1].SpecialCellsOptions);
        (settings.WinRoundsCount, settings.MaxRoundsCount, settings.SameUnitsLimit) = (3, 7, 4);
        (settings.RoomWaitingTime, settings.JoinAttemptsLimit) = (20f, 3);
        mobs.SpawnCells = [new(storage, new Amf { ["cell"] = storage.SpecialCells.Keys.First(), ["weight"] = 1 })];
        (mobs.KindCount, mobs.SpawnCount) = (1, 2);

        // Units must have time for their talents before an enemy's talent stops them.
        foreach (var trigger in storage.CardTalents.Values.Select(static talent => talent.Conf.Trigger))
        {
            switch (trigger)
            {
                case ByCooldownTriggerInfo pauses:
                    (pauses.FirstDelay, pauses.Delay) = (2f, 6f);
                    break;
                case OnDamageEnemyTriggerInfo { AttackNumber: > 1 } blows:
                    blows.AttackNumber = 3;
                    break;
            }
        }

        return storage;
    }
}
