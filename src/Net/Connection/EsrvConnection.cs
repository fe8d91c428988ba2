using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Net.Commands;
using Kesh.Net.Frames;
using Kesh.Net.Http;
using Kesh.Net.Login;
using Kesh.Net.Transports;
using Kesh.Runtime;

namespace Kesh.Net.Connection;

/// <summary>
/// One connection to the game server for one login: over TCP, and over HTTP where that fails again and again. What
/// arrives is raised as <see cref="SyncEvent.ProcessAmfData"/>. A connection is never used twice.
/// </summary>
public sealed class EsrvConnection(MainThread main, PersistentSettings settings)
{
    /// <summary>Above 0 it replaces the server's TCP port; a developer command sets it.</summary>
    public const string FakeSocketPortPref = "FAKE_SOCKET_PORT";

    private readonly List<Transport> _unusedTransports = [Transport.HttpAmf, Transport.SocketAmf];
    private ServerConnection2ThreadsBase? _serverConnection;
    private int _socketPort;
    private int _connectionAttemptsCount;

    public EsrvConnectionConfig Conf { get; private set; } = null!;

    public Transport Transport { get; private set; }

    /// <summary>The transport has done with the last command.</summary>
    public bool LastCommandSent { get; private set; }

    /// <summary>There is a transport, be it one that is still on its way.</summary>
    public bool IsOpen => _serverConnection != null;

    /// <summary>Commands can be sent.</summary>
    public bool IsMade { get; private set; }

    /// <summary>Messages that have come.</summary>
    public int Heard { get; private set; }

    private Esrv Esrv => Conf.Session.Esrv!;

    public void Init(EsrvConnectionConfig conf)
    {
        Conf = conf;
        var fake = settings.GetInt(FakeSocketPortPref);
        _socketPort = fake > 0 ? fake : (int)Esrv.Port;
        Transport = Transport.SocketAmf;
        CreateServerConnection();
    }

    /// <summary>Without a transport nothing is sent and nothing reported.</summary>
    public void SendCommand(CommandBase command)
    {
        if (_serverConnection == null)
        {
            return;
        }

        LastCommandSent = false;
        var body = command.ToAmf();
        if (Log.IsNewsHeard)
        {
            Logger.LogEsrvRequestData(AmfJson.ToJson(body), command.CommandEvent);
        }

        _serverConnection.Send(Transport == Transport.SocketAmf ? Frame.Build(body) : body.Encode());
    }

    public void Close()
    {
        _serverConnection?.Close();
        _serverConnection = null;
    }

    private void CreateServerConnection()
    {
        Log.Info(
            $"#esrv# Creating a new server connection with {Transport}. Attempts used: {_connectionAttemptsCount}");
        Close();
        if (Transport == Transport.HttpAmf && Esrv.Http is not { IsAbsoluteUri: true })
        {
            Conf.OnCreateConnectionError(new InvalidOperationException("The login answer has no address for polling"));
            return;
        }

        ServerConnection2ThreadsBase connection = Transport == Transport.SocketAmf ? CreateSocket() : CreateHttp();
        connection.OnSendError = error =>
        {
            Close();
            Conf.OnTransportError(error);
        };
        connection.OnSendSuccess = () => LastCommandSent = true;
        connection.OnDataReceived = (data, length) => ProcessListenDataAmf(connection, data, length);
        _serverConnection = connection;
    }

    private ServerConnectionSocket CreateSocket() => new(
        main, Esrv.Host ?? "", _socketPort, Limit((int)Esrv.ConnectionSettings.SocketTimeout),
        OnConnectionCreated, OnConnectionCreateError);

    private ServerConnectionHttp CreateHttp()
    {
        var limits = Esrv.ConnectionSettings;
        return new ServerConnectionHttp(
            main, PollingAddress(Esrv),
            Limit(limits.HttpConnectionTimeout), Limit(limits.HttpListenTimeout), Limit(limits.HttpSendTimeout), OnConnectionCreated);
    }

    /// <summary>What the answer to the login doesn't name has none.</summary>
    private static TimeSpan Limit(int milliseconds) =>
        milliseconds > 0 ? TimeSpan.FromMilliseconds(milliseconds) : Timeout.InfiniteTimeSpan;

    /// <summary>The port stands behind the path: the servers expect it there.</summary>
    private static Uri PollingAddress(Esrv esrv)
    {
        var http = esrv.Http!;
        var port = http.Port == 443 ? "" : $":{http.Port}";
        return new Uri($"{http.AbsoluteUri}{port}/{esrv.Key}");
    }

    private void OnConnectionCreated()
    {
        IsMade = true;
        Conf.OnConnectionCreated();
    }

    private void OnConnectionCreateError(Exception exception)
    {
        _connectionAttemptsCount++;
        if (_connectionAttemptsCount >= Esrv.ConnectionSettings.TransportConnectionsLimit)
        {
            _unusedTransports.Remove(Transport);
            if (_unusedTransports.Count == 0)
            {
                Close();
                Conf.OnCreateConnectionError(exception);
                return;
            }

            _connectionAttemptsCount = 0;
            Transport = _unusedTransports[0];
        }

        CreateServerConnection();
    }

    /// <summary>Decodes on the transport's thread. What was read before an error is handed on all the same.</summary>
    private void ProcessListenDataAmf(ServerConnection2ThreadsBase connection, byte[] data, int length)
    {
        var value = new Amf();
        value.Decode(data, length);
        main.Post(() =>
        {
            // An old connection's login reply would pass for that of the new one.
            if (ReferenceEquals(connection, _serverConnection))
            {
                Heard++;
                Streams.Raise(SyncEvent.ProcessAmfData, value);
            }
        });
    }
}
