using Kesh.Core.Amf3;
using Kesh.Core.Time;
using Kesh.Net.Commands;
using Kesh.Net.Login;
using Kesh.Runtime;

namespace Kesh.Net.Connection;

/// <summary>
/// The player's connection to the game server, for the whole life of the process. It sends one command at a time; the
/// others wait in a queue, which is kept when the game reconnects or reloads. For the main thread only.
/// </summary>
public sealed partial class EsrvManager : ITickable
{
    private const int MaxKnownMessages = 100;

    private readonly Func<EsrvConnection> _connectionFactory;
    private readonly CommandsCache _commandsCache;
    private readonly IWaitingScreen _waitingScreen;
    private readonly Func<ClientIdentity> _identity;
    private readonly ServerTime _serverTime;
    private readonly FrameLoop _loop;
    private readonly List<CommandBase> _commandsToSend = [];
    private readonly Queue<string> _knownMessages = [];

    /// <summary>
    /// Identifies this run of the game. The server uses it to find out whether the player has continued in another one.
    /// </summary>
    private readonly string _run = Guid.NewGuid().ToString("N");

    private long _uniqid = 1;

    /// <summary>Number of the first command that was queued after the game was last loaded.</summary>
    private long _firstSinceLoad = 1;
    private double _heardState;
    private Session _session = new();
    private EsrvConnection? _connection;
    private CommandBase? _waitingResponseCommand;

    /// <summary>
    /// True from an accepted login until the game closes the connection. Queued commands are sent only while it is
    /// true.
    /// </summary>
    private bool _isConnected;

    /// <summary>
    /// Whether the player has continued in another game, for example on another device, since this game last connected.
    /// Until it connects again, its commands get no answer. They must not show the waiting screen, because that would
    /// cover the message about the other game.
    /// </summary>
    private bool _hasGivenWay;

    public EsrvManager(
        Func<EsrvConnection> connectionFactory,
        CommandsCache commandsCache,
        IWaitingScreen waitingScreen,
        Func<ClientIdentity> identity,
        ServerTime serverTime,
        FrameLoop loop)
    {
        _connectionFactory = connectionFactory;
        _commandsCache = commandsCache;
        _waitingScreen = waitingScreen;
        _identity = identity;
        _serverTime = serverTime;
        _loop = loop;
        commandsCache.BeforeResend = kept => _commandsToSend.RemoveAll(kept.Contains);
    }

    /// <summary>
    /// Whether the game waits on an unbroken connection: it is being opened, the next command is being saved, or the
    /// running one has no reply yet.
    /// </summary>
    public bool IsAnswerDue => _connection is { IsOpen: true } connection && (_waitingResponseCommand != null || !connection.IsMade || IsKeeping);

    /// <summary>Whether the server has accepted the login and the game hasn't closed the connection since.</summary>
    public bool IsConnected => _isConnected;

    /// <summary>Number of messages received over the current connection.</summary>
    public int Heard => _connection?.Heard ?? 0;

    /// <summary>Number of accepted logins, including those after a lost connection.</summary>
    public int LoginsCount { get; private set; }

    /// <summary>Whether the next command is still being saved on the device.</summary>
    private bool IsKeeping => _commandsToSend is [{ Kept.IsCompleted: false }, ..];

    private ConnectionSettings Limits => _session.Esrv!.ConnectionSettings;

    /// <summary>
    /// Opens the connection when the game starts or reloads. Once it is open, the caller sends the login command.
    /// </summary>
    public void Connect(Session session, Action onConnectionSuccess, Action<Exception> onConnectionError)
    {
        _session = session;
        (_reconnectAttempts, _hasLoggedInAgain) = (0, false);
        if (_waitingResponseCommand is { } command and not AuthCommand)
        {
            // The game was reloaded while this command was running. The command still counts, but the screens that
            // waited for its answer are gone.
            command.Forget();
            Requeue();
        }

        DropOthers();
        _firstSinceLoad = _uniqid;
        Open(onConnectionSuccess, onConnectionError, OnTransportError);
    }

