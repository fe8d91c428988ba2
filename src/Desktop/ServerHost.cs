using System.Diagnostics;
using Kesh.Server;

namespace Kesh.Desktop;

/// <summary>The game's own server. It starts on another thread while the window opens.</summary>
internal sealed class ServerHost(ServerOptions options) : IDisposable
{
    /// <summary>Maximum time to wait for another game's server to start or to end.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(20);

    private static readonly TimeSpan Pause = TimeSpan.FromMilliseconds(100);

    private readonly Lock _gate = new();
    private readonly CancellationTokenSource _closing = new();
    private Task<EmbeddedServer>? _server;

    /// <summary>
    /// Starts the server if it isn't running, and returns the address for the login when it can answer. If the server
    /// couldn't start, the next call tries again.
    /// </summary>
    public async Task<string> FindAuthUrl()
    {
        for (var start = Stopwatch.GetTimestamp(); ;)
        {
            try
            {
                return (await GetServer()).AuthUrl;
            }
            catch (DataInUseException other) when (other.AuthUrl is { } first)
            {
                // Another game is already running a server for the same data folder. Both games use that server.
                return first;
            }
            catch (DataInUseException) when (Stopwatch.GetElapsedTime(start) < Patience)
            {
                // Another game is just starting or closing a server for the same data folder. Wait until that is done.
                await Task.Delay(Pause, _closing.Token);
            }
        }
    }

    public void Dispose()
    {
        lock (_gate)
        {
            _closing.Cancel();
        }

        try
        {
            _server?.Result.Dispose();
        }
        catch (AggregateException)
        {
            // The server never started, for example because this game uses the server of another game.
        }
    }

    private Task<EmbeddedServer> GetServer()
    {
        lock (_gate)
        {
            _closing.Token.ThrowIfCancellationRequested();
            return _server is null or { IsFaulted: true } ? _server = Task.Run(() => new EmbeddedServer(options)) : _server;
        }
    }
}
