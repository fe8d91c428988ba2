/*
 * Plays random sequences of commands, lost messages, repeats and restarts against a real account
 * store and game server, and compares the stored count with the commands that arrived. Play draws
 * one deed per step. LogIn connects a SimulatedGame again when it has no link, and StartServer
 * opens the same database file anew. A command stays in its game's queue until a reply is heard,
 * so it may be sent several times. Its mark stays the same throughout, which lets the test count
 * it once.
 */
using Kesh.Core.Amf3;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Testing;

namespace Kesh.Server;

/// <summary>
/// One player uses two games in turn. Messages get lost or come twice, connections break, and the games and the server
/// restart at any moment. Every command that has reached the server must count exactly once.
/// </summary>
/// <remarks>The environment variable KESH_SEEDS sets the seeds, for example KESH_SEEDS=1000-5000.</remarks>
public sealed class RepeatedCommandTests : IDisposable
{
    private const int Steps = 150;

    /// <summary>
    /// All seeds share this file, and the accounts in it must survive each restart of the server.
    /// The random name keeps parallel test runs apart.
    /// </summary>
    private readonly string _file = Path.Combine(Path.GetTempPath(), $"kesh-{Guid.NewGuid():N}.db");
    private readonly IDisposable _quiet = Log.AddSink((_, _) => { });
    private readonly SteppedClock _clock = new();
    /// <summary>
    /// Filled once in the constructor and handed to each new server.
    /// </summary>
    private readonly CommandTable _commands = new();
    /// <summary>
    /// Set by StartServer, like the server itself, so a test must call that before anything else.
    /// </summary>
    private AccountStore _accounts = null!;
    private GameServer _server = null!;

    public RepeatedCommandTests()
    {
        // Both commands do the same on the server. They differ in what the game does with them:
        // only "keep" commands stay in its queue after a restart or after play in the other game.
        _commands.Add("count", Count);
        _commands.AddKept("keep", Count);
    }

    public void Dispose()
    {
        // The store must be closed before its file can be deleted.
        _accounts.Dispose();
        _quiet.Dispose();
        File.Delete(_file);
    }

    [Fact]
    public void Every_command_counts_once_whatever_is_lost_repeated_or_restarted()
    {
        // "1-10" becomes the first and last seed. A single number such as "7" is both at once, so
        // only that seed is played.
        var seeds = Array.ConvertAll((Environment.GetEnvironmentVariable("KESH_SEEDS") ?? "1-10").Split('-'), int.Parse);
        StartServer();
        for (var seed = seeds[0]; seed <= seeds[^1]; seed++)
        {
            Play(seed);
        }
    }

    /// <summary>
    /// Adding 1 makes each repetition visible. A command that only set a value would hide a second
    /// run.
    /// </summary>
    private static void Count(Call call) => call.State["count"] = call.State.GetInt("count") + 1;

    private void Play(int seed)
    {
        // The seed decides all deeds, so a failed seed can be played again. An added or moved call
        // of random changes what each seed does.
        var random = new Random(seed);
        // Each seed has its own device and so its own player, whose count starts at 0.
        var device = $"device {seed}";
        SimulatedGame[] games = [new(), new()];
        var deeds = new List<string>();
        // Holds the marks of commands that the server has received. As a set, it ignores a command
        // that is sent again.
        var reached = new HashSet<string>();
        var current = games[0];
        for (var step = 0; step < Steps; step++)
        {
            // Out of 40 numbers, 0 restarts the server, 1 restarts the game, 2 may change to the
            // other game, 3 to 5 break the connection, and 6 and 7 repeat a message. The rest send
            // a command, and so do 6 and 7 when there is nothing to repeat or no link.
            var deed = random.Next(40);
            deeds.Add($"{Array.IndexOf(games, current)}: {deed}");
            switch (deed)
            {
                case 0:
                    _accounts.Dispose();
                    StartServer();
                    current.Link = null;
                    break;
                case 1:
                    current.Restart();
                    break;
                case 2:
                    current.Link = null;
                    current = games[random.Next(2)];
                    break;
                case < 6:
                    current.Link = null;
                    break;
                case < 8 when current.Sent.Count > 0 && current.Link != null:
                    // A proxy delivers one of the last messages again.
                    current.Link.Send(current.Sent[random.Next(Math.Max(0, current.Sent.Count - 10), current.Sent.Count)]);
                    break;
                default:
                    if (current.Link == null && !LogIn(current, device, isStart: !current.IsLoaded || random.Next(3) == 0))
                    {
                        // The next attempt is then a full start instead of a reconnection.
                        current.IsLoaded = false;
                        break;
                    }

                    if (current.Queue.Count == 0)
                    {
                        current.Add(random.Next(4) == 0);
                    }

                    if (random.Next(10) == 0)
                    {
                        // The message is lost on its way to the server.
                        current.Link = null;
                        // The command isn't in "reached", but it stays in the queue and is sent
                        // again after the next login.
                        break;
                    }

                    var command = current.Queue[0];
                    // Noted even if the reply gets lost below, because the server has the command
                    // by then.
                    reached.Add(command.GetString("mark"));
                    current.Sent.Add(command);
                    // The reply is the first message after those already there. Others may follow
                    // it, so the state number is read from the last one.
                    var before = current.Link!.Messages.Count;
                    Assert.True(current.Link.Send(command));
                    Assert.Equal(command.GetString("sq"), current.Link.Messages[before].GetString("sq"));
                    if (random.Next(6) == 0)
                    {
                        // The reply is lost.
                        current.Link = null;
                        // The command stays in the queue although the server has counted it.
                        // Sending it again must not raise the count.
                        break;
                    }

                    current.Heard = current.Link.Messages[^1].GetDouble("state", current.Heard);
                    current.Queue.RemoveAt(0);
                    break;
            }

            // Compares after each step, so a failure shows up right after the deed that caused it.
            // Before the first login there is no player, and the count is 0.
            var count = _accounts.Ways.FindPlayer(device) is { } uid ? _accounts.Find(uid)!.State.GetInt("count") : 0;
            Assert.True(count == reached.Count, $"Seed {seed}: {reached.Count} commands were counted as {count} after {string.Join(", ", deeds.TakeLast(30))}");
        }
    }

