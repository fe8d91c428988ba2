/*
 * Supplies the two-player steps of a battle's round flow on top of the base controller.
 * BattleReady sets the two player fields, which StartRound then deals to and OnBattleReset clears
 * again. Each deal clears a player's ready flag, and OnFightReady ends the preparation once the
 * flags of all players are set. The escape handlers registered in Initialize can finish the battle
 * outside this cycle.
 */
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.User.Commands;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// Round flow of duels and of the battles in adventure runs. Both players place their cards at the same time, until
/// both are ready or the time is over.
/// </summary>
public sealed class DuelGameController(
    GameControllerServices services, IFightResultsManager fightResultsManager, Tweaks tweaks, FrameLoop loop)
    : BaseGameController(services, loop)
{
    private readonly CompositeDisposable _duelDisposable = [];
    /// <summary>
    /// Null until BattleReady and again after OnBattleReset, despite the non-nullable type, so a
    /// round may only start between the two.
    /// </summary>
    private Player _player = null!;
    private Player _opponent = null!;

    protected override int PlayersMax => 2;

    public override void Initialize()
    {
        base.Initialize();
        // OpponentEscape carries the id of the player who left, while the offline event has none,
        // so the user's own id is passed instead.
        Streams.AddRange(
            _duelDisposable,
            Streams.Subscribe<int>(NetMasterEvent.OpponentEscape, OnEscape),
            Streams.Subscribe(UiEvent.OfflinePlayerEscape, () => OnEscape(UserInfo.Id.Value)),
            Streams.Subscribe(UiEvent.SlavePlayerEscape, LoseAlone));
    }

    public override void Dispose()
    {
        _duelDisposable.Dispose();
        base.Dispose();
    }

    protected override void BattleReady()
    {
        Log.Info("#pve# DuelGameController . BattleReady");
        BattleContext.OnBattleReady(Teams);
        Teams.Init();
        if (tweaks.AutoPlay)
        {
            Teams.Self.LetBotPlay();
        }

        _player = Teams.Self;
        // The list must already hold a player of the other team, because the opponent is used
        // below without a null check.
        _opponent = BattleManager.Players.Find(player => player.Team == LogicUtils.Invert(_player.Team))!;
        Stats.LogBattleStart(_opponent);
        // Stays empty on a client that isn't the master, so the command below then reports no
        // mobs.
        List<MobData> mobs = [];
        if (BattleContext.Rooms.IsMasterClient)
        {
            mobs = MobsManager.Generate(BattleManager.Players);
            StartBattle(mobs);
        }

        new FightStartedCommand(
            BattleContext.FightNumber, BattleContext.FightMode, UserInfo.DeckIndex.Value, _opponent.Participant,
            mobs.Select(static mob => new PlacedMob(mob.SpecialCellId, mob.Coords.Row, mob.Coords.Col))).Send();
    }

    protected override void StartRound()
    {
        Log.Info("#pve# DuelGameController.StartRound");
        TimePreparation();
        // Both hands are dealt before the messages are raised, because each message is created
        // from its player's current state.
        Deal(_player, BattleContext.Rules.GetPlayerStartRoundSummons(RoundIndex, _player.Seat));
        Deal(_opponent, BattleContext.Rules.GetOpponentStartRoundSummons(RoundIndex, _opponent.Seat));
        Log.Info($"#pve# _player.ShopData.Cards.Count={_player.ShopData.Cards.Count}");
        Streams.Raise(NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(_player, RoundIndex));
        // Holds back only the opponent's message; their hand has been dealt either way.
        if (!tweaks.BreakOpponentStartRound && !BattleContext.RoomInfo.IsRestart)
        {
            Streams.Raise(NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(_opponent, RoundIndex));
        }
    }

    protected override void TimePreparation() => FinishPreparationAfter(BattleContext.Rules.GetPrepareDuration(RoundIndex));

    protected override void OnFightReady(Player player)
    {
        player.IsReadyForFight = true;
        // The first player to be ready changes only their own flag; the second one completes the
        // set and ends the preparation.
        if (BattleManager.Players.TrueForAll(static other => other.IsReadyForFight))
        {
            RoundPrepareFinish();
        }
    }

    protected override void OnBattleReset()
    {
        Log.Info("#pve# DuelGameController . OnBattleReset");
        _player = _opponent = null!;
        base.OnBattleReset();
    }

    protected override void OnFightFinishSuccess(PlayerBattleFinishData data, Amf reply)
    {
        Log.Info("#pve# DuelGameController.OnFightFinishSuccess");
        fightResultsManager.OnFinish(BattleContext.FightMode, data, reply, BattleContext.OnBattleFinishEnded);
    }

    private void Deal(Player player, int summons)
    {
        // Must also happen when the hand is kept, or a flag from earlier could end the new
        // preparation too soon.
        player.IsReadyForFight = false;
        if (HasHand(player))
        {
            // The previous master disappeared between the two hands. Its bot keeps the cards that it had dealt itself.
            player.Summons.Value = player.ShopData.Cards.Count;
            return;
        }

        player.Summons.Value = summons;
        player.FillBattleShop(BattleContext.GetPlayerSummonSequence(RoundIndex, player));
    }

    /// <summary>
    /// The other team wins: if a blue player leaves, red is the winner. An id that belongs to no
    /// player is ignored.
    /// </summary>
    private void OnEscape(int playerId)
    {
        if (Teams.GetPlayer(playerId) is { } leaver)
        {
            FinishBattle(LogicUtils.ToWinnerType(LogicUtils.Invert(leaver.Team)));
        }
    }
}
