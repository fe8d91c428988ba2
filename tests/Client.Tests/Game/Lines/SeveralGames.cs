using Kesh.Client.App.Unwatched;
using Kesh.Client.Tests.Game.Online;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server;
using Kesh.Server.Accounts;
using Kesh.Server.Rooms;
using Kesh.Testing;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// Runs several whole games in one process, with one real server. The games and the simulated network between them and
/// the rooms share one simulated clock.
/// </summary>
/// <remarks>
/// With the same seed, the lines behave in the same way. The battles still differ, because each game draws its own
/// cards. The speed of the machine has no influence.
/// </remarks>
public sealed class SeveralGames : IDisposable
{
    public static readonly double FrameSeconds = 1.0 / (GameFixture.AskedFramesPerSecond ?? 60);

    /// <summary>
    /// Settings on which the tests rely: three won rounds decide a battle, and games wait for players with slow lines.
    /// </summary>
    private static readonly (string Setting, int Value)[] Rules =
    [
        ("winRoundsCount", 3), ("maxRoundsCount", 7), ("roomWaitingTime", 20), ("joinAttemptsLimit", 3), ("disconnectTimeout", 10_000),
        ("fallbackTimer", 30),
    ];

    private static readonly string[] Common = ["fight", "end", "result"];

    /// <summary>
    /// Other lines of an ordinary duel. On a slow line, the player may read that their last card was too late.
    /// </summary>
    private static readonly string[] Usual = ["round", "at ", "late card"];

    /// <summary>
    /// Time after which bots take the free seats of a battle. After half of this time, the server also matches players
    /// of distant leagues.
    /// </summary>
    private static readonly TimeSpan SearchTime = TimeSpan.FromMinutes(1);

    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-lines").FullName;
    private readonly SimulatedClock _clock = new();
    private readonly ServerOptions _options;
    private readonly SimulatedNetwork _network = new();
    private readonly string _content;
    private readonly Random _random;
    private readonly Type _game;
    private readonly long _start;
    private EmbeddedServer _server;

    /// <param name="rules">Settings that differ from <see cref="Rules"/> or from those of the game.</param>
    public SeveralGames(int count, int seed, params (string Setting, int Value)[] rules)
        : this(typeof(SeparateGame), isDev: false, count, seed, rules)
    {
    }

    /// <param name="game">Class that runs each game. It implements <see cref="ISeparateGame"/>.</param>
    /// <param name="isDev">Whether the server accepts developers' commands.</param>
    public SeveralGames(Type game, bool isDev, int count, int seed, params (string Setting, int Value)[] rules)
    {
        (_game, _start) = (game, _clock.GetTimestamp());
        _random = new Random(seed);
        _content = Path.Combine(_folder, "content");
        ChangedContent.Write(_content, Rules);
        ChangedContent.Change(_content, rules);
        ChangedContent.Change(_content, "all/gameSettings.amf", LimitCoopTurns);
        ChangedContent.Change(_content, "en/leagues.amf", GiveMobsToAll);
        var prize = FindPrize(ServerContent.Load(_content, "en"));
        ChangedContent.Change(_content, "en/lootboxes.amf", chests => PutIntoAll(chests, prize));
        Content = ServerContent.Load(_content, "en");
        _options = new ServerOptions
        {
            ContentFolder = _content, Clock = _clock, SearchTime = SearchTime, DataFile = Path.Combine(_folder, "server.db"),
            AnswerTime = TimeSpan.FromMinutes(2), IsDev = isDev, RoomNetwork = new LineNetwork(new SimulatedLine(_network, new Random(seed))),
        };
        _server = new EmbeddedServer(_options);
        Players = [.. Enumerable.Range(0, count).Select(Start)];
        Until(() => Players.All(static player => player.Game.IsHome), "home");
    }

    public Seat[] Players { get; }

    /// <summary>The content of the games and the server.</summary>
    public Storage Content { get; }

    /// <summary>Simulated time since the beginning, in seconds.</summary>
    public double Now => _clock.GetElapsedTime(_start).TotalSeconds;

    public void Step(int frames = 1)
    {
        for (; frames > 0; frames--)
        {
            PassFrame();

            // Match players in each frame. The server's own timer for this runs in real time, which is much too slow
            // for the simulated clock.
            _server.MatchPlayers();
            foreach (var player in Players.Where(static player => !player.IsAsleep))
            {
                var seconds = Now - player.Seen;
                player.Seen = Now;
                player.Thread.Begin(() => player.Game.Step(seconds));
            }

            foreach (var player in Players.Where(static player => !player.IsAsleep))
            {
                player.Thread.Await();
            }
        }
    }

    public void Until(Func<bool> condition, string what, double seconds = 1200)
    {
        for (var end = Now + seconds; !condition(); Step())
        {
            Assert.True(Now < end, $"Waited in vain for {what}:\n{Describe()}");
        }
    }

    /// <summary>Restarts the server with changed settings in the content.</summary>
    public void RestartServer(params (string Setting, int Value)[] changes)
    {
        _server.Dispose();
        ChangedContent.Change(_content, changes);
        _server = new EmbeddedServer(_options);
    }

    public void DoAll(string what) => Array.ForEach(Players, player => player.Do(what));

