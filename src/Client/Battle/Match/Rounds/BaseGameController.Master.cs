using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using Kesh.Simulation.Units;
using R3;

namespace Kesh.Client.Battle.Match.Rounds;

/// <content>
/// The master's work: starting and ending the rounds and the battle. The master is the client that leads the battle.
/// </content>
public abstract partial class BaseGameController
{
    /// <summary>Minimum time that the master waits after it has sent a round's result, in seconds.</summary>
    private const float ResultSeconds = 0.7f;

    private CompositeDisposable? _activeDisposable;

    /// <summary>Subscriptions that detect when the running fight ends before its time is up.</summary>
    private CompositeDisposable? _roundDisposable;
    private CancellationTokenSource _finishingRound = new();
    private IDisposable? _preparing;

    /// <summary>
    /// Current phase of the round. Only the master updates it. Requests that don't fit the phase are ignored. The phase
    /// in the <see cref="SharedState"/> changes a little later, when the master's own message has come back from the
    /// room.
    /// </summary>
    protected RoundPhase Phase { get; private set; }

    public void Activate(SharedState? sharedState)
    {
        Log.Info($"#pve# BaseGameController.Activate, sharedState={sharedState}");
        IsActivated = true;
        if (sharedState != null)
        {
            RepeatLatestNews(sharedState);
            Resume(sharedState);
        }

        _activeDisposable?.Dispose();
        _activeDisposable = [];
        Streams.AddRange(
            _activeDisposable,
            Streams.Subscribe<int>(NetGlobalEvent.FightReady, OnFightReady),
            Streams.Subscribe<int>(NetMasterEvent.FightNotReady, OnFightNotReady),
            Streams.Subscribe(UiEvent.FinishIntro, OnIntroFinished),
            Streams.Subscribe<PlayerPickedData>(NetGlobalEvent.PlayerPicked, OnPlayerPicked));
        Log.Info("#logic# BaseGameController activated");
    }

    public void Deactivate()
    {
        IsActivated = false;
        _activeDisposable?.Dispose();
        _activeDisposable = null;
        Log.Info("#logic# BaseGameController deactivated");
    }

    /// <summary>Starts a round's preparation.</summary>
    protected abstract void StartRound();

    /// <summary>Gives the players the full time of the preparation, starting now.</summary>
    protected abstract void TimePreparation();

    /// <summary>Called when a player reports during the preparation that they are ready.</summary>
    protected abstract void OnFightReady(Player player);

    /// <summary>
    /// Whether the previous master stopped while it dealt the latest round's cards, so that only some players have
    /// them.
    /// </summary>
    protected virtual bool IsHalfDealt(SharedState state) => false;

    /// <summary>
    /// Whether the player already has the cards of the round that begins, because the previous master has dealt them.
    /// </summary>
    protected bool HasHand(Player player) => State.GetState(player)?.DealtRound == RoundIndex;

    /// <summary>Continues a preparation that the previous master started.</summary>
    protected virtual void ResumePreparation(SharedState state) => FinishPreparationAfter(state.PrepareTimer);

    /// <summary>Ends the preparation, if one is running.</summary>
    protected virtual void RoundPrepareFinish()
    {
        if (IsActivated && Phase == RoundPhase.Preparing)
        {
            Phase = RoundPhase.Fighting;
            PrepareTimer.Stop();
            Streams.Raise(NetGlobalEvent.RoundPreparationFinished);
            WatchFight();
        }
    }

    protected void StartBattle(List<MobData> mobs)
    {
        Log.Info("#pve# BaseBattleController.StartBattle");
        Activate(null);
        TellOfStart(mobs);
        Streams.Raise(SyncEvent.BattleStartedWithMode, BattleContext.FightMode);
        if (_isBattleIntroFinished)
        {
            // Usually, the end of the master's intro starts the first round. Here, the other players became ready only
            // after that, so start the round now.
            OpenRound();
        }
    }

    protected void FinishBattle(WinnerType winner)
    {
        foreach (var player in BattleManager.Players)
        {
            player.BattleResult = LogicUtils.ToBattleResultType(winner, player.Team);
            player.Send(PlayerBattleFinishData.Create(WinHistory, winner, player.BattleResult, Teams.GetOpponentInfo(player)));
        }

        EndGame();
    }

    /// <param name="seconds">Time left, in seconds. 0 or less ends the preparation at once.</param>
    protected void FinishPreparationAfter(float seconds)
    {
        _preparing?.Dispose();
        PrepareTimer.Stop();
        if (seconds <= 0f)
        {
            RoundPrepareFinish();
            return;
        }

        _preparing = PrepareTimer.OnComplete(seconds).Subscribe(_ => RoundPrepareFinish());
    }

