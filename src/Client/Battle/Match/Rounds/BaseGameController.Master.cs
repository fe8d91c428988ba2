using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using Kesh.Simulation.Units;
using R3;

namespace Kesh.Client.Battle.Match.Rounds;

/// <content>What only the activated controller does, on the room's master.</content>
public abstract partial class BaseGameController
{
    /// <summary>Seconds between a round's result and the next round.</summary>
    private const float ResultSeconds = 0.7f;

    private CompositeDisposable? _activeDisposable;

    /// <summary>Who watches for a fight's end. They are there exactly since its preparation ended.</summary>
    private CompositeDisposable? _roundDisposable;
    private CancellationTokenSource _finishingRound = new();
    private int _totalFightFrames;
    private bool _waitForRoundFinish;
    private IDisposable? _preparing;

    /// <summary>A round was started and has no result yet.</summary>
    private bool _isRoundOpen;

    protected bool IsRoundPrepareFinishSubscribed => _roundDisposable != null;

    public void Activate(SharedState? sharedState)
    {
        Log.Info($"#pve# BaseGameController.Activate, sharedState={sharedState}");
        IsActivated = true;
        if (sharedState != null)
        {
            if (!_isBattleStarted)
            {
                // The last master left before he could say so.
                TellOfStart(MobsManager.Generate(BattleManager.Players));
            }

            Resume(sharedState);
        }

        _activeDisposable?.Dispose();
        _activeDisposable = [];
        Streams.AddRange(
            _activeDisposable,
            Streams.Subscribe<BuyCardUnitData>(
                NetMasterEvent.BuyCardUnit, data => Teams.GetPlayer(data.PlayerId)?.OnBuyCardUnit(data.CardId)),
            Streams.Subscribe<SellCardUnitData>(
                NetMasterEvent.SellCardUnit, data => Teams.GetPlayer(data.PlayerId)?.OnSellCardUnit(data.ShopCard)),
            Streams.Subscribe<int>(NetGlobalEvent.FightReady, OnFightReady),
            Streams.Subscribe<int>(NetMasterEvent.FightNotReady, OnFightNotReady),
            Streams.Subscribe(UiEvent.FinishIntro, OpenRound),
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

    /// <summary>Begins a round's preparation.</summary>
    protected abstract void StartRound();

    /// <summary>Ends it, if that didn't happen before.</summary>
    protected abstract void RoundPrepareFinish();

    protected abstract void OnFightReady(int playerId);

    /// <summary>This client goes on where the last master stopped.</summary>
    protected virtual void OnResumed(SharedState state)
    {
    }

    protected void StartBattle(List<MobData> mobs)
    {
        Log.Info("#pve# BaseBattleController.StartBattle");
        Activate(null);
        TellOfStart(mobs);
        Streams.Raise(SyncEvent.BattleStartedWithMode, BattleContext.FightMode);
        if (_isBattleIntroFinished)
        {
            // The others took longer than the master's intro.
            OpenRound();
        }
    }

    protected void RoundPrepareFinishSubscribe()
    {
        if (_roundDisposable != null)
        {
            return;
        }

        _roundDisposable = [];
        Streams.AddRange(
            _roundDisposable,
            PlayerManager.CastleHp.Where(static hp => hp <= 0).Subscribe(_ => FinishRound()),
            PlayerManager.OpponentCastleHp.Where(static hp => hp <= 0).Subscribe(_ => FinishRound()),
            Streams.Subscribe(ServerEvent.AbortBattleRound, FinishRound));
    }

    protected void FinishRound()
    {
        if (IsActivated && _waitForRoundFinish)
        {
            _waitForRoundFinish = false;
            _services.OpponentAnimationManager.Clear();
            FinishRoundNextFrame(_finishingRound.Token).Forget("#logic# Finishing a round");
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

    /// <param name="seconds">0 and less: at once.</param>
    protected void FinishPreparationAfter(float seconds)
    {
        _preparing?.Dispose();
        PrepareTimer.Stop();
        if (seconds <= 0f)
        {
            RoundPrepareFinish();
            return;
        }

        _preparing = PrepareTimer.OnComplete(seconds).Subscribe(_ =>
        {
            if (IsActivated)
            {
                RoundPrepareFinish();
            }
        });
    }

    private static int GetPercent(int hp, int fullHp) => (int)MathF.Floor((float)hp / fullHp * 100f);

    private void TellOfStart(List<MobData> mobs) => BattleManager.Players.ForEach(
        player => player.Send(PlayerStartBattleData.Create(player, Teams.GetOpponentInfo(player), mobs)));

    private void OpenRound()
    {
        if (IsActivated)
        {
            _isRoundOpen = true;
            StartRound();
        }
    }

    private async Task FinishRoundNextFrame(CancellationToken stop)
    {
        await Waits.WaitOneFrame(stop);
        FinishRound(GetRoundWinner());
    }

    /// <summary>Castles are compared by the whole percents that are left of them.</summary>
    private WinnerType GetRoundWinner()
    {
        var own = GetPercent(PlayerManager.CastleHp.Value, PlayerManager.FullCastleHp.Value);
        var opposing = GetPercent(PlayerManager.OpponentCastleHp.Value, PlayerManager.FullOpponentCastleHp.Value);
        return Teams.Self.Team == Team.Blue
            ? LogicUtils.GetWinnerType(own, opposing)
            : LogicUtils.GetWinnerType(opposing, own);
    }

    private void FinishRound(WinnerType winner)
    {
        if (!IsActivated || !_isRoundOpen)
        {
            return;
        }

        _isRoundOpen = false;
        WinHistory.Add(winner);
        _roundDisposable?.Dispose();
        _roundDisposable = null;
        BattleUnit[] mobs = [.. _services.BattleController.Fight?.Units.Where(static unit => unit is { Team: Team.Mob, Hp: > 0 }) ?? []];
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
    /// The master's own lives count, so the result must have come back to it. On a slow line that takes longer than it is shown.
    /// </summary>
    private async Task GoOn(CancellationToken stop)
    {
        await Waits.WaitSeconds(ResultSeconds, stop);
        if (!_isWaitingForNextRound)
        {
            await Waits.WaitForCondition(() => _isWaitingForNextRound, stop);
        }

        if (IsActivated)
        {
            Advance();
        }
    }

    /// <summary>To the next round, or to the battle's end.</summary>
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

    /// <summary>For trying things out.</summary>
    private void WinRound()
    {
        if (IsActivated && _isRoundOpen)
        {
            BattleContext.IsInstantStart = true;
            RoundPrepareFinish();
            _waitForRoundFinish = false;
            FinishRound(WinnerType.Blue);
        }
        else
        {
            Log.Info("No round is running yet");
        }
    }

    private void OnFightNotReady(int playerId)
    {
        // Once all were ready the preparation is over.
        if (Teams.GetPlayer(playerId) is { } player && !BattleManager.Players.TrueForAll(static other => other.IsReadyForFight))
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

    /// <summary>Goes on where the last master stopped.</summary>
    private void Resume(SharedState state)
    {
        var startsFirstRound = _isBattleIntroFinished && !_isStartRoundDataReceived;
        Log.Info($"#logic# activate with needStartFirstRound: {startsFirstRound}, needStartRound: {startsFirstRound || _isWaitingForNextRound},  "
            + $"SharedState = {ResetSharedStateData.Create(state)}");
        StopFinishing();
        RoundIndex = state.RoundIndex;
        _totalFightFrames = state.TotalFightFrames;
        _waitForRoundFinish = state.WaitForRoundFinish;
        _isRoundOpen = _isStartRoundDataReceived && !_isWaitingForNextRound;
        WinHistory.Clear();
        WinHistory.AddRange(state.RoundHistory);
        BattleContext.StartRoundFightTime = state.StartRoundFightTime;
        foreach (var entry in state.States)
        {
            TakeOver(entry, startsFirstRound);
        }

        if (!state.WaitForRoundFinish && state.IsPreparation)
        {
            FinishPreparationAfter(state.PrepareTimer);
        }

        OnResumed(state);
        if (startsFirstRound)
        {
            OpenRound();
        }
        else if (_isWaitingForNextRound)
        {
            // The last master's bonus cards went with him.
            GiveSummons(WinHistory[^1]);
            Advance();
        }
        else if (_isRoundOpen && !state.IsPreparation)
        {
            RoundPrepareFinishSubscribe();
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
        player.Summons.Value = startsFirstRound ? 0 : entry.ShopCards.Count;
        if (!startsFirstRound)
        {
            player.ShopData.Cards.AddRange(entry.ShopCards);
        }
    }

    private void ReleaseMaster()
    {
        _preparing?.Dispose();
        _activeDisposable?.Dispose();
        _roundDisposable?.Dispose();
        _activeDisposable = _roundDisposable = null;
        StopFinishing();
        _isRoundOpen = false;
    }

    /// <summary>What was about to follow a round's end.</summary>
    private void StopFinishing()
    {
        _finishingRound.Cancel();
        _finishingRound = new CancellationTokenSource();
    }
}