    /// <summary>
    /// Closes the connection because the player has continued in another running game, perhaps on another device. This
    /// game sends nothing until its next login.
    /// </summary>
    public void GiveWay()
    {
        _hasGivenWay = true;
        if (_waitingResponseCommand is AuthCommand)
        {
            _waitingResponseCommand = null;
        }

        Disconnect();
        _waitingScreen.Close();
    }

    public void Disconnect()
    {
        _isConnected = false;
        _cooldown.Cancel();
        _connection?.Close();
    }

    /// <summary>Sends a command at once, without the queue. Other classes use this only for logins.</summary>
    public void SendCommand(CommandBase command)
    {
        if (command is AuthCommand login)
        {
            login.Run = _run;
        }

        _waitingResponseCommand = command;
        command.StartSendingTime = (float)_loop.Clock.RealTime;
        _connection?.SendCommand(command);
    }

    public void SendWithoutCacheEsrvCommand(CommandBase command)
    {
        command.UniqId = _uniqid++;

        // A server that doesn't number the player's states expects neither field.
        (command.LastKnownState, command.ContentVersion) = (_heardState, _heardState > 0 ? _session.Esrv?.Tag : null);
        if (command.PlayerId == 0)
        {
            (command.PlayerId, command.ServerId) = (_session.Uid, _session.ServerId ?? "");
        }

        _commandsToSend.Add(command);
        if (command.ShowsWaitingScreen && !_hasGivenWay)
        {
            _waitingScreen.Open();
        }
    }

    public void SendEsrvCommand(CommandBase command)
    {
        SendWithoutCacheEsrvCommand(command);
        if (command.NeedCaching)
        {
            _commandsCache.Add(command);
        }
    }

    /// <summary>
    /// Called once per frame. Sends the next command if none is running, and checks whether the running one takes too
    /// long.
    /// </summary>
    public void Tick()
    {
        if (!_isConnected)
        {
            return;
        }

        if (_waitingResponseCommand == null)
        {
            if (_commandsToSend.Count == 0 || IsKeeping)
            {
                return;
            }

            var next = _commandsToSend[0];
            _commandsToSend.RemoveAt(0);
            SendCommand(next);
        }

        if (_waitingResponseCommand is { StartSendingTime: > 0 } waiting && Limits.RequestTimeout > 0
            && Math.Abs((float)_loop.Clock.RealTime - waiting.StartSendingTime) > Limits.RequestTimeout)
        {
            OnRequestTimeout(waiting);
        }
    }

    /// <summary>
    /// Handles a message from the server: its time, the events that it pushes, and the reply to the running command.
    /// </summary>
    public void ProcessDataFromAmf(Amf? reply)
    {
        if (reply == null || reply.IsUndef())
        {
            return;
        }

        var error = reply.GetString("err");
        var text = Log.IsNewsHeard ? reply.Dump() : "";
        if (error.Length > 0 || reply.GetAmfType() != AmfType.Null)
        {
            Log.Info($"#esrv# amf = {text}");
        }

        if (error.Length > 0)
        {
            Log.Info("#esrv# amf error = " + error);
            if (TakeAnswered(reply) is { } refused)
            {
                Log.Info($"#esrv# command error {refused.Sq}, error {error}");
                Try(() => refused.OnError(error), refused.Sq);
                Uncover(refused);
            }
        }

        if (reply.ContainsKey("tms"))
        {
            _serverTime.SetServerTimestamp(reply.GetDouble("tms"));
        }

        if (!IsKnown(reply))
        {
            RaisePushedEvents(reply, text);
            _heardState = reply.GetDouble("state", _heardState);
        }

        if (error.Length == 0 && TakeAnswered(reply) is { } answered)
        {
            Try(() => Complete(answered, reply), answered.Sq);
            Uncover(answered);
        }
    }

    /// <summary>
    /// Whether the message has already been handled. After a lost connection the server may repeat messages that had
    /// arrived.
    /// </summary>
    private bool IsKnown(Amf message)
    {
        if (!message.TryGetString("id", out var id))
        {
            return false;
        }

        if (_knownMessages.Contains(id))
        {
            return true;
        }

        _knownMessages.Enqueue(id);
        if (_knownMessages.Count > MaxKnownMessages)
        {
            _knownMessages.Dequeue();
        }

        return false;
    }

