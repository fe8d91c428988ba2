using System.Net;
using Kesh.Server.Game;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;
using Microsoft.Extensions.Logging.Abstractions;
using Microsoft.Extensions.Options;

namespace Kesh.Server.Web;

/// <summary>
/// Accepts web connections. If there are too many, closes an idle one, so that one machine can't keep all others out.
/// </summary>
/// <remarks>
/// The idle connection is closed before the next one is accepted. Otherwise a machine could open connections faster
/// than they are closed.
/// </remarks>
/// <param name="most">Maximum number of connections.</param>
/// <param name="mostIdle">
/// Number of idle connections at which the server starts to make room: each new connection then replaces an idle one. A
/// connection is idle unless it waits for the answer to a complete request.
/// </param>
internal sealed class WebConnections(int most, int mostIdle) : IConnectionListenerFactory
{
    private readonly SocketTransportFactory _sockets = new(Options.Create(new SocketTransportOptions()), NullLoggerFactory.Instance);
    private readonly Lock _gate = new();

    /// <summary>Idle connections. The one that has been idle for longest is first.</summary>
    private readonly LinkedList<Guest> _idle = [];

    private int _count;

    public async ValueTask<IConnectionListener> BindAsync(EndPoint endpoint, CancellationToken cancellationToken = default) =>
        new Listener(this, await _sockets.BindAsync(endpoint, cancellationToken));

    /// <summary>
    /// Marks a connection as busy while it answers a complete request. Only idle connections are closed to make room.
    /// </summary>
    public void SetBusy(Guest guest, bool isBusy)
    {
        lock (_gate)
        {
            if (guest.HasLeft)
            {
                return;
            }

            if (isBusy)
            {
                _idle.Remove(guest.Place);
            }
            else
            {
                _idle.AddLast(guest.Place);
            }
        }
    }

    private void LetIn(ConnectionContext connection)
    {
        var newcomer = new Guest(connection);
        connection.Features.Set(newcomer);
        Guest? oldest = null;
        lock (_gate)
        {
            _count++;
            _idle.AddLast(newcomer.Place);
            if (_count > most || _idle.Count > mostIdle)
            {
                // If all other connections are waiting for an answer, this closes the new connection itself.
                oldest = Crowd.FindOldest(_idle, static guest => guest.Address);
                Leave(oldest);
            }
        }

        oldest?.Connection.Abort();
        connection.ConnectionClosed.Register(() => Leave(newcomer));
    }

    private void Leave(Guest guest)
    {
        lock (_gate)
        {
            if (guest.HasLeft)
            {
                return;
            }

            guest.HasLeft = true;
            _count--;
            if (guest.Place.List != null)
            {
                _idle.Remove(guest.Place);
            }
        }
    }

    /// <summary>An accepted connection. Each request on the connection finds this object among its features.</summary>
    public sealed class Guest
    {
        public Guest(ConnectionContext connection) => (Connection, Place) = (connection, new LinkedListNode<Guest>(this));

        public ConnectionContext Connection { get; }

        public IPAddress? Address => (Connection.RemoteEndPoint as IPEndPoint)?.Address;

        /// <summary>
        /// The connection's place in the list of idle connections. It is only in the list while the connection is idle.
        /// </summary>
        public LinkedListNode<Guest> Place { get; }

        public bool HasLeft { get; set; }
    }

    private sealed class Listener(WebConnections owner, IConnectionListener sockets) : IConnectionListener
    {
        public EndPoint EndPoint => sockets.EndPoint;

        public async ValueTask<ConnectionContext?> AcceptAsync(CancellationToken cancellationToken = default)
        {
            var connection = await sockets.AcceptAsync(cancellationToken);
            if (connection != null)
            {
                owner.LetIn(connection);
            }

            return connection;
        }

        public ValueTask UnbindAsync(CancellationToken cancellationToken = default) => sockets.UnbindAsync(cancellationToken);

        public ValueTask DisposeAsync() => sockets.DisposeAsync();
    }
}