    private void TellOfStart(List<MobData> mobs) => BattleManager.Players.ForEach(
        player => player.Send(PlayerStartBattleData.Create(player, Teams.GetOpponentInfo(player), mobs)));

    /// <summary>
    /// Announces the start of the battle or the latest round's result again. The previous master told each player
    /// separately, and may have disappeared before it had told all of them.
    /// </summary>
    private void RepeatLatestNews(SharedState state)
    {
        if (state.States.Exists(seat => seat.DealtRound >= state.RoundHistory.Count))
        {
            // The cards of a round are dealt only after all players were told.
            return;
        }

        if (state.RoundHistory.Count == 0)
        {
            TellOfStart(state.HasBegun ? MobsManager.Describe() : MobsManager.Generate(BattleManager.Players));
        }
        else if (_latestResult is { } latest)
        {
            foreach (var player in BattleManager.Players.Where(player => !Teams.IsSelf(player.PlayerId)))
            {
                player.Send(latest.For(LogicUtils.ToBattleResultType(latest.RoundHistory[^1], player.Team)));
            }
        }
    }

    private void OpenRound()
    {
        if (IsActivated)
        {
            Phase = RoundPhase.Preparing;
            BattleContext.RenewRules();
            StartRound();
        }
    }

    private void OnIntroFinished()
    {
        // Start the first round only if none has begun. While this client was showing the intro, it may have become the
        // master of a battle that is already in a later phase.
        if (Phase == RoundPhase.None)
        {
            OpenRound();
        }
    }

    private void WatchFight()
    {
        _roundDisposable?.Dispose();
        _roundDisposable = [];
        Streams.AddRange(
            _roundDisposable,
            PlayerManager.CastleHp.Where(static hp => hp <= 0).Subscribe(_ => FinishRound()),
            PlayerManager.OpponentCastleHp.Where(static hp => hp <= 0).Subscribe(_ => FinishRound()),
            Streams.Subscribe(ServerEvent.AbortBattleRound, FinishRound));
    }

    private void FinishRound()
    {
        if (IsActivated && Phase == RoundPhase.Fighting && State.WaitForRoundFinish)
        {
            Phase = RoundPhase.Decided;
            _services.OpponentAnimationManager.Clear();
            FinishRoundNextFrame(_finishingRound.Token).Forget("#logic# Finishing a round");
        }
    }

    private async Task FinishRoundNextFrame(CancellationToken stop)
    {
        await Waits.WaitOneFrame(stop);
        FinishRound(GetRoundWinner());
    }

    /// <summary>Compares the remaining hit points of the castles, in whole percent.</summary>
    private WinnerType GetRoundWinner()
    {
        var own = LogicUtils.GetPercent(PlayerManager.CastleHp.Value, PlayerManager.FullCastleHp.Value);
        var opposing = LogicUtils.GetPercent(PlayerManager.OpponentCastleHp.Value, PlayerManager.FullOpponentCastleHp.Value);
        return Teams.Self.Team == Team.Blue
            ? LogicUtils.GetWinnerType(own, opposing)
            : LogicUtils.GetWinnerType(opposing, own);
    }

    private void FinishRound(WinnerType winner)
    {
        if (!IsActivated)
        {
            return;
        }

        Phase = RoundPhase.Decided;
        WinHistory.Add(winner);
        _roundDisposable?.Dispose();
        _roundDisposable = null;
        BattleUnit[] mobs = [.. _services.BattleController.Fight?.Units.Where(static unit => unit is { Team: Team.Mob, Hp: > 0 }) ?? []];
        _services.BattleController.Stop();
        GiveSummons(winner);
        foreach (var player in BattleManager.Players)
        {
            var result = LogicUtils.ToBattleResultType(winner, player.Team);
            player.Send(PlayerEndRoundData.Create(result, Round.Frame, WinHistory, mobs));
        }

        GoOn(_finishingRound.Token).Forget("#logic# Going on after a round");
    }

    private void GiveSummons(WinnerType winner)
    {
        foreach (var player in BattleManager.Players)
        {
            player.Summons.Value += BattleContext.Rules.GetFinishRoundSummons(
                LogicUtils.ToBattleResultType(winner, player.Team), RoundIndex, isOpponent: player.Team != Teams.Self.Team);
            player.RoundFinished();
        }
    }

