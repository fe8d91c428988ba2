/*
 * Sends real HTTP requests through Request to a WebDoor on the loopback address and checks what
 * arrives, what comes back and how failures are reported. The server's handler records each
 * request in _requests, then picks its behaviour by the action in the query: hang, fail with 500,
 * or answer. xUnit creates a new instance for each test case, so every case has its own server,
 * client and empty list. The proxy test also changes HttpClient.DefaultProxy, which the whole
 * process shares.
 */
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using System.Text;
using System.Text.Json.Nodes;
using Kesh.Net.Http;
using Kesh.Server.Web;

namespace Kesh.Net;

public sealed class RequestTests : IDisposable
{
    private readonly HttpClient _client = Request.CreateClient();
    private readonly WebDoor _server;
    private readonly List<string> _requests = [];

    private static IEnumerable<IPAddress> OwnAddresses => NetworkInterface.GetAllNetworkInterfaces()
        .Where(static network => network.OperationalStatus == OperationalStatus.Up)
        .SelectMany(static network => network.GetIPProperties().UnicastAddresses).Select(static place => place.Address);

    /// <summary>A request that waits long enough for a reply on a busy machine.</summary>
    private Request Patient => new(_client) { LeastPatience = TimeSpan.FromMinutes(2) };

    public RequestTests() => _server = new WebDoor(IPAddress.Loopback, async request =>
    {
        var query = request.Query.AllKeys.Select(key => $"{key}={request.Query[key]}");
        // Recorded before the switch, so requests that hang or fail are in the list too.
        _requests.Add($"{request.Method} {request.Path} {string.Join(' ', query)} {Encoding.UTF8.GetString(request.Body)}");
        switch (request.Query["action"])
        {
            case "slow":
                // Never completes, so the request can end only from the client's side, by its
                // timeout.
                await Task.Delay(Timeout.Infinite);
                break;
            case "fail":
                return new WebAnswer(500, "application/json", "{}"u8.ToArray());
        }

        return WebAnswer.Json("answer");
    });

    public void Dispose()
    {
        _server.Dispose();
        _client.Dispose();
    }

    [Fact]
    public async Task A_requests_data_goes_into_the_address_or_into_the_body()
    {
        var data = new JsonObject { ["league"] = 3, ["name"] = "a&b" };
        var request = Patient;
        Assert.Equal("answer", await request.MakeCustomRequest("Rating:users", _server.Address, data, json: true, post: false));
        await request.MakeCustomRequest("User:wipe", _server.Address, data, json: false, post: true);
        // Both calls arrive as POST; the post argument decides whether the data goes into the
        // body. The first line ends with a space because the handler puts one before the body,
        // which is empty there. The & in the name must be escaped in the address, or it would
        // split the value in two.
        Assert.Equal(
            [
                """POST /api/client.php format=json action=Rating:users data[league]=3 data[name]="a&b" """,
                """POST /api/client.php action=User:wipe {"league":3,"name":"a\u0026b"}""",
            ],
            _requests);
    }

    /// <summary>
    /// With "fail" a reply arrives, so the transport's code is Ok and the status is 500. With
    /// "slow" no reply arrives within 300 ms, so the status stays 0.
    /// </summary>
    [Theory]
    [InlineData("fail", 120_000, "error code: Ok status: 500")]
    [InlineData("slow", 300, "error code: OperationTimedOut status: 0")]
    public async Task A_failed_request_says_what_happened(string action, int patience, string expected)
    {
        // Uses a plain Request, as the two minutes of Patient would defeat the short timeout. The
        // key in the address must not show up in the message.
        var error = await Assert.ThrowsAsync<HttpRequestFailed>(() => new Request(_client).SendRequest(
            $"{_server.Address}/api/client.php?action={action}&data[key]=SECRET", "", TimeSpan.FromMilliseconds(patience)));
        Assert.Contains(expected, error.Message);
        Assert.DoesNotContain("SECRET", error.Message);
    }

    [Fact]
    public async Task A_request_to_an_unreachable_address_fails()
    {
        var error = await Assert.ThrowsAsync<HttpRequestFailed>(() => Patient.DownloadFile("http://127.0.0.1:1/x"));
        Assert.Equal("Download file http://127.0.0.1:1/x error reason: CouldNotConnect status: 0", error.Message);
        // Text that isn't an address must give the same exception type as a failed connection, so
        // callers need to catch just one.
        await Assert.ThrowsAsync<HttpRequestFailed>(() => Patient.SendRequest("no address", "", TimeSpan.FromSeconds(1)));
    }

    [Fact]
    public async Task The_systems_proxy_gets_all_requests_except_those_to_this_machine()
    {
        // The client already exists here, and the proxy changes again after it has sent requests.
        // The test therefore passes only if later requests use the new default.
        var usual = HttpClient.DefaultProxy;
        try
        {
            // Nothing is expected to listen on port 1, so an answer proves that the request went
            // around the proxy.
            HttpClient.DefaultProxy = new WebProxy("http://127.0.0.1:1");
            foreach (var host in (string[])["127.0.0.1", "localhost"])
            {
                var address = new UriBuilder(_server.Address) { Host = host }.Uri.AbsoluteUri;
                Assert.Equal("answer", await Patient.SendRequest(address, "", TimeSpan.Zero));
            }

            // Players who host a server for others join it by its address in the network.
            foreach (var address in OwnAddresses.Where(static ip => ip.AddressFamily == AddressFamily.InterNetwork))
            {
                using var host = new WebDoor(address, static _ => Task.FromResult(WebAnswer.Json("host")));
                Assert.Equal("host", await Patient.SendRequest(host.Address, "", TimeSpan.Zero));
            }

            // The test's server takes the place of the proxy. It refuses requests for other hosts.
            HttpClient.DefaultProxy = new WebProxy(_server.Address);
            var error = await Assert.ThrowsAsync<HttpRequestFailed>(() => Patient.DownloadFile("http://kesh.example/x"));
            // A status proves that the request reached the test's server; without a connection it
            // would be 0.
            Assert.Contains("status: 400", error.Message);
        }
        finally
        {
            HttpClient.DefaultProxy = usual;
        }
    }

    [Fact]
    public void A_machine_knows_its_own_addresses_and_names()
    {
        // IPEndPoint writes IPv6 addresses in brackets, as a URI needs them.
        string[] own = [.. OwnAddresses.Select(static ip => new IPEndPoint(ip, 7070).ToString()), $"{Dns.GetHostName().ToUpperInvariant()}:7070", "[::1]:7070"];
        Assert.All(own, static host => Assert.True(ThisMachine.IsAt(new Uri($"http://{host}"))));
        // These two addresses are from ranges reserved for documentation, so no machine should
        // have them.
        Assert.All(["198.51.100.1", "[2001:db8::1]", "kesh.example"], static host => Assert.False(ThisMachine.IsAt(new Uri($"http://{host}:7070"))));
    }

    [Fact]
    public async Task A_file_is_downloaded_to_disk()
    {
        // Creates an empty file, so the download has to write over an existing one.
        var path = Path.GetTempFileName();
        await new Request(_client).DownloadFile($"{_server.Address}/x", path, progress: null);
        Assert.Equal("answer", await File.ReadAllTextAsync(path));
        File.Delete(path);
    }
}
