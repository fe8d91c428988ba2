using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Net.Commands;
using Kesh.Net.Login;
using Kesh.Runtime;

namespace Kesh.Net.Connection;

/// <content>
/// Reconnecting. The manager tries to restore a lost connection as often as the server allows, with a pause before each
/// attempt. If that fails, the game logs in again once, because another server may have taken the old one's place. If
/// that fails too, a window reports the error, and the game tries again when the player closes the window.
/// </content>
public sealed partial class EsrvManager
{
    private CancellationTokenSource _cooldown = new();
    private int _reconnectAttempts;

    /// <summary>Whether the game has automatically tried to log in again since the connection was lost.</summary>
    private bool _hasLoggedInAgain;

    /// <summary>Connects again with the answer to a new login.</summary>
    public void Reconnect(Session session)
    {
        _session = session;
        StartReconnect();
    }

    private void Open(Action onCreated, Action<Exception> onCreateError, Action<string> onTransportError)
    {
        if (_hasGivenWay)
        {
            _hasGivenWay = false;
            DropOutdated(_uniqid);
        }

        _isConnected = false;
        _cooldown.Cancel();
        _cooldown = new CancellationTokenSource();
        _connection?.Close();
        _connection = _connectionFactory();
        _connection.Init(new EsrvConnectionConfig
        {
            Session = _session,
            OnConnectionCreated = onCreated,
            OnCreateConnectionError = onCreateError,
            OnTransportError = onTransportError,
        });
    }

    private void OnTransportError(string error)
    {
        Log.Error($"#esrv# OnTransportError {error}, _reconnectAttempts: {_reconnectAttempts}");
        if (_waitingResponseCommand is AuthCommand { IsReconnect: false } login)
        {
            // The game's start waits for the result of this login. Report the failure, because the start would never
            // continue otherwise.
            _waitingResponseCommand = null;
            Disconnect();
            login.OnTransportError(error);
            return;
        }

        TryReconnect();
    }

    private void OnReconnectTransportError(string error)
    {
        Log.Error($"#esrv# OnReconnectTransportError {error}, _reconnectAttempts: {_reconnectAttempts}");
        TryReconnect();
    }

    private void TryReconnect()
    {
        Disconnect();
        _reconnectAttempts++;
        _cooldown = new CancellationTokenSource();
        ReconnectAfterCooldown(_cooldown.Token).Forget("#esrv# Reconnecting");
    }

    private async Task ReconnectAfterCooldown(CancellationToken stop)
    {
        await _loop.Waits.Seconds((float)Limits.ReconnectCooldown, stop);
        if (_reconnectAttempts > Limits.ReconnectAttempts)
        {
            GiveUp();
        }
        else
        {
            StartReconnect();
        }
    }

    private void StartReconnect()
    {
        Log.Info("#esrv# StartReconnect");
        _waitingScreen.Open();
        Requeue();
        Open(OnReconnectSuccess, OnReconnectError, OnReconnectTransportError);
    }

    private void OnReconnectSuccess()
    {
        Log.Info("#esrv# OnReconnectSuccess");
        var lastHeard = _serverTime.LastServerTimestamp.GetUnixTimeStampUtc();
        SendCommand(new AuthCommand(_session, _identity(), _commandsToSend.Exists(c => c.IsFightResult))
        {
            ReconnectUniqId = $"{lastHeard};{_uniqid++}",
            LastKnownState = _heardState,
            OnSuccess = _ => OnReconnectAuthSuccess(),
            OnError = OnReconnectAuthError,
            OnTransportError = OnReconnectTransportError,
        });
    }

    private void OnReconnectAuthSuccess()
    {
        Log.Info("#esrv# OnReconnectAuthSuccess");
        (_reconnectAttempts, _hasLoggedInAgain) = (0, false);
        _connection!.Conf.OnTransportError = OnTransportError;
        CloseWaitingScreen();
    }

    private void OnReconnectAuthError(string error)
    {
        Log.Error("#esrv# OnReconnectAuthError " + error);
        GiveUp();
    }

    private void OnReconnectError(Exception exception)
    {
        Log.Error($"#esrv# OnReconnectError {exception}");
        GiveUp();
    }

    private void GiveUp()
    {
        Log.Info("#esrv# OnReconnectNotPossible");
        Disconnect();
        if (_hasLoggedInAgain)
        {
            Streams.Raise(UiEvent.NetworkError);
            return;
        }

        _hasLoggedInAgain = true;
        Streams.Raise(SyncEvent.Reconnect);
    }
}
