using System.Net;
using System.Net.Sockets;

namespace Kesh.Net;

/// <summary>
/// Passes data on between a game and a server. It can drop what the server sends, and cut connections.
/// </summary>
internal sealed class Relay : IDisposable
{
    private readonly TcpListener _listener = new(IPAddress.Loopback, 0);
    private readonly List<TcpClient> _ends = [];
    private readonly int _target;

    public Relay(int target)
    {
        _target = target;
        _listener.Start();
        _ = Accept();
    }

    public int Port => ((IPEndPoint)_listener.LocalEndpoint).Port;

    /// <summary>
    /// Whether everything that the server sends is dropped. <see cref="Cut"/> sets this to false again.
    /// </summary>
    public volatile bool IsDeaf;

    /// <summary>Number of the server's bytes that were dropped.</summary>
    public volatile int Lost;

    public void Cut()
    {
        lock (_ends)
        {
            _ends.ForEach(end => end.Close());
            _ends.Clear();
        }

        IsDeaf = false;
    }

    public void Dispose()
    {
        _listener.Dispose();
        Cut();
    }

    private async Task Accept()
    {
        while (true)
        {
            var game = await _listener.AcceptTcpClientAsync().ConfigureAwait(false);
            var server = new TcpClient();
            await server.ConnectAsync(IPAddress.Loopback, _target).ConfigureAwait(false);
            lock (_ends)
            {
                _ends.AddRange([game, server]);
            }

            _ = Task.Run(() => Copy(game, server, isServer: false));
            _ = Task.Run(() => Copy(server, game, isServer: true));
        }
    }

    private async Task Copy(TcpClient from, TcpClient to, bool isServer)
    {
        using (from)
        using (to)
        {
            var buffer = new byte[64 * 1024];
            for (int read; (read = await from.GetStream().ReadAsync(buffer)) > 0;)
            {
                if (isServer && IsDeaf)
                {
                    Lost += read;
                    continue;
                }

                await to.GetStream().WriteAsync(buffer.AsMemory(0, read));
            }
        }
    }
}
