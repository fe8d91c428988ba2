using System.Diagnostics;
using System.Net.Sockets;
using Kesh.Benchmarks.Balance;
using Kesh.Core.Amf3;
using Kesh.Net.Frames;
using Kesh.Net.Http;
using Kesh.Net.Login;
using Kesh.Runtime;
using Kesh.Server;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Month;
using Kesh.Testing;

namespace Kesh.Benchmarks.Net;

/// <summary>
/// Compares a server that knows 1000 players with one that knows 10: its start, logins, commands, the hourly copy of
/// the data and the deletion of a player.
/// </summary>
/// <remarks>All players are copies of one who has played an hour a day for some days.</remarks>
internal static class HostMeasures
{
    private const int Days = 5;
    private const int Rounds = 5;
    private const int Logins = 7;
    private const int Commands = 200;

    /// <summary>Number of battles whose answers are kept for each player.</summary>
    private const int Answers = 100;

    /// <summary>Length of the answer to a battle's result, in characters.</summary>
    private const int AnswerLength = 300;

    private static readonly int[] Crowds = [10, 1000];

    public static void Run()
    {
        using var quiet = Log.AddSink((_, _) => { });
        var folder = Directory.CreateTempSubdirectory("kesh-").FullName;
        var (storage, fights) = BalanceContent.Load();
        using var veteran = new MonthPlayer(storage, new Habits("an hour a day", 60), new PlayedMatches(storage, fights, 1), 1);
        for (var day = 0; day < Days; day++)
        {
            veteran.PlayDay();
        }

        var state = veteran.State.Encode();
        var files = Crowds.Select(players => Path.Combine(folder, $"{players}.db")).ToList();
        foreach (var (file, players) in files.Zip(Crowds))
        {
            Fill(file, players, state);
        }

        // Measure both crowds in turn, so that other work on the machine disturbs both alike.
        var times = Crowds.Select(static _ => new Dictionary<string, double>()).ToArray();
        for (var round = 0; round < Rounds; round++)
        {
            for (var crowd = 0; crowd < Crowds.Length; crowd++)
            {
                foreach (var (what, time) in MeasureServer(files[crowd]).Concat(MeasureDeletion(files[crowd], storage, round)).ToList())
                {
                    times[crowd][what] = Math.Min(time, times[crowd].GetValueOrDefault(what, double.MaxValue));
                }
            }
        }

        Console.WriteLine($"A player's record has {state.Length / 1024.0:F0} KB; the data files have {string.Join(
            " and ", files.Select(static file => $"{new FileInfo(file).Length / 1e6:F1} MB"))}. Best of {Rounds} rounds, in ms:");
        Console.WriteLine($"{"",-36}{Crowds[0] + " players",14}{Crowds[1] + " players",14}{"ratio",9}");
        foreach (var (what, few) in times[0])
        {
            Console.WriteLine($"{what,-36}{few,14:F2}{times[1][what],14:F2}{times[1][what] / few,9:F1}");
        }