    /// <summary>
    /// Waits for <see cref="ResultSeconds"/>, and until the master's own message about the result has come back from
    /// the room. That message updates the lives, which decide whether the battle continues.
    /// </summary>
    private async Task GoOn(CancellationToken stop)
    {
        await Waits.WaitSeconds(ResultSeconds, stop);
        if (State.Phase != RoundPhase.Decided)
        {
            await Waits.WaitForCondition(() => State.Phase == RoundPhase.Decided, stop);
        }

        if (IsActivated)
        {
            Advance();
        }
    }

    /// <summary>Starts the next round or ends the battle.</summary>
    private void Advance()
    {
        RoundIndex++;
        if (PlayerManager.OpponentLifes.Value > 0 && PlayerManager.Lifes.Value > 0 && RoundIndex < BattleContext.Rules.MaxRoundsCount)
        {
            OpenRound();
        }
        else
        {
            FinishBattle(LogicUtils.GetWinnerType(
                Teams.Self.Team, PlayerManager.Lifes.Value, LogicUtils.Invert(Teams.Self.Team), PlayerManager.OpponentLifes.Value));
        }

        BattleContext.IsInstantStart = false;
    }

    /// <summary>Lets Blue win the round at once. For developers.</summary>
    private void WinRound()
    {
        if (IsActivated && Phase is RoundPhase.Preparing or RoundPhase.Fighting)
        {
            BattleContext.IsInstantStart = true;
            RoundPrepareFinish();
            FinishRound(WinnerType.Blue);
        }
    }

    private void OnFightReady(int playerId)
    {
        if (Phase == RoundPhase.Preparing && Teams.GetPlayer(playerId) is { } player)
        {
            OnFightReady(player);
        }
    }

    private void OnFightNotReady(int playerId)
    {
        if (Phase == RoundPhase.Preparing && Teams.GetPlayer(playerId) is { } player)
        {
            player.IsReadyForFight = false;
        }
    }

    private void OnPlayerPicked(PlayerPickedData data)
    {
        if (Teams.GetPlayer(data.PlayerId) is { } player)
        {
            player.IsPicked = data.IsPicked;
        }
    }

    /// <summary>Continues where the previous master stopped.</summary>
    private void Resume(SharedState state)
    {
        StopFinishing();

        // If only some players have their cards, the round begins again for the others.
        Phase = !IsHalfDealt(state) ? state.Phase : state.RoundHistory.Count == 0 ? RoundPhase.None : RoundPhase.Decided;
        var startsFirstRound = _isBattleIntroFinished && Phase == RoundPhase.None;
        Log.Info($"#logic# activate with needStartFirstRound: {startsFirstRound}, needStartRound: {startsFirstRound || Phase == RoundPhase.Decided},  "
            + $"SharedState = {ResetSharedStateData.Create(state)}");

        // The previous master may already have dealt the next round's cards to some players. Then the state's round
        // index is too high, so the number of results is used.
        RoundIndex = Phase == RoundPhase.Decided ? state.RoundHistory.Count - 1 : state.RoundIndex;
        WinHistory.Clear();
        WinHistory.AddRange(state.RoundHistory);
        foreach (var entry in state.States)
        {
            TakeOver(entry, startsFirstRound);
        }

        switch (Phase)
        {
            case RoundPhase.None when startsFirstRound:
                OpenRound();
                break;
            case RoundPhase.Preparing:
                ResumePreparation(state);
                break;
            case RoundPhase.Fighting:
                WatchFight();
                break;
            case RoundPhase.Decided:
                // The previous master has given the players their cards for winning or losing the round, but only in
                // its own memory. So the new master does it again.
                GiveSummons(WinHistory[^1]);
                Advance();
                break;
        }
    }

    private void TakeOver(SharedPlayerStateInfo entry, bool startsFirstRound)
    {
        if (entry.Player is not { } player)
        {
            return;
        }

        player.NextUniqIndex = entry.NextUniqId;
        player.IsReadyForFight = entry.IsReadyForFight;
        player.IsPicked = entry.IsPicked;
        player.ShopData.Cards.Clear();
        if (!startsFirstRound || HasHand(player))
        {
            player.ShopData.Cards.AddRange(entry.ShopCards);
        }

        player.Summons.Value = player.ShopData.Cards.Count;
    }

    private void ReleaseMaster()
    {
        _preparing?.Dispose();
        _activeDisposable?.Dispose();
        _roundDisposable?.Dispose();
        _activeDisposable = _roundDisposable = null;
        StopFinishing();
        Phase = RoundPhase.None;
    }

    /// <summary>
    /// Cancels the steps that are still waiting after the end of a round, such as the start of the next one.
    /// </summary>
    private void StopFinishing()
    {
        _finishingRound.Cancel();
        _finishingRound = new CancellationTokenSource();
    }
}
