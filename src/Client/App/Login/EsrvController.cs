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
/// Joins the bus to the connection with the game server: commands go out, messages come in, and after a lost connection
/// the game logs in again.
/// </summary>
public sealed class EsrvController : IDisposable
{
    private readonly CompositeDisposable _disposable = [];
    private readonly EsrvManager _esrvManager;
    private readonly UserInfo _userInfo;
    private readonly SessionManager _sessionManager;
    private readonly LoginRequest _login;
    private readonly GameOptions _options;

    /// <summary>Counts reloads: what was begun before one must not go on after it.</summary>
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
        OnReload();
    }

    /// <summary>
    /// The server runs a console command in the game, as if it had been typed there. Any server that players join could send
    /// one: only developers let it.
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

    /// <summary>Whoever plays elsewhere is left alone until this player asks for the game again.</summary>
    private void GiveWay()
    {
        _run++;
        _esrvManager.GiveWay();
    }

    private async Task Reconnect()
    {
        var run = _run;
        try
        {
            var answer = await _login.MakeRequest(LoginRequest.Login, _userInfo.PrefsData.Lang ?? "en");
            if (run == _run)
            {
                _sessionManager.Parse(answer);
                if (_userInfo.Id.Value > 0 && _userInfo.Id.Value != _sessionManager.Session!.Uid)
                {
                    // The device leads to somebody else now.
                    Streams.Raise(SyncEvent.ReloadApp);
                    return;
                }

                _esrvManager.Reconnect(_sessionManager.Session!);
            }
        }
        catch (Exception error) when (run == _run)
        {
            Log.Error("#esrv# Can't log in again", error);
            Streams.Raise(UiEvent.NetworkError);
        }
    }
}
