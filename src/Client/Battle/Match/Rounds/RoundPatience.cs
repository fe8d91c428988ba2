using Kesh.Client.Battle.Match.Fights;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Runtime;
using Kesh.Simulation.Units;
using R3;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// How long this game still waits for the master to go on with the battle. One who answers, but ends no preparation or no fight, or shows a
/// result for ever, is as silent as one who is gone.
/// </summary>
/// <remarks>On a broken line his word may be under way for as long. All that he says keeps its order: once he has answered a later question, there was none.</remarks>
public sealed class RoundPatience(BattleContext battleContext, Teams teams, SharedState state, OpponentAnimationManager reveal) : IInitializable, IDisposable
{
    /// <summary>Seconds over the time that each of them has.</summary>
    private const float Grace = 15f;

    /// <summary>Seconds that a result takes to come back to the master on a bad line: only then does he go on.</summary>
    private const float LongestReturn = 10f;

    /// <summary>Seconds: a game that stood still waits no less than others.</summary>
    private const float LongestFrame = 0.1f;

    /// <summary>Seconds that his answer may take.</summary>
    private const float LongestAnswer = 30f;

    private const float Off = float.MaxValue;

    private readonly CompositeDisposable _subscriptions = [];
    private float _whole = Off;
    private float _left = Off;

    /// <summary>Real time; none before.</summary>
    private double? _overAt;

    public void Initialize() => Streams.AddRange(
        _subscriptions,
        Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, OnRoundStarted),
        Streams.Subscribe<List<BattleUnit>>(
            SyncEvent.BattleUnitsReady, _ => Wait(battleContext.Rules.GetFightDuration(state.RoundIndex) + reveal.GetTotalDuration())),
        Streams.Subscribe<PlayerEndRoundData>(
            NetPlayerEvent.RoundFinished, _ => Wait(battleContext.Rules.GetEndRoundPopupDuration(state.RoundIndex) + LongestReturn)),
        Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, _ => Stop()),

        // The next one begins anew.
        Streams.Subscribe<string>(ServerEvent.PlayerLeftRoom, _ => Begin(_whole)));

    public void Dispose() => _subscriptions.Dispose();

    /// <summary>Whether it ends in this frame.</summary>
    public bool IsOver(FrameClock clock)
    {
        if (_left == Off || battleContext.Rooms.OfflineMode || battleContext.Rooms.IsMasterClient)
        {
            return false;
        }

        _left -= float.Min(clock.RealDelta, LongestFrame);
        if (_left > 0f)
        {
            return false;
        }

        _overAt ??= clock.RealTime;
        if (battleContext.MasterHeardUntil < _overAt && _left > -LongestAnswer)
        {
            return false;
        }

        Stop();
        return true;
    }

    private void OnRoundStarted(PlayerStartRoundData data)
    {
        if (teams.IsSelf(data.PlayerId))
        {
            Wait(battleContext.Rules.GetLongestPreparation(data.RoundIndex));
        }
    }

    private void Wait(float seconds) => Begin(seconds + Grace + LineDelay.GetLongest(battleContext.Rooms));

    private void Stop() => Begin(Off);

    private void Begin(float seconds) => (_left, _whole, _overAt) = (seconds, seconds, null);
}
