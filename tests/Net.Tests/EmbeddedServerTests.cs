using Kesh.Core.Amf3;
using Kesh.Server;

namespace Kesh.Net;

/// <summary>The game's side and the server together, over real sockets.</summary>
public sealed class EmbeddedServerTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-").FullName;
    private readonly GameClient _client = new();
    private EmbeddedServer _server;

    public EmbeddedServerTests()
    {
        new Amf { ["templates"] = Amf.NewArray() }.Save(Path.Combine(_folder, "config_en.amf"));
        _server = Start();
    }

    public void Dispose()
    {
        _client.Dispose();
        _server.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    [Fact]
    public void Login_content_snapshot_and_a_restart()
    {
        var session = _client.LogIn(_server.AuthUrl);
        Assert.NotEmpty(_client.Download(session.Content!.ContentUrl + session.Content.ConfigUrl!));

        // The player's state is there before the login succeeds: the loader reads it right then.
        var known = 0;
        Assert.NotNull(_client.Connect(session, onLogin: () => known = _client.UserInfo.Count).Reply);
        Assert.Equal(1, known);
        Assert.Equal(session.Uid, _client.UserInfo[0].GetLong("uid"));
        _client.Ask(new TestCommand("setValue", "kept"));
        _client.Ask(new TestCommand("noSuchCommand"));

        _server.Dispose();
        _server = Start();
        Assert.NotNull(_client.Connect(_client.LogIn(_server.AuthUrl)).Reply);
        Assert.Equal("kept", _client.UserInfo[^1]["values"].GetString("kept"));
    }

    [Fact]
    public void Polling_serves_where_tcp_is_refused()
    {
        var session = _client.LogIn(_server.AuthUrl);
        session.Esrv!.Port = 1;
        Assert.Null(_client.Connect(session).Error);
        _client.Ask(new TestCommand("setValue", "a"));
        Assert.Equal("fp;2", _client.Ask(new TestCommand("fp")).GetString("sq"));
    }

    [Fact]
    public void Nobody_gets_in_without_the_key()
    {
        var session = _client.LogIn(_server.AuthUrl);
        session.Esrv!.Key = new string('0', 32);
        Assert.Equal("response: false", _client.Connect(session).Error);
        Assert.Empty(_client.UserInfo);
    }

    private EmbeddedServer Start() => new(new ServerOptions
    {
        ContentFolder = _folder,
        DataFile = Path.Combine(_folder, "players.db"),
    });
}