    /// <summary>
    /// Lets all players search for a battle, fight and come home. Returns what each game has reported meanwhile.
    /// </summary>
    /// <param name="mode">Mode of the battle: "duel" or "coop".</param>
    /// <param name="meddle">
    /// Called in every frame until all games are at home again, with the number of seconds since all of them entered
    /// the battle.
    /// </param>
    /// <param name="isEnough">Whether the battle needn't be finished; null to let all players come home.</param>
    public List<string[]> Fight(string mode, Action<double>? meddle = null, Func<bool>? isEnough = null)
    {
        var before = Array.ConvertAll(Players, static player => player.Game.Told.Count);
        DoAll(mode);

        Until(() => HaveAll("at the battle"), "the battle");
        var begin = Now;
        Until(
            () =>
            {
                meddle?.Invoke(Now - begin);
                return isEnough?.Invoke() ?? (HaveAll("at home") && Players.All(static player => player.Game.IsHome));
            },
            "the way home");
        return [.. Players.Index().Select(player => player.Item.Game.Told.Skip(before[player.Index]).ToArray())];

        bool HaveAll(string line) => Players.Index().All(player => player.Item.Game.Told.Skip(before[player.Index]).Contains(line));
    }

    /// <summary>Returns the lines about fights and results, which must be the same for all games of a battle.</summary>
    public static string[] GetCommon(string[] told) => Array.FindAll(
        told,
        static line => Common.Any(begin => line.StartsWith(begin, StringComparison.Ordinal)));

    /// <summary>
    /// Returns the lines that must not occur in a duel if both players are honest and stay until the end.
    /// </summary>
    public static string[] GetStrange(string[] told) => Array.FindAll(
        told, static line => !Usual.Concat(Common).Any(begin => line.StartsWith(begin, StringComparison.Ordinal)));

    public string Describe(int lines = 60) => string.Join(
        "\n\n", Players.Select(player => $"{player.Name}\n{string.Join('\n', player.Game.Told.TakeLast(lines))}"));

    public void Dispose()
    {
        foreach (var player in Players)
        {
            player.Thread.Run(player.Game.Dispose);
            player.Thread.Dispose();
            player.Assemblies.Unload();
        }

        _server.Dispose();
        _network.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    /// <summary>Lets each turn in a co-op battle last 20 seconds, because tests wait for whole rounds.</summary>
    private static void LimitCoopTurns(Amf settings) =>
        settings["teamModeRounds"].ToList().ForEach(static round => round["preparationTimer"] = 20);

    /// <summary>
    /// Gives all leagues the mobs of the highest one. New players play in the lowest, which has none.
    /// </summary>
    private static void GiveMobsToAll(Amf leagues)
    {
        var mobs = leagues.Content.Values.MaxBy(static league => league.GetInt("rating"))!["specialCellsOptions"];
        foreach (var league in leagues.Content.Values)
        {
            league["specialCellsOptions"] = mobs;
        }
    }

    /// <summary>
    /// Returns the id of the item that every chest contains once. So tests can count the chests that a player has got.
    /// </summary>
    public static int FindPrize(Storage content) => content.Items.Keys.Where(id => id != content.AdventureSettings.CurrencyItem!.Id).Max();

    private static void PutIntoAll(Amf chests, int prize)
    {
        foreach (var contents in chests.Content.Values.SelectMany(static chest => chest["dropCards"].ToList()))
        {
            (contents["bonus"] = Amf.NewArray()).Add(new Amf { ["choice"] = "item", ["itemId"] = prize, ["count"] = 1 });
        }
    }

    /// <summary>Lets the time of a frame pass. The network's time passes in whole milliseconds.</summary>
    private void PassFrame()
    {
        var steps = (int)((Now + FrameSeconds) * 1000) - (int)(Now * 1000);
        for (var step = 0; step < steps; step++)
        {
            _clock.Advance(FrameSeconds / steps);
            _network.Step();
        }
    }

    private Seat Start(int number)
    {
        var name = $"player{number}";
        var (thread, assemblies) = (new GameThread(name), new SeparateAssemblies(name));
        var line = new SimulatedLine(_network, new Random(_random.Next())) { Delay = 20 };
        var folder = Directory.CreateDirectory(Path.Combine(_folder, name)).FullName;
        var setup = new SeparateGameSetup(
            () => _server.AuthUrl, folder, _content, _clock, uid => _server.CountSent(uid), line, _random.Next());
        ISeparateGame game = null!;
        thread.Run(() => game = assemblies.Create(_game, setup));
        return new Seat(name, thread, assemblies, line, game) { Seen = Now };
    }

    public sealed record Seat(string Name, GameThread Thread, SeparateAssemblies Assemblies, SimulatedLine Line, ISeparateGame Game)
    {
        /// <summary>
        /// Whether the game stands still. When it continues, all of the time that it has missed passes at once.
        /// </summary>
        public bool IsAsleep { get; set; }

        /// <summary>Time of the game's latest frame, in seconds.</summary>
        public double Seen { get; set; }

        public void Do(string what) => Thread.Run(() => Game.Do(what));

        /// <summary>Stops the game as if its process had ended. The room soon learns that the player is gone.</summary>
        public void Close()
        {
            IsAsleep = true;
            Line.Network.Close(Line);
        }
    }
}
