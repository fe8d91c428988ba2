/*
 * Checks over real loopback connections how the server's ports treat malformed data, crowds of
 * connections, slow senders, unusual host names and occupied ports. The constructor starts an
 * embedded server on a temporary content folder for each test case, and Dispose removes both;
 * tests that need small limits or a held-back answer open their own SocketDoor or WebDoor. The
 * tests look at connections from the client's side, in two ways. IsClosed waits for the next read
 * to finish, so it suits a connection on which a close or an answer is due. Poll returns at once,
 * so it suits one that should be open and silent.
 */
using System.Globalization;
using System.Net;
using System.Net.Sockets;
using System.Text;
using Kesh.Core.Amf3;
using Kesh.Net.Frames;
using Kesh.Net.Http;
using Kesh.Net.Login;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Web;

namespace Kesh.Server;

/// <summary>Tests the server's ports against strangers, invalid data and too many connections.</summary>
public sealed class DoorTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-").FullName;
    /// <summary>
    /// Field initializers run before the constructor's body, so this sink is there before the
    /// server starts. Dispose gives it up only after the server has stopped.
    /// </summary>
    private readonly IDisposable _quiet = Log.AddSink((_, _) => { });
    private readonly EmbeddedServer _server;

    public DoorTests()
    {
        Directory.CreateDirectory(Path.Combine(_folder, "content"));
        // Lies one level above the content folder, where a request for "c/../secret" would find it
        // if a path could lead out of that folder.
        File.WriteAllText(Path.Combine(_folder, "secret"), "secret");
        File.WriteAllText(Path.Combine(_folder, "content", "cards.amf"), "cards");
        // The options name no ports, so tests read the actual ones from the server's properties.
        _server = new EmbeddedServer(new ServerOptions { ContentFolder = Path.Combine(_folder, "content") });
    }

    public void Dispose()
    {
        // The server goes first because it uses the content folder, which is deleted last.
        _server.Dispose();
        _quiet.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    /// <summary>
    /// Each case is the hex form of the only bytes that the client sends. The client keeps its own
    /// side open, so an end of the connection can come only from the server.
    /// </summary>
    [Theory]
    [InlineData("FFFFFFFF")]
    [InlineData("474554202F20485454502F312E310D0A0D0A")]
    [InlineData("0000000107")]
    [InlineData("00000003090101")]
    [InlineData("7061636B00000010000000FF789C0300000000010000000000000000")]
    public async Task Invalid_data_closes_the_connection(string bytes)
    {
        using var client = new TcpClient();
        await client.ConnectAsync(IPAddress.Loopback, _server.SocketPort);
        await client.GetStream().WriteAsync(Convert.FromHexString(bytes));
        Assert.True(await IsClosed(client));
    }

    [Fact]
    public async Task Commands_before_the_login_close_the_connection()
    {
        using var client = new TcpClient();
        await client.ConnectAsync(IPAddress.Loopback, _server.SocketPort);
        // The frame is built in the same way as the logins in other tests and differs in its
        // command. The close must therefore come from the missing login and not from unreadable
        // data.
        await client.GetStream().WriteAsync(Frame.Build(new Amf { ["sq"] = "fp;1", ["rc"] = "fp" }));
        Assert.True(await IsClosed(client));
    }

    /// <summary>
    /// Strangers open many connections without logging in. When there are too many, the server closes the oldest of
    /// them, so that players can still connect.
    /// </summary>
    [Fact]
    public async Task The_oldest_connections_without_a_login_make_room_for_new_ones()
    {
        using var accounts = new AccountStore(null);
        using var game = new GameServer(accounts, new CommandTable(), new PlayerRules(new Content.Storage()), TimeProvider.System);
        // The test opens its own door because the limit is set when a door is created.
        using var sockets = new SocketDoor(game, IPAddress.Loopback, maxStrangers: 100);
        List<TcpClient> crowd = [];
        // With a limit of 100, 105 connections are five too many, so crowd[0] to crowd[4] must be
        // closed.
        for (var i = 0; i < 105; i++)
        {
            crowd.Add(new TcpClient());
            await crowd[^1].ConnectAsync(IPAddress.Loopback, sockets.Port);
        }

        foreach (var first in crowd[..5])
        {
            Assert.True(await IsClosed(first));
        }

        // The newest connection must still be usable. It has to send a login first, because
        // IsClosed returns false only when some answer arrives; on a silent connection it would
        // run into its time limit.
        await crowd[^1].GetStream().WriteAsync(Frame.Build(new Amf { ["sq"] = "auth;0", ["rc"] = "auth", ["cid"] = "1000", ["key"] = "" }));
        Assert.False(await IsClosed(crowd[^1]));
        crowd.ForEach(static client => client.Dispose());
    }

    /// <summary>After a restart of the server, all games log in within a second.</summary>
    [Fact]
    public async Task Hundreds_of_games_can_connect_at_once()
    {
        List<TcpClient> games = [];
        // All 240 connections are open before the first login is sent, so they all count as not
        // logged in at the same time. The server's default limit must leave room for them.
        for (var i = 0; i < 240; i++)
        {
            games.Add(new TcpClient());
            await games[^1].ConnectAsync(IPAddress.Loopback, _server.SocketPort);
        }

        foreach (var game in games)
        {
            await game.GetStream().WriteAsync(Frame.Build(new Amf { ["sq"] = "auth;0", ["rc"] = "auth", ["cid"] = "1000", ["key"] = "" }));
        }

        // Reads from all connections at once. False means that the server has sent something, so
        // each game must get an answer.
        Assert.All(await Task.WhenAll(games.Select(IsClosed)), Assert.False);
        games.ForEach(static game => game.Dispose());
    }

    /// <summary>
    /// A game may wait for an answer for a long time, for example while it polls for news. Its connection is silent
    /// then, but must stay open.
    /// </summary>
    [Fact]
    public async Task Idle_web_connections_make_room_for_new_ones_but_waiting_games_stay_connected()
    {
        // The first source completes when the handler has received the waiting game's request. The
        // second holds the answer back until the test sets it.
        var (asked, told) = (new TaskCompletionSource(), new TaskCompletionSource<WebAnswer>());
        using var web = new WebDoor(
            IPAddress.Loopback,
            request =>
            {
                if (request.Path != "/wait")
                {
                    return Task.FromResult(WebAnswer.NotFound);
                }

                // SetResult throws if it is called twice, so only one request for /wait may arrive
                // in this test.
                asked.SetResult();
                return told.Task;
            },
            mostConnections: 10);
        using var game = Request.CreateClient();
        var waiting = game.GetAsync($"{web.Address}/wait");
        // Without this, the crowd could arrive before the game's request, and the game would look
        // like one more idle connection.
        await asked.Task;
        List<TcpClient> crowd = [];
        for (var i = 0; i < 100; i++)
        {
            crowd.Add(new TcpClient());
            await crowd[^1].ConnectAsync(IPAddress.Loopback, new Uri(web.Address).Port);
            // By now 51 idle connections have been opened against a limit of 10. A new client must
            // still get its answer, which is NotFound for any path but /wait.
            if (i == 50)
            {
                using var newcomer = Request.CreateClient();
                Assert.Equal(HttpStatusCode.NotFound, (await newcomer.GetAsync(web.Address)).StatusCode);
            }
        }

        // The first 95 of the 100 idle connections must be closed and the last five stay open.
        // With the waiting game that makes six, which is within the limit of 10. IsClosed would
        // wait in vain on the last five, so they are checked separately.
        Assert.Equal(95, (await Task.WhenAll(crowd[..95].Select(IsClosed))).Count(static isClosed => isClosed));
        // Poll with a time of 0 doesn't wait. It returns true if data have arrived or the
        // connection has ended, so false means open and silent.
        Assert.All(crowd[95..], static late => Assert.False(late.Client.Poll(0, SelectMode.SelectRead)));
        // Forbidden differs from the handler's immediate NotFound, so this status shows that the
        // game got the answer that was held back.
        told.SetResult(WebAnswer.Forbidden);
        Assert.Equal(HttpStatusCode.Forbidden, (await waiting).StatusCode);
        crowd.ForEach(static client => client.Dispose());
    }

    /// <summary>
    /// One address opens many connections at once. The server must close these first, so that players at other
    /// addresses have time to send their request.
    /// </summary>
    [Fact]
    public async Task Many_connections_from_one_address_push_out_no_other_player()
    {
        Assert.SkipWhen(OperatingSystem.IsMacOS(), "It has only one address of its own");
        using var web = new WebDoor(IPAddress.Loopback, static _ => Task.FromResult(WebAnswer.NotFound), mostConnections: 10);
        using var accounts = new AccountStore(null);
        using var game = new GameServer(accounts, new CommandTable(), new PlayerRules(new Content.Storage()), TimeProvider.System);
        using var sockets = new SocketDoor(game, IPAddress.Loopback, maxStrangers: 100);
        // Runs the same scenario against both doors. The 105 connections exceed the limit of 10 at
        // the web door as well as that of 100 at the socket door.
        foreach (var port in (int[])[new Uri(web.Address).Port, sockets.Port])
        {
            // Port 0 lets the system choose a free port; only the address matters. The player
            // connects before the crowd and so has the oldest connection, which would be closed
            // first if age alone decided.
            using var player = new TcpClient(new IPEndPoint(IPAddress.Parse("127.0.0.2"), 0));
            await player.ConnectAsync(IPAddress.Loopback, port);
            List<TcpClient> crowd = [];
            for (var i = 0; i < 105; i++)
            {
                crowd.Add(new TcpClient());
                await crowd[^1].ConnectAsync(IPAddress.Loopback, port);
            }

            // Waiting for this close makes sure that the server has already begun to push
            // connections out when the player's connection is checked.
            Assert.True(await IsClosed(crowd[0]));
            Assert.False(player.Client.Poll(0, SelectMode.SelectRead));
            crowd.ForEach(static client => client.Dispose());
        }
    }

    /// <summary>
    /// One address polls on all connections. The server must give up one of these for each new player, and leave other
    /// players' polls alone.
    /// </summary>
    [Fact]
    public async Task Many_waiting_connections_from_one_address_keep_no_other_player_out()
    {
        Assert.SkipWhen(OperatingSystem.IsMacOS(), "It has only one address of its own");
        const int Most = 10;
        // The semaphore counts the requests that have reached the handler, and Ask takes one count
        // for each request it sends. All requests for /wait share one answer, which the test sets
        // at the end.
        var (asked, told) = (new SemaphoreSlim(0), new TaskCompletionSource<WebAnswer>());
        using var web = new WebDoor(
            IPAddress.Loopback,
            request =>
            {
                asked.Release();
                return request.Path == "/wait" ? told.Task : Task.FromResult(WebAnswer.NotFound);
            },
            mostConnections: Most);
        using var player = await Open("127.0.0.2", "wait");
        List<TcpClient> crowd = [];
        // The player and nine connections from one address fill all 10 places, and each of them is
        // waiting for an answer, so none is idle.
        for (var i = 0; i < Most - 1; i++)
        {
            crowd.Add(await Open("127.0.0.3", "wait"));
        }

        // Both newcomers are still idle when the second one connects.
        List<TcpClient> newcomers = [await Connect("127.0.0.4"), await Connect("127.0.0.5")];
        // The path "store" is answered at once with NotFound, so IsClosed returns false as soon as
        // the first bytes of that answer arrive.
        foreach (var newcomer in newcomers)
        {
            await Ask(newcomer, "store");
            Assert.False(await IsClosed(newcomer));
        }

        // Two newcomers cost the crowd its two oldest polls. The player, the other seven of the
        // crowd and the newcomers make 10 again.
        Assert.True(await IsClosed(crowd[0]));
        Assert.True(await IsClosed(crowd[1]));
        Assert.All([player, .. crowd[2..]], static waiting => Assert.False(waiting.Client.Poll(0, SelectMode.SelectRead)));
        told.SetResult(WebAnswer.Forbidden);
        // The answer that was just set must reach the player, which shows that its poll was still
        // alive and not merely silent.
        Assert.False(await IsClosed(player));
        newcomers.Concat(crowd).ToList().ForEach(static client => client.Dispose());

        async Task<TcpClient> Open(string address, string path)
        {
            var client = await Connect(address);
            await Ask(client, path);
            return client;
        }

        async Task<TcpClient> Connect(string address)
        {
            // Binds the client to the given address before it connects, because the server tells
            // players apart by their source address.
            var client = new TcpClient(new IPEndPoint(IPAddress.Parse(address), 0));
            await client.ConnectAsync(IPAddress.Loopback, new Uri(web.Address).Port);
            return client;
        }

        async Task Ask(TcpClient client, string path)
        {
            await client.GetStream().WriteAsync(Encoding.ASCII.GetBytes($"GET /{path} HTTP/1.1\r\nHost: {new Uri(web.Address).Authority}\r\n\r\n"));
            // Returns only when the handler has the request, so that a connection opened with
            // "wait" is certainly waiting before the next step. WaitAsync returns false after a
            // minute, which fails the test instead of blocking it.
            Assert.True(await asked.WaitAsync(TimeSpan.FromMinutes(1)));
        }
    }

    /// <summary>
    /// After a crash of the server, games try to connect again. The new server must be able to open the same port
    /// anyway.
    /// </summary>
    /// <remarks>
    /// The environment variable KESH_STARTS sets how many times the server starts, for example KESH_STARTS=50.
    /// </remarks>
    [Fact]
    public async Task A_server_can_start_while_games_try_to_connect()
    {
        // The port must be read while the server still runs, because the later servers have to
        // open the same one. The tasks below share isOver, hence the volatile reads and writes.
        var (port, isOver) = (new Uri(_server.WebAddress).Port, false);
        _server.Dispose();
        var games = Enumerable.Range(0, 6).Select(_ => Task.Run(async () =>
        {
            while (!Volatile.Read(ref isOver))
            {
                using var game = Request.CreateClient();
                // The continuation ignores how the request ended. A refused or broken connection
                // is normal between two starts and must not end the loop.
                await game.GetAsync($"http://127.0.0.1:{port}/store").ContinueWith(static _ => { }, TaskScheduler.Default);
            }
        })).ToArray();
        var starts = int.Parse(Environment.GetEnvironmentVariable("KESH_STARTS") ?? "10", CultureInfo.InvariantCulture);
        for (var i = 0; i < starts; i++)
        {
            // Each server is disposed at the end of its round, so the next one has to open the
            // same port right away, while the games are still trying to connect.
            using var server = new EmbeddedServer(new ServerOptions { ContentFolder = Path.Combine(_folder, "content"), WebPort = port });
            using var player = Request.CreateClient();
            Assert.Equal(HttpStatusCode.OK, (await player.GetAsync($"{server.WebAddress}/store")).StatusCode);
        }

        Volatile.Write(ref isOver, true);
        await Task.WhenAll(games);
    }

    /// <summary>
    /// The running server holds its three ports. Each case asks for just one of them, so the
    /// message must name that port and its protocol.
    /// </summary>
    [Fact]
    public void The_error_names_a_port_that_another_program_is_using()
    {
        var (web, socket, room) = (new Uri(_server.WebAddress).Port, _server.SocketPort, _server.RoomPort);
        var options = new ServerOptions { ContentFolder = Path.Combine(_folder, "content") };
        AssertNamed(options with { WebPort = web }, $"TCP port {web}");
        AssertNamed(options with { SocketPort = socket }, $"TCP port {socket}");
        AssertNamed(options with { RoomPort = room }, $"UDP port {room}");

        static void AssertNamed(ServerOptions options, string port) =>
            Assert.Contains(port, Assert.Throws<PortTakenException>(() => new EmbeddedServer(options)).Message);
    }

    /// <summary>Data that arrives slowly must not keep a connection open forever.</summary>
    [Fact]
    public async Task A_client_that_sends_slowly_is_disconnected_at_the_time_limit()
    {
        var limit = TimeSpan.FromSeconds(0.5);
        using var accounts = new AccountStore(null);
        using var game = new GameServer(accounts, new CommandTable(), new PlayerRules(new Content.Storage()), TimeProvider.System);
        using var sockets = new SocketDoor(game, IPAddress.Loopback, loginLimit: limit);
        using var web = new WebDoor(IPAddress.Loopback, static _ => Task.FromResult(WebAnswer.NotFound), bodyLimit: limit);
        // Drip adds at most 2000 bytes, fewer than the 4096 announced here or the 90000 below.
        // Neither message can become complete, so the server can't end the wait by finishing it.
        await Drip(sockets.Port, "\0\0\u0010\0"); // Announces a message of 4096 bytes.
        await Drip(new Uri(web.Address).Port, $"POST / HTTP/1.1\r\nHost: {new Uri(web.Address).Authority}\r\nContent-Length: 90000\r\n\r\n");

        static async Task Drip(int port, string begin)
        {
            using var client = new TcpClient();
            await client.ConnectAsync(IPAddress.Loopback, port);
            // Gets the stream before writing, because the client no longer returns it after a failed write.
            var stream = client.GetStream();
            await stream.WriteAsync(Encoding.ASCII.GetBytes(begin));
            // The read starts before the slow writes and runs beside them. Its completion is what
            // ends the loop.
            var end = IsClosed(client);
            for (var i = 0; !end.IsCompleted; i++)
            {
                // With a pause of 10 ms in each round, 2000 rounds take at least 20 seconds, far
                // more than the limit of half a second.
                Assert.True(i < 2000);
                try
                {
                    await stream.WriteAsync(new byte[1]);
                }
                catch (IOException)
                {
                    // The server has just closed the connection.
                }

                await Task.Delay(10);
            }

            // The task has completed by now. Awaiting it passes on an exception if it ended with
            // one.
            await end;
        }
    }

    /// <summary>
    /// The texts include their JSON quotes. One holds the JSON escape of half a surrogate pair,
    /// which is no character by itself. The other holds U+00FF, which becomes the single byte FF,
    /// and that byte never occurs in UTF-8.
    /// </summary>
    [Theory]
    [InlineData("Auth:auth", @"""\ud800""")]
    [InlineData("Auth:auth", "\"\u00ff\"")]
    [InlineData("Auth:connectSocnet", @"""\ud800""")]
    [InlineData("Auth:connectSocnet", "\"\u00ff\"")]
    [InlineData("Brennic:find", "\"\u00ff\"")]
    public async Task Invalid_characters_are_answered_as_a_bad_request(string action, string text)
    {
        using var client = Request.CreateClient();
        // Latin1 writes U+00FF as one byte, while UTF-8 would turn it into a valid pair of bytes.
        // The text stands in both fields, so one body serves all the actions. The spaces keep the
        // closing braces apart, because two in a row would end an interpolation here.
        var body = Encoding.Latin1.GetBytes($$"""{"access_token":{{text}},"auth":{"mob":{"device_id":{{text}} } } }""");
        using var answer = await client.PostAsync($"{_server.AuthUrl}?action={action}", new ByteArrayContent(body));
        Assert.Equal(HttpStatusCode.BadRequest, answer.StatusCode);
    }

    /// <summary>
    /// The cases with "secret" aim at the file above the content folder, with plain dots and with
    /// an encoded slash (%2F) or encoded dots (%2E), so a check before decoding alone wouldn't do.
    /// In "c//etc/passwd" the rest after "c/" is an absolute path, which Path.Combine would use in
    /// place of the folder.
    /// </summary>
    [Theory]
    [InlineData("c/cards.amf", 200)]
    [InlineData("//c/cards.amf?v=1", 200)]
    [InlineData("store", 200)]
    [InlineData("next", 200)]
    [InlineData("meet/yard", 200)]
    [InlineData("meet/nobody", 404)]
    [InlineData("c/../secret", 404)]
    [InlineData("c/..%2Fsecret", 404)]
    [InlineData("c/%2E%2E/secret", 404)]
    [InlineData("c//etc/passwd", 404)]
    [InlineData("c/%00", 400)]
    [InlineData("lp/0000", 403)]
    [InlineData("api/client.php?action=Auth:auth", 400)]
    public async Task Web_requests_get_the_right_status_and_cannot_leave_the_content_folder(string path, int status)
    {
        // Sends the request as text. An HTTP client would change a path such as "../".
        using var client = new TcpClient();
        var address = new Uri(_server.WebAddress);
        await client.ConnectAsync(address.Host, address.Port);
        // The body "[" fits the announced length of 1 but is unfinished JSON, so the login action
        // in the last case gets nothing it can read.
        var request = $"POST /{path} HTTP/1.1\r\nHost: {address.Authority}\r\nContent-Length: 1\r\nConnection: close\r\n\r\n[";
        await client.GetStream().WriteAsync(Encoding.ASCII.GetBytes(request));
        using var reader = new StreamReader(client.GetStream());
        Assert.StartsWith($"HTTP/1.1 {status}", await reader.ReadLineAsync());
    }

    /// <summary>
    /// A web page can make its own host name lead to this machine, and then send requests to the server. It must not be
    /// able to read the answers that are meant for the player.
    /// </summary>
    [Theory]
    [InlineData("127.0.0.1:7070", "127.0.0.1:7070", "http://127.0.0.1:7070")]
    [InlineData("localhost:8080", "127.0.0.1:7070", "http://localhost:8080")]
    [InlineData("[::1]:8080", "127.0.0.1:7070", "http://[::1]:8080")]
    [InlineData("", "127.0.0.1:7070", "http://127.0.0.1:7070")]
    [InlineData("kesh.example:7070", "127.0.0.1:7070", null)]
    [InlineData("127.0.0.1.example", "127.0.0.1:7070", null)]
    [InlineData("192.168.1.5:7070", "127.0.0.1:7070", null)]
    [InlineData("kesh.example:8080", "192.168.1.5:7070", "http://kesh.example:8080")]
    [InlineData("203.0.113.9", "192.168.1.5:7070", "http://203.0.113.9")]
    [InlineData("kesh.example/path", "192.168.1.5:7070", null)]
    [InlineData("kesh.example\\path", "192.168.1.5:7070", null)]
    [InlineData("kesh.example?query", "192.168.1.5:7070", null)]
    [InlineData("kesh.example#part", "192.168.1.5:7070", null)]
    [InlineData("name@kesh.example", "192.168.1.5:7070", null)]
    [InlineData("kesh.example:http", "192.168.1.5:7070", null)]
    [InlineData("\"kesh.example\"", "192.168.1.5:7070", null)]
    public void Only_an_allowed_host_in_a_request_becomes_the_servers_address(string host, string local, string? address) =>
        Assert.Equal(address, WebDoor.ReadAddress(host, IPEndPoint.Parse(local))?.OriginalString);

    /// <summary>
    /// A router may forward requests to this machine, so the machine doesn't know the address under which games reach
    /// it. The answer therefore uses the address from the request.
    /// </summary>
    [Fact]
    public async Task The_login_answer_contains_the_address_by_which_the_game_reached_the_server()
    {
        using var client = Request.CreateClient();
        // Changes only the header. The connection still goes to the server's real address, as it
        // would behind a router that forwards port 8080.
        client.DefaultRequestHeaders.Host = "localhost:8080";
        using var answer = await client.PostAsync(
            $"{_server.AuthUrl}?action=Auth:auth", new StringContent("""{"auth":{"mob":{"device_id":"somebody"}}}"""));
        var session = Session.FromJson(await answer.Content.ReadAsStringAsync());
        // The socket address takes just the host name from the header and keeps the server's own
        // socket port. The web addresses below keep the header's port 8080 as well.
        Assert.Equal(("localhost", _server.SocketPort), (session.Esrv!.Host, (int)session.Esrv.Port));
        Assert.Equal("http://localhost:8080/lp", session.Esrv.Http!.OriginalString);
        Assert.Equal("http://localhost:8080/c/", session.Content!.ContentUrl!.OriginalString);
        Assert.Equal("http://localhost:8080", session.Content.ServerUrl!.OriginalString);
    }

    /// <summary>
    /// Games compare the time to find out whether they have to download. The version shows the server which content
    /// they have. A build packs the content again even while a server uses the folder.
    /// </summary>
    [Fact]
    public async Task Each_login_answer_names_the_time_of_the_content_and_a_version_that_only_new_content_changes()
    {
        var versions = new List<string>();
        // The second and third steps must give the same version, because the third writes "a" to
        // the English file again and changes only its time. The other steps bring new content, so
        // five answers have four versions. The time in each step is also the latest of all
        // manifests so far, which is the one the answer must name.
        foreach (var (language, text, time) in ((string, string, long)[])[
            ("en", "a", 1_900_000_000), ("ru", "b", 1_900_000_000), ("en", "a", 1_900_000_100), ("ru", "c", 1_900_000_100), ("en", "b", 1_900_000_200)])
        {
            var manifest = Path.Combine(_folder, "content", $"config_{language}.amf");
            File.WriteAllText(manifest, text);
            // Writing the file sets its time to now, so the wanted time has to be set afterwards.
            // The same server answers in all rounds and must notice the change without a restart.
            File.SetLastWriteTimeUtc(manifest, DateTimeOffset.FromUnixTimeSeconds(time).UtcDateTime);
            using var client = Request.CreateClient();
            using var answer = await client.PostAsync(
                $"{_server.AuthUrl}?action=Auth:auth", new StringContent("""{"auth":{"mob":{"device_id":"somebody"}}}"""));
            var session = Session.FromJson(await answer.Content.ReadAsStringAsync());
            Assert.Equal(time, session.Content!.BuildTs);
            versions.Add(session.Esrv!.Tag!);
        }

        Assert.Equal(versions[1], versions[2]);
        Assert.Equal(4, versions.Distinct().Count());
    }

    /// <summary>
    /// Both cases connect to the same local address and differ only in the Host header, so the
    /// header alone decides between 200 and 400.
    /// </summary>
    [Theory]
    [InlineData("localhost", 200)]
    [InlineData("kesh.example", 400)]
    public async Task A_server_for_this_machine_only_refuses_requests_with_other_host_names(string host, int status)
    {
        using var client = Request.CreateClient();
        client.DefaultRequestHeaders.Host = host;
        using var answer = await client.GetAsync($"{_server.WebAddress}/store");
        Assert.Equal(status, (int)answer.StatusCode);
    }

    /// <summary>Waits until the server closes the connection. Returns false if it sends something instead.</summary>
    private static async Task<bool> IsClosed(TcpClient client)
    {
        try
        {
            // A read of 0 bytes means that the server has ended the connection; otherwise up to 10
            // bytes are consumed and the result is false. If nothing happens for two minutes,
            // WaitAsync throws a TimeoutException, which isn't caught here and fails the test.
            return await client.GetStream().ReadAsync(new byte[10]).AsTask().WaitAsync(TimeSpan.FromMinutes(2)) == 0;
        }
        catch (IOException)
        {
            // A connection that is reset makes the read fail instead of returning 0. That counts
            // as closed too.
            return true;
        }
    }
}
