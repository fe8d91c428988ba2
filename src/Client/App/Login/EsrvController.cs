using Kesh.Client.DevTools;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Login;
using Kesh.Client.User;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Net.Commands;
using Kesh.Net.Connection;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.App.Login;

/// <summary>
/// Connects the event bus with the game server. It sends commands, receives messages, and logs in again after the
/// connection was lost.
/// </summary>
public sealed class EsrvController : IDisposable
{
    /// <summary>
    /// How long the process may continue after the window has closed, to send the player's last changes.
    /// </summary>
    private static readonly TimeSpan LongestEnd = TimeSpan.FromSeconds(1);

    private readonly CompositeDisposable _disposable = [];
    private readonly EsrvManager _esrvManager;
    private readonly UserInfo _userInfo;
    private readonly SessionManager _sessionManager;
    private readonly LoginRequest _login;
    private readonly GameOptions _options;

    /// <summary>
    /// Increases whenever this class closes the connection or logs in again, so that the result of an earlier login is
    /// ignored.
    /// </summary>
    private int _run;

    public EsrvController(EsrvManager esrvManager, UserInfo userInfo, SessionManager sessionManager, LoginRequest login, GameOptions options)
    {
        (_esrvManager, _userInfo, _sessionManager, _login, _options) = (esrvManager, userInfo, sessionManager, login, options);
        Streams.AddRange(
            _disposable,
            Streams.Subscribe<CommandBase>(SyncEvent.SendEsrvCommand, esrvManager.SendEsrvCommand),
            Streams.Subscribe<CommandBase>(SyncEvent.SendWithoutCacheEsrvCommand, esrvManager.SendWithoutCacheEsrvCommand),
            Streams.Subscribe<Amf>(SyncEvent.ProcessAmfData, esrvManager.ProcessDataFromAmf),
            Streams.Subscribe<Amf>(SyncEvent.ArbitraryRequest, OnArbitraryRequest),
            Streams.Subscribe<Amf>(SyncEvent.ParallelSessionDetected, _ => GiveWay()),
            Streams.Subscribe(SyncEvent.Reconnect, () => Reconnect().Forget("#esrv# Logging in again")),
            Streams.Subscribe(SyncEvent.ReloadApp, OnReload));
    }

    public void Dispose()
    {
        _disposable.Dispose();
        _run++;
        _esrvManager.SendRest(_options.LeastPatience > LongestEnd ? _options.LeastPatience : LongestEnd, TimeProvider.System);
    }

    /// <summary>
    /// Runs a console command that the server has sent. Only allowed with the developers' tools; otherwise any server
    /// that the player connects to could control the game.
    /// </summary>
    private void OnArbitraryRequest(Amf data)
    {
        if (data.GetString("req") != "clientCommand" || !data.ContainsKey("params") ||
            data["params"].GetString("command") is not { Length: > 0 } command)
        {
            return;
        }

        if (!_options.IsDev)
        {
            Log.Warning("#console# A command of the server was refused");
        }
        else
        {
            DebugLogConsole.Run(command);
        }
    }

    private void OnReload()
    {
        _run++;
        _esrvManager.Disconnect();
    }

    /// <summary>Gives up the connection, because the player has continued in another running game.</summary>
    private void GiveWay()
    {
        _run++;
        _esrvManager.GiveWay();
    }

    private async Task Reconnect()
    {
        var run = ++_run;
        try
        {
            var answer = await _login.MakeRequest(LoginRequest.Login, _userInfo.PrefsData.Lang ?? "en");
            if (run == _run)
            {
                var before = _sessionManager.Session;
                var contentVersion = before?.Esrv?.Tag;
                _sessionManager.Parse(answer);
                var isOtherServer = before?.ServerId != null && before.ServerId != _sessionManager.Session!.ServerId;
                if (_userInfo.Id.Value > 0 && (_userInfo.Id.Value != _sessionManager.Session!.Uid || isOtherServer))
                {
                    // The login has returned another player, so reload the game with their data. Players of different
                    // servers may have the same id.
                    Streams.Raise(SyncEvent.ReloadApp);
                    return;
                }

                // Report the version of the content that the game has loaded, even if the server has newer content by
                // now. Otherwise, the player could be matched with games that calculate fights differently.
                _sessionManager.Session!.Esrv!.Tag = contentVersion;
                _esrvManager.Reconnect(_sessionManager.Session);
            }
        }
        catch (Exception error) when (run == _run)
        {
            Log.Error("#esrv# Can't log in again", error);
            Streams.Raise(UiEvent.NetworkError);
        }
    }
}
