using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using Kesh.Simulation.Units;
using R3;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// Round flow that all modes share. Every client gathers the participants and receives the results. The master also
/// starts and ends the rounds and decides who has won, see <c>BaseGameController.Master.cs</c>.
/// </summary>
public abstract partial class BaseGameController : IGameController, IInitializable, ITickable, IDisposable
{
    private readonly CompositeDisposable _disposable = [];
    private readonly GameControllerServices _services;
    private bool _battleFinishReceived;
    private bool _isBattleIntroFinished;
    private PlayerEndRoundData? _latestResult;

    protected BaseGameController(GameControllerServices services, FrameLoop loop)
    {
        _services = services;
        PrepareTimer = new RealtimeTimer(loop);
        Round.Index = 0;
    }

    public bool IsActivated { get; private set; }

    /// <summary>Number of seats in the battle.</summary>
    protected abstract int PlayersMax { get; }

    protected RealtimeTimer PrepareTimer { get; }

    protected List<WinnerType> WinHistory { get; } = [];

    protected int RoundIndex
    {
        get;
        private set => field = Round.Index = value;
    }

    protected SharedState State => _services.State;

    protected BattleContext BattleContext => _services.BattleContext;

    protected BattleManager BattleManager => _services.BattleManager;

    protected Teams Teams => _services.Teams;

    protected StatisticManager Stats => _services.Stats;

    protected MobsManager MobsManager => _services.MobsManager;

    protected PlayerManager PlayerManager => _services.PlayerManager;

    protected BattleTimeManager Time => _services.Time;

    protected UserInfo UserInfo => _services.UserInfo;

    private Round Round => _services.Round;