    private static void RaisePushedEvents(Amf reply, string text)
    {
        if (!reply.ContainsKey("ev"))
        {
            return;
        }

        foreach (var pushed in reply["ev"].ToList())
        {
            if (pushed.TryGetString("ec", out var name))
            {
                Log.Info($"#esrv# ec {name}, amf = {text}");
                Try(() => PushedEvents.RouteEsrvCommand(name, pushed.ContainsKey("data") ? pushed["data"] : null), name);
            }
        }
    }

    /// <summary>
    /// Runs a handler and logs its failure, so that the message's other handlers still run and no waiting screen stays
    /// open.
    /// </summary>
    private static void Try(Action tell, string what)
    {
        try
        {
            tell();
        }
        catch (Exception error)
        {
            Log.Error($"#esrv# {what} was heard, but not dealt with", error);
        }
    }

    /// <summary>
    /// If the message is the reply to the running command, ends that command and returns it. Otherwise returns null.
    /// </summary>
    private CommandBase? TakeAnswered(Amf reply)
    {
        var command = _waitingResponseCommand;
        if (command == null || command.Sq != reply.GetString("sq"))
        {
            return null;
        }

        _waitingResponseCommand = null;
        _commandsCache.Remove(command);
        return command;
    }

    private void Complete(CommandBase command, Amf reply)
    {
        var isLogin = command is AuthCommand;
        if (isLogin && !reply.GetBool("rs"))
        {
            command.OnError("response: false");
            return;
        }

        if (isLogin && reply.GetBool("playedElsewhere"))
        {
            DropOutdated(_firstSinceLoad);
        }

        LoginsCount += isLogin ? 1 : 0;
        command.OnSuccess?.Invoke(reply);
        _isConnected |= isLogin;
    }

    /// <summary>
    /// Closes the waiting screen of an answered command, after the command's own handlers. After a time-out the screen
    /// stays open, because the command is sent again.
    /// </summary>
    private void Uncover(CommandBase answered)
    {
        if (answered.ShowsWaitingScreen)
        {
            CloseWaitingScreen();
        }
    }

    /// <summary>
    /// Closes the waiting screen unless a command still needs it. While that command runs, the screen keeps the player
    /// from asking for the same thing twice.
    /// </summary>
    private void CloseWaitingScreen()
    {
        if (_waitingResponseCommand is not { ShowsWaitingScreen: true } && !_commandsToSend.Exists(static command => command.ShowsWaitingScreen))
        {
            _waitingScreen.Close();
        }
    }

    /// <summary>
    /// Drops the commands of other players and servers. The queue is kept when the game reloads, and another player may
    /// log in after that. Commands that are saved on the device wait there for their own player.
    /// </summary>
    private void DropOthers()
    {
        _commandsToSend.RemoveAll(command => command.IsOfAnother(_session));
        _commandsCache.Session = _session;
    }

    /// <summary>
    /// Drops old commands because the player has continued in another running game since. Otherwise a purchase could be
    /// paid twice, or an old deck could replace a newer one. Commands that are saved on the device, such as a battle's
    /// result, still count.
    /// </summary>
    /// <param name="next">Number of the first command that stays.</param>
    private void DropOutdated(long next) => _commandsToSend.RemoveAll(command => !command.NeedCaching && command.UniqId < next);

    private void OnRequestTimeout(CommandBase command)
    {
        var error = "Esrv request timeout error! command: " + command.CommandEvent;
        command.OnTransportError(error);
        if (_connection is { Transport: Transport.HttpAmf })
        {
            _connection.Conf.OnTransportError(error);
        }

        Requeue();
    }

    /// <summary>
    /// Puts the running command back at the front of the queue. Logins are never queued, because each connection sends
    /// its own.
    /// </summary>
    private void Requeue()
    {
        if (_waitingResponseCommand is { } command and not AuthCommand)
        {
            _commandsToSend.Insert(0, command);
            _waitingResponseCommand = null;
        }
    }
}
