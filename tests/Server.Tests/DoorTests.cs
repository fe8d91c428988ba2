using System.Net;
using System.Net.Sockets;
using System.Text;
using Kesh.Core.Amf3;
using Kesh.Net.Frames;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Web;

namespace Kesh.Server;

/// <summary>Strangers at the doors.</summary>
public sealed class DoorTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-").FullName;
    private readonly IDisposable _quiet = Log.AddSink((_, _) => { });
    private readonly EmbeddedServer _server;

    public DoorTests()
    {
        Directory.CreateDirectory(Path.Combine(_folder, "content"));
        File.WriteAllText(Path.Combine(_folder, "secret"), "secret");
        File.WriteAllText(Path.Combine(_folder, "content", "cards.amf"), "cards");
        _server = new EmbeddedServer(new ServerOptions { ContentFolder = Path.Combine(_folder, "content") });
    }

    public void Dispose()
    {
        _server.Dispose();
        _quiet.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    [Theory]
    [InlineData("FFFFFFFF")]
    [InlineData("474554202F20485454502F312E310D0A0D0A")]
    [InlineData("0000000107")]
    [InlineData("00000003090101")]
    [InlineData("7061636B00000010000000FF789C0300000000010000000000000000")]
    public async Task Nonsense_closes_the_connection(string bytes)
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
        await client.GetStream().WriteAsync(Frame.Build(new Amf { ["sq"] = "fp;1", ["rc"] = "fp" }));
        Assert.True(await IsClosed(client));
    }

    /// <summary>Strangers keep nobody out: with too many of them the oldest go.</summary>
    [Fact]
    public async Task A_crowd_that_doesn_t_log_in_makes_room_for_who_comes_last()
    {
        List<TcpClient> crowd = [];
        for (var i = 0; i < 105; i++)
        {
            crowd.Add(new TcpClient());
            await crowd[^1].ConnectAsync(IPAddress.Loopback, _server.SocketPort);
        }

        foreach (var first in crowd[..5])
        {
            Assert.True(await IsClosed(first));
        }

        await crowd[^1].GetStream().WriteAsync(Frame.Build(new Amf { ["sq"] = "auth;0", ["rc"] = "auth", ["cid"] = "1000", ["key"] = "" }));
        Assert.False(await IsClosed(crowd[^1]));
        crowd.ForEach(static client => client.Dispose());
    }

    /// <summary>They could go on for ever.</summary>
    [Fact]
    public async Task Who_speaks_slowly_has_no_more_time_than_others()
    {
        var limit = TimeSpan.FromSeconds(0.5);
        using var accounts = new AccountStore(null);
        using var game = new GameServer(accounts, new CommandTable(), new PlayerRules(new Content.Storage()), TimeProvider.System);
        using var sockets = new SocketDoor(game, IPAddress.Loopback, limit);
        using var web = new WebDoor(IPAddress.Loopback, static (_, _) => Task.FromResult(WebAnswer.NotFound), bodyLimit: limit);
        await Drip(sockets.Port, "");
        await Drip(new Uri(web.Address).Port, $"POST / HTTP/1.1\r\nHost: {new Uri(web.Address).Authority}\r\nContent-Length: 90000\r\n\r\n");

        static async Task Drip(int port, string begin)
        {
            using var client = new TcpClient();
            await client.ConnectAsync(IPAddress.Loopback, port);
            // Taken once: a client whose write has failed gives it out no more.
            var stream = client.GetStream();
            await stream.WriteAsync(Encoding.ASCII.GetBytes(begin));
            var end = IsClosed(client);
            for (var i = 0; !end.IsCompleted; i++)
            {
                Assert.True(i < 2000);
                try
                {
                    await stream.WriteAsync(new byte[1]);
                }
                catch (IOException)
                {
                    // Closed just now.
                }

                await Task.Delay(10);
            }

            await end;
        }
    }

    [Theory]
    [InlineData("Auth:auth", @"""\ud800""")]
    [InlineData("Auth:auth", "\"\u00ff\"")]
    [InlineData("Auth:connectSocnet", @"""\ud800""")]
    [InlineData("Auth:connectSocnet", "\"\u00ff\"")]
    [InlineData("Brennic:find", "\"\u00ff\"")]
    public async Task Letters_that_are_none_are_a_bad_request(string action, string text)
    {
        using var client = new HttpClient();
        var body = Encoding.Latin1.GetBytes($$"""{"access_token":{{text}},"auth":{"mob":{"device_id":{{text}} } } }""");
        using var answer = await client.PostAsync($"{_server.AuthUrl}?action={action}", new ByteArrayContent(body));
        Assert.Equal(HttpStatusCode.BadRequest, answer.StatusCode);
    }

    [Theory]
    [InlineData("c/cards.amf", 200)]
    [InlineData("//c/cards.amf?v=1", 200)]
    [InlineData("store", 200)]
    [InlineData("meet/yard", 200)]
    [InlineData("meet/nobody", 404)]
    [InlineData("c/../secret", 404)]
    [InlineData("c/..%2Fsecret", 404)]
    [InlineData("c/%2E%2E/secret", 404)]
    [InlineData("c//etc/passwd", 404)]
    [InlineData("c/%00", 404)]
    [InlineData("lp/0000", 403)]
    [InlineData("api/client.php?action=Auth:auth", 400)]
    public async Task Web_requests(string path, int status)
    {
        // Written by hand, since a client would tidy the path up.
        using var client = new TcpClient();
        var address = new Uri(_server.WebAddress);
        await client.ConnectAsync(address.Host, address.Port);
        var request = $"POST /{path} HTTP/1.1\r\nHost: {address.Authority}\r\nContent-Length: 1\r\nConnection: close\r\n\r\n[";
        await client.GetStream().WriteAsync(Encoding.ASCII.GetBytes(request));
        using var reader = new StreamReader(client.GetStream());
        Assert.StartsWith($"HTTP/1.1 {status}", await reader.ReadLineAsync());
    }

    /// <summary>Or it says something.</summary>
    private static async Task<bool> IsClosed(TcpClient client)
    {
        try
        {
            return await client.GetStream().ReadAsync(new byte[10]).AsTask().WaitAsync(TimeSpan.FromMinutes(2)) == 0;
        }
        catch (IOException)
        {
            return true;
        }
    }
}
