using Kesh.Runtime;
using Kesh.Server;

namespace Kesh.Desktop;

/// <summary>The game's own server. It starts on a thread of its own while the window opens.</summary>
internal sealed class ServerHost(ServerOptions options) : IDisposable
{
    private readonly Lock _gate = new();
    private Task<EmbeddedServer>? _server;

    /// <summary>The login's address once the server stands. One that couldn't start tries again at the next call.</summary>
    public async Task<string> FindAuthUrl()
    {
        Task<EmbeddedServer> server;
        lock (_gate)
        {
            if (_server is null or { IsFaulted: true })
            {
                _server = Task.Run(() => new EmbeddedServer(options));
            }

            server = _server;
        }

        try
        {
            return (await server).AuthUrl;
        }
        catch (DataInUseException other) when (other.AuthUrl is { } first)
        {
            // The same player's game runs already: both play at its server.
            return first;
        }
    }

    public void Start() => FindAuthUrl().Forget("#server# Starting");

    public void Dispose()
    {
        try
        {
            _server?.Result.Dispose();
        }
        catch (AggregateException)
        {
            // It never stood, which was logged.
        }
    }
}