    /// <summary>Logs in. Returns false if the player has continued in the other game.</summary>
    private bool LogIn(SimulatedGame game, string device, bool isStart)
    {
        _clock.Now += TimeSpan.FromSeconds(1);
        var (uid, key) = _server.Login(device);
        var link = new TestLink(_server);
        // A start sends an empty reconnectUniqid and state 0. A reconnection sends a new number
        // and the last state that this game has heard.
        link.Send(new Amf
        {
            ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{uid}", ["key"] = key, ["run"] = game.Run,
            ["reconnectUniqid"] = isStart ? new Amf() : $"5;{++game.Number}", ["state"] = isStart ? 0 : game.Heard,
        });
        var reply = link.Messages[0];
        if (!reply.GetBool("rs"))
        {
            return false;
        }

        if (reply.GetBool("playedElsewhere"))
        {
            // Drops the ordinary commands that waited here. The totals still agree: one that had
            // arrived is already in "reached", and one that hadn't was never counted.
            game.Queue.RemoveAll(static command => command.GetString("rc") != "keep");
        }

        (game.Link, game.IsLoaded, game.Heard) = (link, true, reply.GetDouble("state"));
        return true;
    }

    /// <summary>
    /// Opens the store from the same file, so only what was saved there outlives a restart.
    /// </summary>
    private void StartServer()
    {
        _clock.Now += TimeSpan.FromSeconds(1);
        _accounts = new AccountStore(_file);
        _server = new GameServer(_accounts, _commands, new GameServerTests.NoRules(), _clock);
    }

    private sealed class SimulatedGame
    {
        /// <summary>
        /// Names one run of the game. Restart replaces it, since numbers begin at 1 again and would
        /// otherwise look like old ones.
        /// </summary>
        public string Run { get; private set; } = Guid.NewGuid().ToString("N");

        /// <summary>
        /// Shared by commands and reconnections, so no number is used twice within a run.
        /// </summary>
        public long Number { get; set; }

        public double Heard { get; set; }

        public bool IsLoaded { get; set; }

        public TestLink? Link { get; set; }

        /// <summary>Commands without a reply.</summary>
        public List<Amf> Queue { get; } = [];

        /// <summary>
        /// Messages that reached the server in this run, from which a repeated delivery is chosen.
        /// </summary>
        public List<Amf> Sent { get; } = [];

        public void Add(bool isKept)
        {
            var name = isKept ? "keep" : "count";
            Queue.Add(new Amf { ["mark"] = Guid.NewGuid().ToString("N"), ["state"] = Heard, ["sq"] = $"{name};{++Number}", ["rc"] = name });
        }

        /// <summary>Starts the game again. The commands saved on disk are still there, with new numbers.</summary>
        public void Restart()
        {
            (Run, Number, Heard, IsLoaded, Link) = (Guid.NewGuid().ToString("N"), 0, 0, false, null);
            Sent.Clear();
            Queue.RemoveAll(static command => command.GetString("rc") != "keep");
            for (var i = 0; i < Queue.Count; i++)
            {
                // Keeps the mark but takes a new number, the first being "keep;1". If the command
                // had arrived before the restart, the server must recognise it by its mark.
                Queue[i] = new Amf { ["mark"] = Queue[i].GetString("mark"), ["sq"] = $"keep;{++Number}", ["rc"] = "keep" };
            }
        }
    }
}
