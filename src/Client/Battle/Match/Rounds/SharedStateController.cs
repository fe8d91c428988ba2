using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Core.Text;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// Counts down the times of the <see cref="SharedState"/> and watches whether players minimize the game's window. A
/// player can lose by doing so for too long or, in online battles, too often.
/// </summary>
public sealed class SharedStateController(
    SharedState sharedState, BattleContext battleContext, Teams teams, Storage storage, StatisticManager stats,
    BattleManager battleManager, BattleTimeManager timeManager, FrameLoop loop)
    : IInitializable, ITickable, IDisposable
{
    /// <summary>
    /// Time for which the player can minimize the game's window, in seconds. If they return later, they lose.
    /// </summary>
    private const double LongestAbsence = 10.0;

    private readonly CompositeDisposable _subscriptions = [];

    /// <summary>
    /// Real time at which the player minimized the game's window, in seconds; null while it isn't minimized.
    /// </summary>
    private double? _lastUnfocusTime;
    private bool _collapseLimitReached;

    private IRoomClient Room => battleContext.Rooms;

    private int CollapseLimit => storage.GameSettings.BattleCollapseLimit;

    public void Initialize() => Streams.AddRange(
        _subscriptions,
        Streams.Subscribe<bool>(UiEvent.BattleFocusChanged, OnBattleFocusChanged),
        Streams.Subscribe(SyncEvent.BattleReset, OnBattleReset),
        Streams.Subscribe<PlayerFocusChangedData>(NetGlobalEvent.PlayerFocusChanged, OnPlayerFocusChanged));

    public void Dispose() => _subscriptions.Dispose();

    public void Tick()
    {
        // The other players' games may wait for this one, and fights are heard.
        loop.IsBusy |= !sharedState.IsOver && !(sharedState.IsPreparation && sharedState.FinishRoundPrepareTime == SharedState.Never);
        var now = timeManager.Timestamp;
        if (sharedState.IsPreparation)
        {
            sharedState.PrepareTimer = SharedState.GetRest(now, sharedState.StartRoundTime, sharedState.FinishRoundPrepareTime);
            foreach (var state in sharedState.States)
            {
                if (state.IsPicked)
                {
                    CountPickDown(state, now);
                }
            }
        }
        else if (sharedState.WaitForRoundFinish)
        {
            sharedState.FightTimer = SharedState.GetRest(now, sharedState.StartFightTime, sharedState.FinishFightTime);
        }
    }

    /// <summary>Updates the time left of a player's turn. The turn ends with the preparation at the latest.</summary>
    private void CountPickDown(SharedPlayerStateInfo state, int now)
    {
        state.PickTimer = SharedState.GetRest(now, state.StartPickedTime, state.FinishPickedTime);
        if (state.PickTimer > sharedState.PrepareTimer)
        {
            state.PickTimer = sharedState.PrepareTimer;
            state.StartPickedTime = now;
            state.FinishPickedTime = unchecked(now + (int)(sharedState.PrepareTimer * 1000f));
        }
    }

    private void OnBattleFocusChanged(bool hasFocus)
    {
        if (battleContext.IsTutorialFight || teams.Self is not { } self)
        {
            // Absences don't count in tutorial battles. They don't count before all players are known either, because
            // there is no battle to lose yet.
            return;
        }

        if (!hasFocus)
        {
            _lastUnfocusTime = loop.Clock.RealTime;
        }
        else
        {
            var absence = loop.Clock.RealTime - _lastUnfocusTime ?? 0.0;
            _lastUnfocusTime = null;
            if (absence >= LongestAbsence && !sharedState.IsOver)
            {
                OnBackgroundTimeLimitReached();
                return;
            }
        }

        Streams.Raise(NetGlobalEvent.PlayerFocusChanged, PlayerFocusChangedData.Create(self.PlayerId, hasFocus));
    }

    private void OnBackgroundTimeLimitReached()
    {
        Log.Info("#logic# OnBackgroundTimeLimitReached");
        Streams.Raise(UiEvent.BattleBackgroundTimeLimitReached);
        CreateDefeat().Send();
    }

    private FightFinishCommand CreateDefeat()
    {
        stats.BattleResult = FightResultType.Defeat;
        return new FightFinishCommand(
            stats.ToFightStatistics(), teams.Self.Participant, [.. battleManager.Players.Select(static player => player.Participant)]);
    }

    private void OnPlayerFocusChanged(PlayerFocusChangedData data)
    {
        if (sharedState.GetState(data.PlayerId) is not { } state)
        {
            return;
        }

        var isBack = data.Focus && !state.Focus;
        state.Focus = data.Focus;
        if (!data.Focus)
        {
            state.CollapseCount--;
            state.CollapseTimer = 10f;
        }

        if (Room.OfflineMode || !Room.IsConnected || !Room.InRoom)
        {
            return;
        }

        if (!teams.IsSelf(data.PlayerId))
        {
            // When a player comes back, the master sends them the state of the battle. This message is long, so players
            // without absences left don't get it.
            if (isBack && state.CollapseCount > 0 && Room.IsMasterClient)
            {
                state.Player?.Send(ResetSharedStateData.Create(sharedState));
            }
        }
        else if (state.CollapseCount <= 0)
        {
            OnCollapseLimitReached();
        }
        else if (data.Focus)
        {
            Streams.Raise(
                UiEvent.ShowNotification, storage.GetPhrase("battle_collapse").F(CollapseLimit, state.CollapseCount));
        }
    }

    private void OnCollapseLimitReached()
    {
        if (_collapseLimitReached)
        {
            return;
        }

        _collapseLimitReached = true;
        Log.Info("#logic# OnCollapseLimitReached");
        var (command, isTold) = (CreateDefeat(), false);
        command.OnSuccess = _ => Tell(UiEvent.CollapseLimitReached);
        command.OnError = command.OnTransportError = _ => Tell(UiEvent.BattleUnhandledError);
        command.Send();

        // Raise an event for the first reply only, because the event takes the player home. When a second reply
        // arrives, they may already be fighting another battle.
        void Tell(UiEvent outcome)
        {
            if (!_subscriptions.IsDisposed && !isTold)
            {
                isTold = true;
                Streams.Raise(outcome);
            }
        }
    }

    private void OnBattleReset()
    {
        _lastUnfocusTime = null;
        _collapseLimitReached = false;
    }
}
