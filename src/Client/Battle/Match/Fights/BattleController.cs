using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Runtime;
using Kesh.Simulation;
using Kesh.Simulation.Units;
using R3;

namespace Kesh.Client.Battle.Match.Fights;

/// <summary>
/// Reveals the opponents' units, then runs the round's fight in time with the battle clock, and reports the battle's
/// phase. Every client calculates the same fight, but the master decides who has won.
/// </summary>
public sealed class BattleController(
    BattleManager battleManager, PlayerManager playerManager, BattleContext battleContext, MobsManager mobsManager,
    OpponentAnimationManager opponentAnimationManager, Teams teams, SharedState sharedState, BattleTimeManager timeManager,
    Round round, IFightDisplay display, UnitLog log) : IInitializable, ITickable, IDisposable
{
    /// <summary>
    /// Number of frames of which everything is shown if the display has been interrupted, for example because the
    /// player was moving the game's window. Otherwise, all effects and numbers of many seconds would appear at once.
    /// </summary>
    private const int ShownFrames = 30;

    private readonly CompositeDisposable _subscriptions = [];
    private readonly FightBroadcast _events = new(playerManager, teams, log);
    private int _lastFrame = int.MaxValue;
    private bool _ticksEnabled;
    private FightInput? _input;
    private FightSim? _replay;

    /// <summary>
    /// The fight at the frame in which the round ended on the master; null until then. The fight on the screen may be
    /// ahead of it.
    /// </summary>
    private FightSim? _decided;

    /// <summary>
    /// The fight on the screen; null until <see cref="Place"/> is called, and after <see cref="Clear"/>. During the
    /// preparation, it contains only mobs and doesn't run.
    /// </summary>
    public FightSim? Fight { get; private set; }

    public void Initialize() => Streams.AddRange(
        _subscriptions,
        Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, OnRoundPreparationFinished),
        Streams.Subscribe<PlayerEndRoundData>(NetPlayerEvent.RoundFinished, OnRoundFinished),
        Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, OnRoundStarted),
        Streams.Subscribe(SyncEvent.BattleReset, OnBattleReset),
        Streams.Subscribe<PlayerStartBattleData>(NetPlayerEvent.BattleStarted, _ => OnBattleStarted()),
        Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, _ => OnBattleFinished()),
        Streams.Subscribe<List<BattleUnit>>(SyncEvent.BattleUnitsReady, _ => Reveal().Forget("#logic# Revealing the opponent")),
        Streams.Subscribe(DebugEvent.KillOpponentUnits, KillOpponentUnits),
        Streams.Subscribe(UiEvent.BattleEscape, Dispose));

    public void Dispose()
    {
        _subscriptions.Dispose();
        _ticksEnabled = false;
        Log.Info("BattleController disposed");
    }

    /// <summary>
    /// Puts a fight's units on the field. The fight doesn't start before the opponents' units have been revealed.
    /// </summary>
    public FightSim Place(FightInput input)
    {
        Clear();
        _input = input;

        // The display comes last, because it shows the castles' hit points, which the broadcast updates.
        return Fight = new FightSim(input, _events, display);
    }

    /// <summary>
    /// Returns the round's fight as it is at the given frame; null if no fight is on the screen. If the fight on the
    /// screen is at another frame, a copy is calculated without being shown.
    /// </summary>
    public FightSim? FightTo(int frame)
    {
        frame = int.Min(frame, sharedState.TotalFightFrames);
        if (Fight == null || Fight.Frame == frame)
        {
            return Fight;
        }

        if (_replay == null || _replay.Frame > frame)
        {
            _replay = new FightSim(_input!);
        }

        Run(_replay, frame);
        return _replay;
    }

    /// <summary>
    /// Stops the fight on the master when it has decided the round. The other clients continue until they receive the
    /// result.
    /// </summary>
    public void Stop() => _lastFrame = Fight?.Frame ?? 0;

    /// <summary>Removes all units from the field.</summary>
    public void Clear()
    {
        _ticksEnabled = false;
        display.ShowLeaving();
        Fight?.ReleaseViews();
        Fight = _replay = _decided = null;
    }

    public void Tick()
    {
        Advance();
        display.Place(_ticksEnabled && Fight is { IsOver: false } ? battleContext.FrameShare : 1f);
    }

    /// <summary>
    /// Called at the end of a round. Copies from the master which mobs have survived and how many hit points they have.
    /// The next fight starts with these mobs.
    /// </summary>
    public void SyncMobs(IEnumerable<PlayerEndRoundData.MobState> master)
    {
        if (_decided is { } fight)
        {
            fight.SyncMobs([.. master.Select(mob => (mob.Id, mob.Hp))]);
            mobsManager.Mobs.Clear();
            mobsManager.Mobs.AddRange(fight.GetMobs());
        }
    }

    private static void Run(FightSim fight, int frame)
    {
        while (fight.Frame < frame && fight.Step())
        {
        }
    }

    private void Advance()
    {
        if (!_ticksEnabled || Fight is not { IsOver: false } fight || battleContext.WaitingForMaster.Value
            || opponentAnimationManager.IsPlaying)
        {
            return;
        }

        if (fight.Frame == 0)
        {
            StartFight();
        }

        fight.SparesBlueUnits = battleContext.SparesOwnUnits;
        var target = int.Min(battleContext.ActualFrame, int.Min(_lastFrame, sharedState.TotalFightFrames) - 1);
        while (_ticksEnabled && !battleContext.WaitingForMaster.Value && fight.Frame <= target)
        {
            display.IsUnseen = target - fight.Frame >= ShownFrames;
            if (!fight.Step())
            {
                break;
            }

            round.Frame = fight.Frame;
        }

        display.IsUnseen = false;
    }

    private void StartFight()
    {
        battleContext.StartRoundFightTime = timeManager.Timestamp;
        var duration = battleContext.Rules.GetFightDuration(round.Index);
        var lateness = unchecked(battleContext.StartRoundFightTime - sharedState.StartFightTime) / 1000f;
        battleContext.DropRoundFrames = battleContext.Speed.GetFrames(duration) - battleContext.Speed.GetFrames(duration - lateness);
    }

    private async Task Reveal()
    {
        var fight = Fight;
        await opponentAnimationManager.Play();

        // Don't start the fight if the round was decided during the reveal.
        _ticksEnabled = fight == Fight && sharedState is { WaitForRoundFinish: true, IsOver: false };
    }

    private void OnBattleStarted()
    {
        Log.Info("#pve# BattleController.OnBattleStarted");
        ShowPhase();
        Streams.Raise(ProfilerEvent.ProcessStarted, Process.Battle);
    }

    private void OnRoundStarted(PlayerStartRoundData data)
    {
        if (teams.IsSelf(data.PlayerId))
        {
            _lastFrame = int.MaxValue;
            round.Frame = 0;
            battleContext.DropRoundFrames = 0;
            ShowPhase();
        }
    }

    private void OnRoundPreparationFinished()
    {
        ShowPhase();
        Streams.Raise(UiEvent.TutorialRoundFightStarted);
    }

    private void OnRoundFinished(PlayerEndRoundData data)
    {
        Log.Info("#pve# BattleController.OnRoundFinished");
        if (Fight is { } fight)
        {
            // On a slow line, the fight on the screen may be behind the master's or ahead of it. All clients must
            // continue from the same state, so the fight is calculated up to the frame in which it ended on the master.
            _decided = FightTo(data.Frame)!;
            if (_ticksEnabled)
            {
                display.IsUnseen = true;
                Run(fight, _decided.Frame - ShownFrames);
                display.IsUnseen = false;
                Run(fight, _decided.Frame);
                round.Frame = fight.Frame;
            }

            _decided.Finish();
            fight.Finish();
            battleContext.LastSpawnedUnitId = _decided.LastSpawnedUnitId;
            battleManager.BreakStationaryUnits.AddRange(_decided.BreakStationaryUnits);
        }

        _ticksEnabled = false;

        // Show the end last, because Finish makes all units stand still, and the winners should cheer.
        display.ShowEnd(data.RoundResult switch
        {
            FightResultType.Victory => teams.Self.Team,
            FightResultType.Defeat => LogicUtils.Invert(teams.Self.Team),
            _ => Team.Mob,
        });
    }

    private void OnBattleFinished()
    {
        Log.Info("#pve# BattleController.OnBattleFinished");
        _ticksEnabled = false;
        ShowPhase();
        Streams.Raise(ProfilerEvent.ProcessFinished, Process.Battle);
        Fight?.Finish();
    }

    private void OnBattleReset()
    {
        round.Index = round.Frame = 0;
        battleContext.StartRoundFightTime = battleContext.DropRoundFrames = 0;
        ShowPhase();
    }

    /// <summary>
    /// Updates the phase in the battle's context, which objects outside the battle's scene can read, too.
    /// </summary>
    private void ShowPhase() => battleContext.BattlePhase.Value = sharedState switch
    {
        { IsOver: true } => BattlePhase.BattleFinished,
        { Phase: RoundPhase.Preparing } => BattlePhase.RoundPreparation,
        { Phase: RoundPhase.Fighting or RoundPhase.Decided } => BattlePhase.RoundFight,
        { HasBegun: true } => BattlePhase.BattleStarted,
        _ => BattlePhase.Unknown,
    };

    private void KillOpponentUnits()
    {
        if (battleContext.BattlePhase.Value == BattlePhase.RoundFight)
        {
            Fight?.KillUnits(Team.Red);
        }
    }
}
