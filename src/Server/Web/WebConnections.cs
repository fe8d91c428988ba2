using System.Net;
using Kesh.Server.Game;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;
using Microsoft.Extensions.Logging.Abstractions;
using Microsoft.Extensions.Options;

namespace Kesh.Server.Web;

/// <summary>
/// Accepts web connections. If there are too many, closes an old one, so that one machine can't keep all others out.
/// </summary>
/// <remarks>
/// The old connection is closed before the next one is accepted. Otherwise a machine could open connections faster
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

    /// <summary>
    /// Connections that wait for the answer to a complete request. The one that has waited for longest is first.
    /// </summary>
    private readonly LinkedList<Guest> _busy = [];

    public async ValueTask<IConnectionListener> BindAsync(EndPoint endpoint, CancellationToken cancellationToken = default) =>
        new Listener(this, await _sockets.BindAsync(endpoint, cancellationToken));

    /// <summary>
    /// Marks a connection as busy while it answers a complete request. Idle connections are closed first to make room.
    /// </summary>
    public void SetBusy(Guest guest, bool isBusy)
    {
        lock (_gate)
        {
            if (guest.HasLeft)
            {
                return;
            }

            guest.Place.List!.Remove(guest.Place);
            (isBusy ? _busy : _idle).AddLast(guest.Place);
        }
    }

    private void LetIn(ConnectionContext connection)
    {
        var newcomer = new Guest(connection);
        connection.Features.Set(newcomer);
        Guest? oldest = null;
        lock (_gate)
        {
            if (_idle.Count + _busy.Count >= most)
            {
                // The address that has the most connections loses an idle one, or else the one that has waited for
                // longest. If that one belongs to a player, their game connects again.
                oldest = Crowd.FindOldest(_idle.Concat(_busy), static guest => guest.Address);
            }
            else if (_idle.Count >= mostIdle)
            {
                oldest = Crowd.FindOldest(_idle, static guest => guest.Address);
            }

            if (oldest != null)
            {
                Leave(oldest);
            }

            _idle.AddLast(newcomer.Place);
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
            guest.Place.List!.Remove(guest.Place);
        }
    }

    /// <summary>An accepted connection. Each request on the connection finds this object among its features.</summary>
    public sealed class Guest
    {
        public Guest(ConnectionContext connection) => (Connection, Place) = (connection, new LinkedListNode<Guest>(this));

        public ConnectionContext Connection { get; }

        public IPAddress? Address => (Connection.RemoteEndPoint as IPEndPoint)?.Address;

        /// <summary>
        /// The connection's place in the list of idle or of busy connections. It is in neither after the connection has
        /// ended.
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