    public virtual void Initialize()
    {
        Streams.Raise(SceneEvent.BattleLoaded);
        Streams.AddRange(
            _disposable,
            Streams.Subscribe<PlayerReadyData>(NetGlobalEvent.PlayerReady, OnPlayerReady),
            Streams.Subscribe<List<BattleUnit>>(SyncEvent.BattleUnitsReady, units => Stats.LogRoundPrepareFinished(State.RoundIndex, units)),
            Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, OnRoundStarted),
            Streams.Subscribe(UiEvent.FinishIntro, () => _isBattleIntroFinished = true),
            Streams.Subscribe<PlayerEndRoundData>(NetPlayerEvent.RoundFinished, OnRoundFinished),
            Streams.Subscribe(DebugEvent.WinFight, () => FinishBattle(WinnerType.Blue)),
            Streams.Subscribe(DebugEvent.LoseFight, () => FinishBattle(WinnerType.Red)),
            Streams.Subscribe(DebugEvent.DrawFight, () => FinishBattle(WinnerType.Nobody)),
            Streams.Subscribe(DebugEvent.WindRound, WinRound),
            Streams.Subscribe(SyncEvent.BattleReset, OnBattleReset),
            Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, OnBattleFinish));
        BattleContext.PreInitMode();
    }

    /// <summary>Ends the round when its fight has run for its full time. Only the master does this.</summary>
    public virtual void Tick()
    {
        if (Round.Frame >= State.TotalFightFrames - BattleContext.DropRoundFrames)
        {
            FinishRound();
        }
    }

    public virtual void Dispose()
    {
        EndGame();
        Teams.Dispose();
        BattleContext.OnSceneGone();
        _disposable.Dispose();
        Log.Info("BaseGameController disposed");
    }

    public void BotActivated() => Stats.LogBotReplace();

    /// <summary>Called when all human players are known, before the bots are added.</summary>
    protected abstract void BattleReady();

    /// <summary>Called when the server has accepted the battle's result.</summary>
    protected abstract void OnFightFinishSuccess(PlayerBattleFinishData data, Amf reply);

    protected virtual void EndGame()
    {
        PrepareTimer.Stop();
        IsActivated = false;
        WinHistory.Clear();
        ReleaseMaster();
    }

    /// <summary>Ends the battle as a defeat for the local player only, because they are leaving it.</summary>
    protected void LoseAlone()
    {
        if (Teams.LocalPlayer is { } player)
        {
            var winner = LogicUtils.ToWinnerType(LogicUtils.Invert(player.Team));
            Streams.RaiseLocal(NetPlayerEvent.BattleFinish, PlayerBattleFinishData.Create(
                WinHistory, winner, LogicUtils.ToBattleResultType(winner, player.Team), Teams.GetOpponentInfo(player)));
        }
    }

    /// <summary>Called between two battles of an adventure run, which share a scene.</summary>
    protected virtual void OnBattleReset()
    {
        RoundIndex = 0;
        _battleFinishReceived = _isBattleIntroFinished = false;
    }

    protected virtual void OnRoundStarted(PlayerStartRoundData data)
    {
        if (Teams.IsSelf(data.PlayerId))
        {
            _services.OpponentAnimationManager.Clear();

            // Only the master counts the rounds, but every client needs the current round's index.
            RoundIndex = data.RoundIndex;
            Stats.LogRoundStarted();
            if (IsActivated && Phase == RoundPhase.Preparing)
            {
                // On a slow line, the players get their cards only now, so the preparation's time starts again.
                TimePreparation();
            }
        }
    }

    private void OnPlayerReady(PlayerReadyData data)
    {
        Log.Info("#pve# BaseGameController.OnPlayerReady");
        if (BattleManager.Players.Count >= PlayersMax)
        {
            return;
        }

        Teams.AddPlayer(data);
        if (BattleManager.Players.Count == BattleContext.RoomInfo.AlivePlayersCount)
        {
            // Call this before the command that reports the battle's start is sent. The server's answer may already
            // contain new quest progress.
            UserInfo.OnBattleStarted();
            BattleReady();
        }
    }

    private void OnRoundFinished(PlayerEndRoundData data)
    {
        _latestResult = data;
        if (data.RoundResult != FightResultType.Victory)
        {
            PlayerManager.Lifes.Value--;
        }

        if (data.RoundResult != FightResultType.Defeat)
        {
            PlayerManager.OpponentLifes.Value--;
        }

        _services.BattleController.SyncMobs(data.Mobs);
        Stats.LogRoundFinished(Teams.Self, State.RoundIndex, data, Teams.GetOpponents().OfType<Player>().First().PlayerId);
    }

    private void OnBattleFinish(PlayerBattleFinishData data)
    {
        if (_battleFinishReceived)
        {
            return;
        }

        _battleFinishReceived = true;

        // Set the phase here, because the battle controller no longer does so if the player has given up. Otherwise,
        // this client would stay in the room, and the others would wait for it.
        BattleContext.BattlePhase.Value = BattlePhase.BattleFinished;
        foreach (var player in BattleManager.Players)
        {
            player.BattleResult = Teams.IsSelf(player.PlayerId)
                ? data.BattleResult
                : LogicUtils.ToBattleResultType(data.BattleWinnerType, player.Team);
        }

        Stats.LogBattleFinish(data);
        SendResult(data);
        Streams.Raise(UiEvent.TutorialNextPhase, FinishCondition.FightFinish);
        EndGame();
    }

    /// <summary>
    /// Sends the battle's result to the server. Answers that arrive after the player has gone home are ignored.
    /// </summary>
    private void SendResult(PlayerBattleFinishData data)
    {
        var isAnswered = false;
        new FightFinishCommand(Stats.ToFightStatistics(), Teams.Self.Participant, [.. BattleManager.Players.Select(static player => player.Participant)])
        {
            OnSuccess = reply => Answer(() => OnFightFinishSuccess(data, reply)),
            OnError = _ => Answer(static () => Streams.Raise(UiEvent.BattleUnhandledError)),
            OnTransportError = _ => Answer(static () => Streams.Raise(UiEvent.BattleUnhandledError)),
        }.Send();

        void Answer(Action answer)
        {
            if (!isAnswered && !_disposable.IsDisposed)
            {
                isAnswered = true;
                answer();
            }
        }
    }
}
