/*
 * Starts a server inside this process on an empty temporary folder and prints how much it can do.
 * Run first times the server's start, then lets Measure send commands one by one over a socket,
 * and then lets Poll send a crowd's commands over HTTP, once for each crowd size. These steps run
 * one after the other on the same server, because each reads the processor time of the whole
 * process, and overlapping work would be counted in the wrong figure.
 */
using System.Diagnostics;
using System.Net.Sockets;
using Kesh.Core.Amf3;
using Kesh.Net.Frames;
using Kesh.Net.Http;
using Kesh.Net.Login;
using Kesh.Runtime;
using Kesh.Server;

namespace Kesh.Benchmarks.Net;

/// <summary>
/// Measures how many commands the server can handle, and how much work it has with players who only poll for news. A
/// player in a large crowd should cause no more work than one in a small crowd.
/// </summary>
/// <remarks>
/// A single player sends the commands over TCP, each after the reply to the previous one. Each command writes to the
/// database. The players who poll use HTTP.
/// </remarks>
internal static class ServerMeasure
{
    private const int Commands = 5000;
    private const int PollingRounds = 5;
    private static readonly int[] Crowds = [300, 3000];

    public static void Run()
    {
        using var quiet = Log.AddSink((_, _) => { });
        var folder = Directory.CreateTempSubdirectory("kesh-").FullName;
        var content = Path.Combine(AppContext.BaseDirectory, "content");
        var start = Stopwatch.StartNew();
        // The block ends the server's life before the folder is deleted, because its data file
        // lies in that folder.
        using (var server = new EmbeddedServer(new ServerOptions { ContentFolder = content, DataFile = Path.Combine(folder, "players.db") }))
        {
            Console.WriteLine($"The server is ready {start.ElapsedMilliseconds} ms after a first start");
            Measure(server);
            foreach (var players in Crowds)
            {
                Poll(server, players).GetAwaiter().GetResult();
            }
        }

        PatientFile.DeleteFolder(folder);
    }

    private static void Measure(EmbeddedServer server)
    {
        using var http = Request.CreateClient();
        var login = new Request(http).SendRequest(
            $"{server.AuthUrl}?action=Auth:auth", """{"auth": {"mob": {"device_id": "bench"}}}""", TimeSpan.FromSeconds(5));
        var session = Session.FromJson(login.GetAwaiter().GetResult());
        using var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        socket.Connect("127.0.0.1", server.SocketPort);
        // The reader raises this count for each complete message, and Ask watches it to notice a
        // reply.
        var heard = 0;
        var reader = new MessageReader((_, _) => heard++);
        var buffer = new byte[65536];
        Ask(new Amf { ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{session.Uid}", ["key"] = session.Esrv!.Key });

        // Both clocks start after the login, so that only the setValue commands count.
        var processor = Process.GetCurrentProcess().TotalProcessorTime;
        var clock = Stopwatch.StartNew();
        for (var i = 1; i <= Commands; i++)
        {
            Ask(new Amf { ["key"] = "k", ["value"] = $"{i}", ["sq"] = $"setValue;{i}", ["rc"] = "setValue" });
        }

        // Processor time gives the second rate and elapsed time the first: 5000 commands in 2 s
        // that use 2.5 s of processor time print 2,500 and 2,000.
        var used = Process.GetCurrentProcess().TotalProcessorTime - processor;
        Console.WriteLine(
            $"{Commands / clock.Elapsed.TotalSeconds:N0} commands a second, " +
            $"{Commands / used.TotalSeconds:N0} for each second of one core, client included");

        // Sends a message and blocks until the reader has completed at least one more. TCP may
        // deliver a reply in pieces, so one Receive isn't always enough.
        void Ask(Amf message)
        {
            socket.Send(Frame.Build(message));
            for (var before = heard; heard == before;)
            {
                reader.ContinueRead(buffer.AsSpan(0, socket.Receive(buffer)));
            }
        }
    }

    private static async Task Poll(EmbeddedServer server, int players)
    {
        using var http = Request.CreateClient();
        var crowd = new ParallelOptions { MaxDegreeOfParallelism = 50 };
        // Each task writes only its own element, and does so before its first Ask reads it, so no
        // lock is needed.
        var doors = new string[players];
        await Parallel.ForAsync(0, players, crowd, async (i, _) =>
        {
            // The crowd's size is part of the device id, so 300-7 and 3000-7 are different
            // devices. The spaces between the last braces keep two of them from ending an
            // interpolation.
            var login = await new Request(http).SendRequest(
                $"{server.AuthUrl}?action=Auth:auth", $$"""{"auth": {"mob": {"device_id": "{{players}}-{{i}}"} } }""", TimeSpan.FromMinutes(5));
            var session = Session.FromJson(login);
            doors[i] = $"{session.Esrv!.Http}/{session.Esrv.Key}";
            await Ask(i, new Amf { ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{session.Uid}", ["key"] = session.Esrv.Key });
        });
        var processor = Process.GetCurrentProcess().TotalProcessorTime;
        for (var round = 1; round <= PollingRounds; round++)
        {
            // A round ends only when the whole crowd has its answers, so no player has two polls
            // under way.
            await Parallel.ForAsync(0, players, crowd, async (i, _) => await Ask(i, new Amf { ["sq"] = $"fp;{round}", ["rc"] = "fp" }));
        }

        var used = Process.GetCurrentProcess().TotalProcessorTime - processor;
        Console.WriteLine(
            $"{players} players who poll: {used.TotalMilliseconds / players / PollingRounds:F2} ms of one core for each command, client included");

        // Posts the message and then an empty body, so the time printed for a command covers two
        // requests. A status that isn't a success throws and ends the measurement.
        async Task Ask(int player, Amf message)
        {
            (await http.PostAsync(doors[player], new ByteArrayContent(message.Encode()))).EnsureSuccessStatusCode();
            (await http.PostAsync(doors[player], new ByteArrayContent([]))).EnsureSuccessStatusCode();
        }
    }
}
