using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// Round flow of co-op battles. Partners place their cards one after the other, and take turns at being first. A turn
/// ends when its player is ready or the time is over; the preparation ends after everybody's turn.
/// </summary>
public sealed class CoopGameController(
    GameControllerServices services, IFightResultsManager fightResultsManager, Tweaks tweaks, FrameLoop loop)
    : BaseGameController(services, loop)
{
    private readonly CompositeDisposable _coopDisposable = [];
    private readonly CancellationTokenSource _gone = new();
    private readonly Dictionary<Player, IDisposable> _turnEnds = [];

    protected override int PlayersMax => 4;

    /// <summary>Maximum length of one turn, in seconds.</summary>
    private float PickDuration => BattleContext.Rules.GetPrepareDuration(RoundIndex);

    public override void Initialize()
    {
        base.Initialize();
        Streams.AddRange(
            _coopDisposable,
            Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, Teams.SwapPickedPlayers),
            Streams.Subscribe<int>(NetMasterEvent.ReadyForBattle, Teams.SetPlayerBattleReady),

            // The others continue the battle, with a bot in this player's seat.
            Streams.Subscribe(UiEvent.BattleEscape, LoseAlone));
    }

    public override void Dispose()
    {
        _gone.Cancel();
        _coopDisposable.Dispose();
        base.Dispose();
    }

    protected override void BattleReady()
    {
        BattleContext.OnBattleReady(Teams);
        Teams.Init();
        if (tweaks.AutoPlay)
        {
            Teams.Self.LetBotPlay();
        }

        List<MobData> mobs = [];
        if (BattleContext.Rooms.IsMasterClient)
        {
            mobs = MobsManager.Generate(BattleManager.Players);
            StartWhenAllAreReady(mobs).Forget("#logic# Starting the battle");
        }

        Streams.Raise(NetMasterEvent.ReadyForBattle, Teams.Self.PlayerId);
        new FightStartedCommand(
            BattleContext.FightNumber, FightMode.Coop, UserInfo.DeckIndex.Value, null,
            mobs.Select(static mob => new PlacedMob(mob.SpecialCellId, mob.Coords.Row, mob.Coords.Col))).Send();
    }

    protected override void StartRound()
    {
        var dealt = BattleManager.Players.FindAll(HasHand);
        var picked = Teams.GetPickedPlayers();
        foreach (var player in BattleManager.Players.Except(dealt))
        {
            player.Summons.Value = BattleContext.Rules.GetPlayerStartRoundSummons(RoundIndex, player.Seat);
            player.IsReadyForFight = false;
            player.IsPicked = picked.Contains(player);
            player.FillBattleShop(BattleContext.GetPlayerSummonSequence(RoundIndex, player));
        }

        // These players have their cards from the previous master and may already have placed some.
        dealt.ForEach(static player => player.Summons.Value = player.ShopData.Cards.Count);
        dealt.ForEach(TakeOverTurn);
        TimePreparation();

        foreach (var player in BattleManager.Players.Except(dealt))
        {
            if (!tweaks.BreakOpponentStartRound || BattleContext.RoomInfo.IsRestart || Teams.IsSelf(player.PlayerId))
            {
                Streams.Raise(NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(player, RoundIndex));
            }
        }

        if (dealt.Count > 0)
        {
            // Bots usually begin when this client's own player gets cards, but that player may already have them.
            BattleManager.Players.FindAll(static player => player is { IsBot: true, IsPicked: true }).ForEach(static bot => SetPicked(bot, true));
            PassTurns();
        }
    }

    protected override bool IsHalfDealt(SharedState state) =>
        state.Phase == RoundPhase.Preparing && state.States.Exists(seat => seat.DealtRound != state.RoundIndex);

    protected override void TimePreparation()
    {
        FinishPreparationAfter(BattleContext.Rules.GetLongestPreparation(RoundIndex));
        BattleManager.Players.FindAll(static player => player.IsPicked).ForEach(player => EndTurnAfter(player, GetTurnLeft(player)));
    }

    protected override void RoundPrepareFinish()
    {
        BattleManager.Players.ForEach(StopTurn);
        base.RoundPrepareFinish();
    }

    protected override void OnFightReady(Player player) => EndTurn(player);

    protected override void ResumePreparation(SharedState state)
    {
        BattleManager.Players.ForEach(TakeOverTurn);
        foreach (var entry in state.States)
        {
            if (entry is { IsPicked: true, Player: { } player })
            {
                EndTurnAfter(player, entry.PickTimer);
            }
        }

        base.ResumePreparation(state);
        PassTurns();
    }

    protected override void OnFightFinishSuccess(PlayerBattleFinishData data, Amf reply) =>
        fightResultsManager.OnFinish(FightMode.Coop, data, reply, BattleContext.OnBattleFinishEnded);

    private async Task StartWhenAllAreReady(List<MobData> mobs)
    {
        await Waits.WaitForCondition(() => Teams.AllPlayersAreReadyForBattle(PlayersMax), _gone.Token);
        if (!IsActivated)
        {
            // Otherwise, the previous master has just left, and this client has already taken over the battle.
            StartBattle(mobs);
        }
    }

    private void EndTurnAfter(Player player, float seconds)
    {
        StopTurn(player);
        _turnEnds[player] = player.PickTimer.OnComplete(seconds).Subscribe(_ => EndTurn(player));
    }

    private void StopTurn(Player player)
    {
        player.PickTimer.Stop();
        if (_turnEnds.Remove(player, out var end))
        {
            end.Dispose();
        }
    }

    /// <summary>
    /// Ends a player's turn if it is their turn. A player may report twice that they are ready, and the second report
    /// must not affect their partner's turn.
    /// </summary>
    private void EndTurn(Player player)
    {
        if (!IsActivated || Phase != RoundPhase.Preparing || !player.IsPicked)
        {
            return;
        }

        StopTurn(player);
        player.IsReadyForFight = true;
        SetPicked(player, false);
        if (Teams.GetTeammate(player) is { IsReadyForFight: false } teammate)
        {
            SetPicked(teammate, true);
            EndTurnAfter(teammate, PickDuration);
        }
        else if (BattleManager.Players.TrueForAll(static other => other.IsReadyForFight))
        {
            RoundPrepareFinish();
        }
    }

    /// <summary>
    /// Returns how long a player's turn still lasts, in seconds. If it hasn't begun yet, this is its full length.
    /// </summary>
    private float GetTurnLeft(Player player) => HasHand(player) && State.GetState(player) is { IsPicked: true } seat
        ? SharedState.GetRest(Time.Timestamp, seat.StartPickedTime, seat.FinishPickedTime)
        : PickDuration;

    /// <summary>
    /// Continues a player's turn where the previous master stopped. A player whose turn is over counts as ready, even
    /// if they haven't reported it, because their time may have run out.
    /// </summary>
    private void TakeOverTurn(Player player)
    {
        if (State.GetState(player) is { } seat)
        {
            (player.IsPicked, player.IsReadyForFight) = (seat.IsPicked, seat.IsReadyForFight || seat is { WasPicked: true, IsPicked: false });
        }
    }

    /// <summary>
    /// Gives the turn to players whose partners have finished theirs while there was no master, or ends the preparation
    /// if all players have.
    /// </summary>
    private void PassTurns()
    {
        foreach (var player in BattleManager.Players)
        {
            if (player is { IsPicked: false, IsReadyForFight: false } && Teams.GetTeammate(player) is { IsReadyForFight: true })
            {
                SetPicked(player, true);
                EndTurnAfter(player, PickDuration);
            }
        }

        if (BattleManager.Players.TrueForAll(static player => player.IsReadyForFight))
        {
            RoundPrepareFinish();
        }
    }

    private static void SetPicked(Player player, bool isPicked)
    {
        player.IsPicked = isPicked;
        Streams.Raise(NetGlobalEvent.PlayerPicked, PlayerPickedData.Create(player));
    }
}
