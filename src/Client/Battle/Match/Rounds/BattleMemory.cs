using Kesh.Client.Battle.Match.Fights;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Runtime;
using Kesh.Simulation.Field;
using Kesh.Simulation.Modes;
using Kesh.Simulation.Units;
using R3;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// Applies each accepted message to the <see cref="SharedState"/> before any other object receives the message. So all
/// objects that react to the message find the current state there.
/// </summary>
/// <remarks>
/// The state also depends on some events of this machine, which come from the event bus. This class must subscribe to
/// them before the classes that read the state.
/// </remarks>
public sealed class BattleMemory(
    SharedState state, BattleContext battleContext, Teams teams, Storage storage, BattleTimeManager timeManager, OpponentAnimationManager reveal,
    RoomMessageGate gate) : IInitializable, IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];

    /// <summary>
    /// Cells on which mobs were at the start of the battle, as Blue sees them. Mobs that have died since are included,
    /// because some clients may learn of their death earlier than others.
    /// </summary>
    private readonly HashSet<Coords> _mobCells = [];

    public SharedState State => state;

    public OwnPreparation Own { get; private set; } = new();

    public void Initialize()
    {
        gate.Memory = this;
        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe(UiEvent.TeamsReady, OnTeamsReady),
            Streams.Subscribe<List<BattleUnit>>(SyncEvent.BattleUnitsReady, _ => OnBattleUnitsReady()),
            Streams.Subscribe(SyncEvent.RoundFightStarted, () => state.StartRoundFightTime = battleContext.StartRoundFightTime),
            Streams.Subscribe<int>(NetMasterEvent.FightNotReady, OnFightNotReady),
            Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, _ => state.IsOver = true),
            Streams.Subscribe(SyncEvent.BattleReset, OnBattleReset));
    }

    public void Dispose()
    {
        if (gate.Memory == this)
        {
            gate.Memory = null;
        }

        _subscriptions.Dispose();
    }

    /// <summary>
    /// Applies a message to the state. Call it right before the message is delivered. If it places units on cells that
    /// the partner already has, these units get other cells, in the message too.
    /// </summary>
    public void Take(RoomMessage message)
    {
        switch (message.Code, message.Content)
        {
            case ((byte)NetPlayerEvent.BattleStarted, PlayerStartBattleData data):
                state.HasBegun = true;
                _mobCells.Clear();
                _mobCells.UnionWith(data.Mobs.Select(static mob => mob.Coords));
                break;
            case ((byte)NetGlobalEvent.RoundStarted, PlayerStartRoundData data):
                OnRoundStarted(data, message);
                break;
            case ((byte)NetGlobalEvent.SquadUpdate, SquadUpdateData data):
                OnSquadUpdate(data);
                break;
            case ((byte)NetGlobalEvent.PlayerPicked, PlayerPickedData data):
                OnPlayerPicked(data, message.SaidAt);
                break;
            case ((byte)NetGlobalEvent.FightReady, int playerId):
                OnFightReady(playerId);
                break;
            case ((byte)NetGlobalEvent.RoundPreparationFinished, _):
                (state.Phase, state.PrepareTimer) = (RoundPhase.Fighting, 0f);
                state.States.ForEach(static seat => seat.CardsLeft = seat.ShopCards.Count);
                break;
            case ((byte)NetPlayerEvent.RoundFinished, PlayerEndRoundData data):
                state.Phase = RoundPhase.Decided;
                state.RoundHistory.Clear();
                state.RoundHistory.AddRange(data.RoundHistory);
                break;
            case ((byte)NetPlayerEvent.ResetSharedState, ResetSharedStateData data):
                OnResetSharedState(data.SharedState);
                break;
        }
    }

    private static void StartPick(SharedPlayerStateInfo seat, int now)
    {
        seat.StartPickedTime = now;
        seat.FinishPickedTime = SharedState.GetFinishTime(now, seat.PickTimer);
    }

    /// <summary>Updates the player's list of cards. Bots keep their own list.</summary>
    private static void TellHand(SharedPlayerStateInfo seat)
    {
        if (seat.Player is { IsBot: false } player)
        {
            player.Hold(seat.ShopCards);
        }
    }

    private static void CountIdsOn(SharedPlayerStateInfo seat, int largestId) =>
        seat.NextUniqId = int.Max(seat.NextUniqId, (largestId % Player.MaxUniqIndex) + 1);

    private float LimitToPreparation(float seconds) => state.PrepareTimer > 0f ? MathF.Min(seconds, state.PrepareTimer) : seconds;

    private void OnTeamsReady()
    {
        if (!state.IsOver)
        {
            Log.Info("#pve# SharedStateController.OnTeamsReady");
            TakeSeats();
        }
    }

    /// <summary>
    /// Creates an entry for each seat of the room. This can't wait until the teams are ready, because a fast master may
    /// deal the first cards before that.
    /// </summary>
    private void TakeSeats()
    {
        var seats = battleContext.RoomInfo.Players;
        state.States.RemoveAll(known => !seats.Exists(seat => seat.UserId == known.PlayerId));
        foreach (var seat in seats)
        {
            var known = state.GetState(seat.UserId);
            if (known == null)
            {
                state.States.Add(known = new SharedPlayerStateInfo
                {
                    PlayerId = seat.UserId, CollapseCount = storage.GameSettings.BattleCollapseLimit,
                    LastSummons = battleContext.Rules.GetStartRoundSummons(0, new BattleSeat((Team)seat.TeamId, seat.Order)),
                });
            }

            if (known.Player == null && teams.GetPlayer(seat.UserId) is { } player)
            {
                known.Player = player;
                TellHand(known);
            }
        }
    }

    private SharedPlayerStateInfo? FindSeat(int playerId)
    {
        if (state.States.Count == 0)
        {
            TakeSeats();
        }

        return state.GetState(playerId);
    }

    private void OnRoundStarted(PlayerStartRoundData data, RoomMessage message)
    {
        var rules = battleContext.Rules;
        var now = timeManager.Timestamp;
        state.RoundIndex = data.RoundIndex;
        state.PrepareDuration = rules.GetPrepareDuration(data.RoundIndex);
        if (teams.IsSelf(data.PlayerId))
        {
            state.Phase = RoundPhase.Preparing;
            state.PrepareTimer = rules.GetLongestPreparation(data.RoundIndex);
            state.StartRoundTime = now;
            state.FinishRoundPrepareTime = SharedState.GetFinishTime(now, state.PrepareTimer);
            Own = new OwnPreparation
            {
                Dealer = message.SenderId, StartTime = message.SaidAt, TurnStartTime = data.IsPicked ? message.SaidAt : null,
            };
        }

        if (FindSeat(data.PlayerId) is not { } seat)
        {
            return;
        }

        seat.Deal(data.RoundIndex, data.ShopData.Cards);
        seat.IsReadyForFight = false;
        seat.IsPicked = seat.WasPicked = data.IsPicked;
        seat.PickTimer = LimitToPreparation(state.PrepareDuration);
        if (seat.IsPicked)
        {
            StartPick(seat, now);
        }

        TellHand(seat);
        if (seat.ShopCards.Count > 0)
        {
            CountIdsOn(seat, seat.ShopCards.Max(static card => card.UniqId));
        }
    }

    private void OnSquadUpdate(SquadUpdateData data)
    {
        if (FindSeat(data.PlayerId) is not { } seat)
        {
            return;
        }

        SeparateFromPartner(data, seat);
        seat.ShopCards.RemoveAll(card => data.Squad.Exists(unit => unit.UniqId == card.UniqId));

        // Units that were taken off the field return to the hand.
        seat.ShopCards.AddRange(
            from unit in seat.SquadInfo
            where !data.Squad.Exists(other => other.UniqId == unit.UniqId)
            select new ShopCard { UniqId = unit.UniqId, CardId = unit.CardUnitId, LevelIndex = unit.LevelIndex });
        if (data.Squad.Count > 0)
        {
            CountIdsOn(seat, data.Squad.Max(static unit => unit.UniqId));
        }

        seat.LastSummons = data.Summons;
        seat.SquadInfo = [.. data.Squad];
        TellHand(seat);
    }

    private void SeparateFromPartner(SquadUpdateData data, SharedPlayerStateInfo seat)
    {
        var seats = battleContext.RoomInfo.Players;
        if (seats.Find(own => own.UserId == data.PlayerId) is { } own
            && seats.Find(other => other != own && other.TeamId == own.TeamId) is { } partner && FindSeat(partner.UserId) is { } partnerSeat)
        {
            var isBlue = (Team)own.TeamId == Team.Blue;
            var field = battleContext.Field;
            SharedHalf.Separate(
                data.Squad, seat.SquadInfo, partnerSeat.SquadInfo, [.. _mobCells.Select(cell => isBlue ? cell : cell.Transpose(field))], field);
        }
    }

    private void OnPlayerPicked(PlayerPickedData data, int saidAt)
    {
        if (teams.IsSelf(data.PlayerId))
        {
            Own.HadTurn |= !data.IsPicked;
            Own.TurnStartTime = data.IsPicked ? saidAt : null;
        }

        if (FindSeat(data.PlayerId) is { } seat)
        {
            seat.IsPicked = data.IsPicked;
            seat.WasPicked |= data.IsPicked;
            seat.PickTimer = LimitToPreparation(state.PrepareDuration);
            if (seat.IsPicked)
            {
                StartPick(seat, timeManager.Timestamp);
            }
        }
    }

    private void OnFightReady(int playerId)
    {
        var isSelf = teams.IsSelf(playerId);
        Own.WasReady |= isSelf;
        if (isSelf && Own.ReadyTakenBack > 0)
        {
            Own.ReadyTakenBack--;
        }
        else if (FindSeat(playerId) is { } seat)
        {
            (seat.IsPicked, seat.IsReadyForFight, seat.PickTimer) = (false, true, 0f);
        }
    }

    /// <summary>
    /// Takes over what the master reports about the players, but not whether this game's own player is ready. A master
    /// could falsely report the player as ready and then leave, so that the next master would end the preparation too
    /// early.
    /// </summary>
    private void OnResetSharedState(SharedState received)
    {
        var own = state.GetState(teams.Self);
        var isReady = own?.IsReadyForFight == true;
        state.Fill(received);
        own?.IsReadyForFight = isReady;
    }

    private void OnFightNotReady(int playerId)
    {
        if (state.IsPreparation && FindSeat(playerId) is { } seat)
        {
            Own.ReadyTakenBack += teams.IsSelf(playerId) && !seat.IsReadyForFight ? 1 : 0;
            seat.IsReadyForFight = false;
        }
    }

    private void OnBattleUnitsReady()
    {
        state.FightTimer = battleContext.Rules.GetFightDuration(state.RoundIndex) + reveal.GetTotalDuration();
        state.StartFightTime = timeManager.Timestamp;
        state.FinishFightTime = unchecked(state.StartFightTime + (int)(state.FightTimer * 1000f));
        state.TotalFightFrames = battleContext.Speed.GetFrames(state.FightTimer);
    }

    private void OnBattleReset()
    {
        state.Clear();
        _mobCells.Clear();
        Own = new OwnPreparation();
    }
}
