using Kesh.Client.Battle.Match.Fights;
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
using Kesh.Simulation.Modes;
using Kesh.Simulation.Units;
using R3;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// Keeps the <see cref="SharedState"/> of this client by the room's messages and counts its times down. Who is away from
/// the game's window for too long, or too often, loses.
/// </summary>
public sealed class SharedStateController(
    SharedState sharedState, BattleContext battleContext, Teams teams, Storage storage, StatisticManager stats,
    BattleManager battleManager, OpponentAnimationManager opponentAnimationManager, BattleTimeManager timeManager, FrameLoop loop)
    : IInitializable, ITickable, IDisposable
{
    /// <summary>Seconds.</summary>
    private const double LongestAbsence = 10.0;

    private readonly CompositeDisposable _subscriptions = [];

    /// <summary>Real time; none while the player is here.</summary>
    private double? _lastUnfocusTime;
    private bool _collapseLimitReached;
    private bool _battleFinished;

    /// <summary>The player isn't ready after all; that he was, the room has yet to tell.</summary>
    private bool _isReadyTakenBack;

    private IRoomClient Room => battleContext.Rooms;

    private int CollapseLimit => storage.GameSettings.BattleCollapseLimit;

    public void Initialize() => Streams.AddRange(
        _subscriptions,
        Streams.Subscribe(UiEvent.TeamsReady, OnTeamsReady),
        Streams.Subscribe<bool>(UiEvent.BattleFocusChanged, OnBattleFocusChanged),
        Streams.Subscribe<ResetSharedStateData>(NetPlayerEvent.ResetSharedState, data => sharedState.Fill(data.SharedState)),
        Streams.Subscribe(SyncEvent.BattleReset, OnBattleReset),
        Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, _ => _battleFinished = true),
        Streams.Subscribe<PlayerEndRoundData>(NetPlayerEvent.RoundFinished, OnRoundFinished),
        Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, OnRoundStarted),
        Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, () => (sharedState.IsPreparation, sharedState.PrepareTimer) = (false, 0f)),
        Streams.Subscribe<List<BattleUnit>>(SyncEvent.BattleUnitsReady, _ => OnBattleUnitsReady()),
        Streams.Subscribe(SyncEvent.RoundFightStarted, () => sharedState.StartRoundFightTime = battleContext.StartRoundFightTime),
        Streams.Subscribe<SquadUpdateData>(NetGlobalEvent.SquadUpdate, OnSquadUpdate),
        Streams.Subscribe<int>(NetGlobalEvent.FightReady, OnFightReady),
        Streams.Subscribe<int>(NetMasterEvent.FightNotReady, OnFightNotReady),
        Streams.Subscribe<PlayerPickedData>(NetGlobalEvent.PlayerPicked, OnPlayerPicked),
        Streams.Subscribe<PlayerFocusChangedData>(NetGlobalEvent.PlayerFocusChanged, OnPlayerFocusChanged));

    public void Dispose() => _subscriptions.Dispose();

    public void Tick()
    {
        var now = timeManager.Timestamp;
        if (sharedState.IsPreparation)
        {
            sharedState.PrepareTimer = GetRest(now, sharedState.StartRoundTime, sharedState.FinishRoundPrepareTime);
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
            sharedState.FightTimer = GetRest(now, sharedState.StartFightTime, sharedState.FinishFightTime);
        }
    }

    /// <summary>Seconds left of a span of the battle clock.</summary>
    private static float GetRest(int now, int start, int finish)
    {
        var total = unchecked(finish - start) / 1000f;
        return Math.Clamp(total - (unchecked(now - start) / 1000f), 0f, MathF.Max(0f, total));
    }

    private static void StartPick(SharedPlayerStateInfo state, int now)
    {
        state.StartPickedTime = now;
        state.FinishPickedTime = SharedState.GetFinishTime(now, state.PickTimer);
    }

    /// <summary>A turn ends with the preparation at the latest.</summary>
    private void CountPickDown(SharedPlayerStateInfo state, int now)
    {
        state.PickTimer = GetRest(now, state.StartPickedTime, state.FinishPickedTime);
        if (state.PickTimer > sharedState.PrepareTimer)
        {
            state.PickTimer = sharedState.PrepareTimer;
            state.StartPickedTime = now;
            state.FinishPickedTime = unchecked(now + (int)(sharedState.PrepareTimer * 1000f));
        }
    }

    private float LimitToPreparation(float seconds) =>
        sharedState.PrepareTimer > 0f ? MathF.Min(seconds, sharedState.PrepareTimer) : seconds;

    private void OnTeamsReady()
    {
        if (_battleFinished)
        {
            return;
        }

        Log.Info("#pve# SharedStateController.OnTeamsReady");
        TakeSeats();
    }

    /// <summary>The room knows them before anybody has come: a quick master deals the first hand before the teams are ready here.</summary>
    private void TakeSeats()
    {
        var seats = battleContext.RoomInfo.Players;
        sharedState.States.RemoveAll(state => !seats.Exists(seat => seat.UserId == state.PlayerId));
        foreach (var seat in seats)
        {
            var state = sharedState.GetState(seat.UserId);
            if (state == null)
            {
                sharedState.States.Add(state = new SharedPlayerStateInfo
                {
                    PlayerId = seat.UserId, CollapseCount = CollapseLimit,
                    LastSummons = battleContext.Rules.GetStartRoundSummons(0, new BattleSeat((Team)seat.TeamId, seat.Order)),
                });
            }

            if (state.Player == null && teams.GetPlayer(seat.UserId) is { } player)
            {
                state.Player = player;
                TellHand(state);
            }
        }
    }

    private SharedPlayerStateInfo? FindState(int playerId)
    {
        if (sharedState.States.Count == 0)
        {
            TakeSeats();
        }

        return sharedState.GetState(playerId);
    }

    private void OnRoundStarted(PlayerStartRoundData data)
    {
        opponentAnimationManager.Clear();
        sharedState.RoundIndex = data.RoundIndex;
        sharedState.PrepareDuration = battleContext.Rules.GetPrepareDuration(data.RoundIndex);
        var now = timeManager.Timestamp;
        if (teams.IsSelf(data.PlayerId))
        {
            sharedState.IsPreparation = true;
            sharedState.PrepareTimer = battleContext.Rules.GetLongestPreparation(data.RoundIndex);
            sharedState.StartRoundTime = now;
            sharedState.FinishRoundPrepareTime = SharedState.GetFinishTime(now, sharedState.PrepareTimer);
            _isReadyTakenBack = false;
        }

        if (FindState(data.PlayerId) is not { } state)
        {
            return;
        }

        state.IsReadyForFight = false;
        state.IsPicked = state.WasPicked = data.IsPicked;
        state.PickTimer = LimitToPreparation(sharedState.PrepareDuration);
        if (state.IsPicked)
        {
            StartPick(state, now);
        }

        state.ShopCards = [.. data.ShopData.Cards];
        TellHand(state);
        if (state.ShopCards.Count > 0)
        {
            CountIdsOn(state, state.ShopCards.Max(static card => card.UniqId));
        }
    }

    /// <summary>Bots know their own.</summary>
    private static void TellHand(SharedPlayerStateInfo state)
    {
        if (state.Player is { IsBot: false } player)
        {
            player.Hold(state.ShopCards);
        }
    }

    private static void CountIdsOn(SharedPlayerStateInfo state, int largestId) =>
        state.NextUniqId = int.Max(state.NextUniqId, (largestId % Player.MaxUniqIndex) + 1);

    private void OnPlayerPicked(PlayerPickedData data)
    {
        if (FindState(data.PlayerId) is { } state)
        {
            state.IsPicked = data.IsPicked;
            state.WasPicked |= data.IsPicked;
            state.PickTimer = LimitToPreparation(sharedState.PrepareDuration);
            if (state.IsPicked)
            {
                StartPick(state, timeManager.Timestamp);
            }
        }
    }

    private void OnFightReady(int playerId)
    {
        if (teams.IsSelf(playerId) && _isReadyTakenBack)
        {
            _isReadyTakenBack = false;
        }
        else if (FindState(playerId) is { } state)
        {
            (state.IsPicked, state.IsReadyForFight, state.PickTimer) = (false, true, 0f);
        }
    }

    private void OnFightNotReady(int playerId)
    {
        if (sharedState is { IsPreparation: true } && FindState(playerId) is { } state)
        {
            _isReadyTakenBack |= teams.IsSelf(playerId) && !state.IsReadyForFight;
            state.IsReadyForFight = false;
        }
    }

    private void OnBattleUnitsReady()
    {
        sharedState.FightTimer =
            battleContext.Rules.GetFightDuration(sharedState.RoundIndex) + opponentAnimationManager.GetTotalDuration();
        sharedState.StartFightTime = timeManager.Timestamp;
        sharedState.FinishFightTime = unchecked(sharedState.StartFightTime + (int)(sharedState.FightTimer * 1000f));
        sharedState.TotalFightFrames = battleContext.Speed.GetFrames(sharedState.FightTimer);
        sharedState.WaitForRoundFinish = true;
    }

    private void OnRoundFinished(PlayerEndRoundData data)
    {
        sharedState.WaitForRoundFinish = false;
        sharedState.RoundHistory.Clear();
        sharedState.RoundHistory.AddRange(data.RoundHistory);
    }

    private void OnSquadUpdate(SquadUpdateData data)
    {
        if (FindState(data.PlayerId) is not { } state)
        {
            return;
        }

        state.ShopCards.RemoveAll(card => data.Squad.Exists(unit => unit.UniqId == card.UniqId));

        // Who left the field is back in the hand.
        state.ShopCards.AddRange(
            from unit in state.SquadInfo
            where !data.Squad.Exists(other => other.UniqId == unit.UniqId)
            select new ShopCard { UniqId = unit.UniqId, CardId = unit.CardUnitId, LevelIndex = unit.LevelIndex });
        if (data.Squad.Count > 0)
        {
            CountIdsOn(state, data.Squad.Max(static unit => unit.UniqId));
        }

        state.LastSummons = data.Summons;
        state.SquadInfo = [.. data.Squad];
        TellHand(state);
    }

    private void OnBattleFocusChanged(bool hasFocus)
    {
        if (battleContext.IsTutorialFight || teams.Self is not { } self)
        {
            // Until all have come there is no battle to lose.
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
            if (absence >= LongestAbsence && !_battleFinished)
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
        if (FindState(data.PlayerId) is not { } state)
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
            // As often as he may be away: it is a long answer.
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

        // Either leads home: a late answer would end the battle that the player fights by then.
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
        _collapseLimitReached = _battleFinished = _isReadyTakenBack = false;
        sharedState.Clear();
    }
}
