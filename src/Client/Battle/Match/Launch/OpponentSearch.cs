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
/// Asks the game server for opponents until there is a match or the player has had enough. A lost connection shows only
/// when the game asks something: so it asks now and then, and begins anew where the server has forgotten the search.
/// </summary>
public sealed class OpponentSearch(PhotonRegionsManager regions, EsrvManager esrv) : IDisposable
{
    private const float SecondsBetweenQuestions = 3f;

    private CancellationTokenSource? _ended;
    private FightMode _mode;

    /// <summary>The server looks since the last question, and not only since an earlier one.</summary>
    private bool _isAnswered;

    /// <summary>A match that comes now is what the player waits for.</summary>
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
    /// The player fights in the match that has come. If an earlier search has found it, the server is still about to look for another
    /// one, whose opponent would meet nobody.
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

            // After a new login the server first tells what was missed. A match among that ends the search before its answer comes.
            while (login == esrv.LoginsCount)
            {
                await Waits.WaitSecondsRealtime(SecondsBetweenQuestions, ended);
                await AskServer().WaitAsync(ended);
            }
        }
    }

    /// <summary>Ends with the answer, be it after a new login. If there is no server, the player is told meanwhile.</summary>
    private static Task AskServer()
    {
        var answered = new TaskCompletionSource();
        new FastPingCommand { OnSuccess = _ => answered.TrySetResult(), OnError = _ => answered.TrySetResult() }.Send();
        return answered.Task;
    }
}