        PatientFile.DeleteFolder(folder);
    }

    private static void Fill(string file, int players, byte[] state)
    {
        var uids = new List<long>();
        using (var accounts = new AccountStore(file))
        {
            for (var i = 0; i < players; i++)
            {
                uids.Add(accounts.FindOrCreate(Device(i), uid =>
                {
                    var copy = Amf.Decode(state);
                    copy["uid"] = (int)uid;
                    return copy;
                }).Uid);
            }
        }

        using var data = new Database(file);
        var reply = new Amf { ["data"] = new string('r', AnswerLength) }.Encode();
        data.Together(() =>
        {
            for (var answer = 0; answer < Answers; answer++)
            {
                foreach (var uid in uids)
                {
                    data.Run("INSERT INTO answers (uid, sq, content, reply, state_within) VALUES (?1, '', ?2, ?3, 0)", uid, $"{Guid.NewGuid():N}", reply);
                }
            }
        });
    }

    private static string Device(int player) => $"device {player}";

    private static IEnumerable<(string What, double Milliseconds)> MeasureServer(string file)
    {
        var copy = file + DataCopy.Ending;
        PatientFile.Delete(copy);
        var clock = Stopwatch.StartNew();
        using var server = new EmbeddedServer(new ServerOptions { ContentFolder = Path.Combine(AppContext.BaseDirectory, "content"), DataFile = file });
        yield return ("start", clock.Elapsed.TotalMilliseconds);

        // The server makes the copy while the first player is already playing.
        clock.Restart();
        using var http = Request.CreateClient();
        var guest = new Guest(server, http, Device(0));
        var slowest = guest.Ask();
        while (!File.Exists(copy))
        {
            slowest = Math.Max(slowest, guest.Ask());
        }

        yield return ("copy", clock.Elapsed.TotalMilliseconds);
        yield return ("slowest command during the copy", slowest);

        // Each login is that of a player who isn't in memory yet.
        var logins = new List<double>();
        for (var i = 1; i <= Logins; i++)
        {
            guest.Dispose();
            clock.Restart();
            guest = new Guest(server, http, Device(i));
            logins.Add(clock.Elapsed.TotalMilliseconds);
        }

        yield return ("login", logins.Order().ElementAt(Logins / 2));
        yield return ("command", Enumerable.Range(0, Commands).Select(_ => guest.Ask()).Order().ElementAt(Commands / 2));
        guest.Dispose();
    }

    /// <summary>Deletes one player, and adds another one so that the next round has as many.</summary>
    private static IEnumerable<(string What, double Milliseconds)> MeasureDeletion(string file, Kesh.Content.Storage storage, int round)
    {
        var calendar = new SteppedClock { Now = DateTimeOffset.UtcNow };
        using var accounts = new AccountStore(file);
        using var game = new GameServer(accounts, new CommandTable(), new PlayerRules(storage), calendar);
        var leaving = accounts.FindOrCreate(round == 0 ? "device 9" : $"successor {round}", static _ => throw new InvalidOperationException());
        var state = leaving.State;
        Deletion.Ask(leaving, calendar.Now);
        accounts.Save(leaving);
        calendar.Now += TimeSpan.FromDays(1);
        game.DeletePlayers(TimeSpan.Zero);
        calendar.Now += TimeSpan.FromDays(1);
        var clock = Stopwatch.StartNew();
        if (!game.DeletePlayers(TimeSpan.Zero))
        {
            throw new InvalidOperationException("The player wasn't deleted");
        }

        yield return ("deletion, which stops all commands", clock.Elapsed.TotalMilliseconds);
        accounts.FindOrCreate($"successor {round + 1}", uid =>
        {
            state["uid"] = (int)uid;
            return state;
        });
    }

    /// <summary>A game that is logged in over TCP.</summary>
    private sealed class Guest : IDisposable
    {
        private readonly Socket _socket = new(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        private readonly byte[] _buffer = new byte[65536];
        private readonly MessageReader _reader;
        private string _awaited = "";
        private int _asked;

        public Guest(EmbeddedServer server, HttpClient http, string device)
        {
            _reader = new MessageReader((bytes, length) =>
            {
                // The state that a command has changed follows in a message of its own, which doesn't count.
                var message = new Amf();
                message.Decode(bytes, length);
                _awaited = message.GetString("sq") == _awaited ? "" : _awaited;
            });
            var login = new Request(http).SendRequest(
                $"{server.AuthUrl}?action=Auth:auth", $$"""{"auth": {"mob": {"device_id": "{{device}}"} } }""", TimeSpan.FromMinutes(1));
            var session = Session.FromJson(login.GetAwaiter().GetResult());
            _socket.Connect("127.0.0.1", server.SocketPort);

            // Without the id of a new run, the server would take the commands for those of the previous round.
            Send(new Amf
            {
                ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{session.Uid}", ["key"] = session.Esrv!.Key,
                ["run"] = $"{Guid.NewGuid():N}",
            });
        }

        /// <summary>
        /// Sends a command that changes the player. Returns the time until the reply, in milliseconds.
        /// </summary>
        public double Ask()
        {
            var start = Stopwatch.GetTimestamp();
            _asked++;
            Send(new Amf { ["key"] = "k", ["value"] = $"{_asked}", ["sq"] = $"setValue;{_asked}", ["rc"] = "setValue" });
            return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        }

        public void Dispose() => _socket.Dispose();

        private void Send(Amf message)
        {
            _awaited = message.GetString("sq");
            _socket.Send(Frame.Build(message));
            while (_awaited.Length > 0)
            {
                _reader.ContinueRead(_buffer.AsSpan(0, _socket.Receive(_buffer)));
            }
        }
    }
}
