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
/// A connection to the game server. It serves a single login and is never reused. Its transport is TCP, or HTTP if TCP
/// can't connect. Messages from the server are raised as <see cref="SyncEvent.ProcessAmfData"/>.
/// </summary>
public sealed class EsrvConnection(MainThread main, PersistentSettings settings)
{
    /// <summary>
    /// Setting that replaces the server's TCP port if it is above 0. A developers' command changes it.
    /// </summary>
    public const string FakeSocketPortPref = "FAKE_SOCKET_PORT";

    private readonly List<Transport> _unusedTransports = [Transport.HttpAmf, Transport.SocketAmf];
    private ServerConnection2ThreadsBase? _serverConnection;
    private int _socketPort;
    private int _connectionAttemptsCount;

    public EsrvConnectionConfig Conf { get; private set; } = null!;

    public Transport Transport
    {
        get;
        private set
        {
            field = value;
            Log.Watch("Transport", value);
        }
    }

    /// <summary>Whether the transport has reported the last command as sent.</summary>
    public bool LastCommandSent { get; private set; }

    /// <summary>Whether there is a transport, even one that is still connecting.</summary>
    public bool IsOpen => _serverConnection != null;

    /// <summary>
    /// Whether a transport has been ready to send commands. Stays true after the connection is closed.
    /// </summary>
    public bool IsMade { get; private set; }

    /// <summary>Number of messages received.</summary>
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

    /// <summary>Sends a command. Without a transport it does nothing and reports no error.</summary>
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

    /// <summary>Converts a time limit from the login answer. 0 milliseconds mean that there is no limit.</summary>
    private static TimeSpan Limit(int milliseconds) =>
        milliseconds > 0 ? TimeSpan.FromMilliseconds(milliseconds) : Timeout.InfiniteTimeSpan;

    /// <summary>
    /// Returns the address for polling, such as http://host:5000/lp:5000/key. The protocol repeats the port after the
    /// path, unless it is 443.
    /// </summary>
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

    /// <summary>
    /// Decodes a message on the transport's thread, then raises it on the main thread. If the message is damaged, the
    /// part before the damage is still raised.
    /// </summary>
    private void ProcessListenDataAmf(ServerConnection2ThreadsBase connection, byte[] data, int length)
    {
        var value = new Amf();
        value.Decode(data, length);
        main.Post(() =>
        {
            // An old transport may still deliver the reply to its login. That reply must not be taken for the new
            // transport's.
            if (ReferenceEquals(connection, _serverConnection))
            {
                Heard++;
                Streams.Raise(SyncEvent.ProcessAmfData, value);
            }
        });
    }
}
