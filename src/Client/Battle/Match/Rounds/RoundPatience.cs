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
/// Decides how long this game waits for the master to continue the battle. A master that answers pings but never ends a
/// preparation or a fight, or never starts the next round, is treated like one that doesn't answer.
/// </summary>
/// <remarks>
/// On a broken line, the master's message may just be late. So when the waiting time is over, this game first waits
/// until the master has answered a newer ping. Messages arrive in order, so all earlier messages of the master have
/// arrived by then.
/// </remarks>
public sealed class RoundPatience(BattleContext battleContext, Teams teams, SharedState state, OpponentAnimationManager reveal) : IInitializable, IDisposable
{
    /// <summary>
    /// Time by which a preparation, a fight or the break after it may last longer than planned, in seconds.
    /// </summary>
    private const float Grace = 15f;

    /// <summary>
    /// Additional time to wait after a round's result, in seconds. The master continues only when its own message with
    /// the result has come back from the room, which may take this long on a bad line.
    /// </summary>
    private const float LongestReturn = 10f;

    /// <summary>
    /// Maximum time by which a single frame shortens the waiting time, in seconds. Otherwise, a game that was frozen
    /// would give up too early.
    /// </summary>
    private const float LongestFrame = 0.1f;

    /// <summary>Longest time to wait for an answer to a ping after the waiting time is over, in seconds.</summary>
    private const float LongestAnswer = 30f;

    private const float Off = float.MaxValue;

    private readonly CompositeDisposable _subscriptions = [];
    private float _whole = Off;
    private float _left = Off;

    /// <summary>Real time at which the waiting time ran out, in seconds; null if it hasn't run out.</summary>
    private double? _overAt;

    public void Initialize() => Streams.AddRange(
        _subscriptions,
        Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, OnRoundStarted),
        Streams.Subscribe<List<BattleUnit>>(
            SyncEvent.BattleUnitsReady, _ => Wait(battleContext.Rules.GetFightDuration(state.RoundIndex) + reveal.GetTotalDuration())),
        Streams.Subscribe<PlayerEndRoundData>(
            NetPlayerEvent.RoundFinished, _ => Wait(battleContext.Rules.GetEndRoundPopupDuration(state.RoundIndex) + LongestReturn)),
        Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, _ => Stop()),

        // Start the waiting time again when a player leaves. If it was the master, the new master needs the full time.
        Streams.Subscribe<string>(ServerEvent.PlayerLeftRoom, _ => Begin(_whole)));

    public void Dispose() => _subscriptions.Dispose();

    /// <summary>Counts down by one frame. Returns true once, when it is time to give up on the master.</summary>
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
