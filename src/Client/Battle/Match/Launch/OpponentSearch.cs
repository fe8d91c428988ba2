using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Net.Connection;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Match.Launch;

/// <summary>
/// Asks the server for opponents. While the search is running, it asks again after each new login, because the server
/// may have forgotten the search.
/// </summary>
/// <remarks>
/// While waiting, it pings the server regularly, because a lost connection is noticed only when the game sends
/// something.
/// </remarks>
public sealed class OpponentSearch(PhotonRegionsManager regions, EsrvManager esrv) : IDisposable
{
    private const float SecondsBetweenQuestions = 3f;

    private CancellationTokenSource? _ended;
    private FightMode _mode;

    /// <summary>Whether the server has accepted the latest request for opponents.</summary>
    private bool _isAnswered;

    /// <summary>Whether the player is waiting for opponents.</summary>
    public bool IsRunning => _ended != null;

    public void Start(FightMode mode)
    {
        End();
        _ended = new CancellationTokenSource();
        _mode = mode;
        Search(mode, _ended.Token).Forget("#app# Looking for opponents");
    }

    public void End()
    {
        _ended?.Cancel();
        _ended = null;
    }

    /// <summary>
    /// Ends the search because the player takes part in the battle that was found. Also withdraws a request that the
    /// server hasn't answered yet. Otherwise, the server might find another opponent, who would wait in vain.
    /// </summary>
    public void TakeMatch()
    {
        End();
        if (!_isAnswered)
        {
            new MatchingWithdrawCommand(_mode) { OnError = static error => Log.Info($"#app# No search was left to end: {error}") }.Send();
        }
    }

    public void Dispose() => End();

    private async Task Search(FightMode mode, CancellationToken ended)
    {
        while (true)
        {
            var login = esrv.LoginsCount;
            GameCommandBase command = mode == FightMode.Coop
                ? new MatchingCoopStartCommand(regions.RegionsPings)
                : new MatchingDuelStartCommand(regions.RegionsPings);
            _isAnswered = false;
            command.OnSuccess = _ => _isAnswered = true;
            command.OnError = error =>
            {
                Log.Error(error);
                Streams.Raise(mode == FightMode.Coop ? SyncEvent.MatchingCoopError : SyncEvent.MatchingDuelError, Amf.NewArray());
            };
            command.Send();

            // After a new login, ask for an opponent again, unless the server has found one meanwhile. The server
            // repeats missed messages before it answers the ping, so a message about a battle ends the search in time.
            while (login == esrv.LoginsCount)
            {
                await Waits.WaitSecondsRealtime(SecondsBetweenQuestions, ended);
                await AskServer().WaitAsync(ended);
            }
        }
    }

    /// <summary>Pings the server. The task ends when the answer has arrived, if necessary after a new login.</summary>
    private static Task AskServer()
    {
        var answered = new TaskCompletionSource();
        new FastPingCommand { OnSuccess = _ => answered.TrySetResult(), OnError = _ => answered.TrySetResult() }.Send();
        return answered.Task;
    }
}
