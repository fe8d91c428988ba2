using System.Net;
using System.Net.Sockets;
using System.Text;
using Kesh.Core.Amf3;
using Kesh.Net.Frames;
using Kesh.Runtime;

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
        Assert.Equal(0, await client.GetStream().ReadAsync(new byte[10]).AsTask().WaitAsync(TimeSpan.FromSeconds(5)));
    }

    [Fact]
    public async Task Commands_before_the_login_close_the_connection()
    {
        using var client = new TcpClient();
        await client.ConnectAsync(IPAddress.Loopback, _server.SocketPort);
        await client.GetStream().WriteAsync(Frame.Build(new Amf { ["sq"] = "fp;1", ["rc"] = "fp" }));
        Assert.Equal(0, await client.GetStream().ReadAsync(new byte[10]).AsTask().WaitAsync(TimeSpan.FromSeconds(5)));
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
}
