using Kesh.Simulation.Bullets;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;
using Kesh.Simulation.Watching;

namespace Kesh.Simulation;

/// <summary>
/// One round's fight. Each <see cref="Step"/> is one logic frame. The frames can run in time with a clock or as fast as
/// possible, and the fight is the same.
/// </summary>
/// <remarks>Everything runs on the caller's thread.</remarks>
public sealed class FightSim
{
    private readonly FightState _fight;
    private readonly FrameRunner _frames;
    private readonly AbortWatch _abort;
    private bool _isFinished;

    public FightSim(FightInput input, params IFightEvents[] watchers)
    {
        _fight = new(input, new GuardedEvents(watchers));
        _frames = new(_fight);
        _abort = new(_fight);
        new UnitsBuilder(_fight).Build();
        Run(static fight => fight._fight.Talents.BattleUnitsReady());
    }

    /// <summary>Number of the frame that the next step runs.</summary>
    public int Frame => _fight.Frame;

    /// <summary>
    /// All units on the field: first Blue's squad, then Red's, then mobs, then units that joined during the fight.
    /// </summary>
    public IReadOnlyList<BattleUnit> Units => _fight.Units;

    public IReadOnlyList<BattleBullet> Bullets => _fight.Bullets;

    public int BlueCastleHp => _fight.BlueCastleHp;

    public int RedCastleHp => _fight.RedCastleHp;

    /// <summary>Whether no further frame will run, because a castle has fallen or the round was ended.</summary>
    public bool IsOver => _isFinished || _fight.BlueCastleHp <= 0 || _fight.RedCastleHp <= 0;

    /// <summary>
    /// Whether the fight is paused. A frame that is already running is completed. After the pause, <see cref="RunTo"/>
    /// runs the frames that were missed.
    /// </summary>
    public bool IsWaiting { get; set; }

    /// <summary>Whether Blue's units take no damage. For developers.</summary>
    public bool SparesBlueUnits
    {
        get => _fight.SparesBlueUnits;
        set => _fight.SparesBlueUnits = value;
    }

    /// <summary>Why the round should be ended early; null if there is no reason to.</summary>
    public AbortReason? AbortReason => _fight.AbortReason;

    /// <summary>
    /// Ids of units that their owners may move in the next preparation. Other units from earlier rounds stay where they
    /// are.
    /// </summary>
    public IReadOnlyList<int> BreakStationaryUnits => _fight.BreakStationaryUnits;

    /// <summary>Last id given to a mob or spawned unit. The next round continues from here.</summary>
    public int LastSpawnedUnitId => _fight.LastSpawnedUnitId;

    internal FightState State => _fight;

    /// <summary>Runs one frame. Returns false if none ran because the fight is over or paused.</summary>
    public bool Step()
    {
        if (IsOver || IsWaiting)
        {
            return false;
        }

        Run(static fight =>
        {
            fight._frames.RunFrame();
            fight._abort.Tick();
        });
        _fight.Events.FrameRun(_fight.Frame);
        _fight.Frame++;
        return true;
    }

    /// <summary>Runs all frames that are due by the given time.</summary>
    /// <param name="seconds">Time since the first frame, in seconds.</param>
    /// <param name="lastFrame">Last frame that may run, if the end of the round is known.</param>
    public void RunTo(float seconds, int lastFrame = int.MaxValue)
    {
        var target = int.Min(_fight.Input.Speed.GetFrames(seconds), lastFrame);
        while (Frame <= target && Step())
        {
        }
    }

    /// <summary>
    /// Kills all units of a side without reporting the deaths to talents. They leave the field in the next frame. For
    /// developers.
    /// </summary>
    public void KillUnits(Team team) => _frames.KillSilently(team);

    /// <summary>
    /// Ends the round. All units lose their buffs and stand still, bullets are removed, and no further frame runs.
    /// </summary>
    public void Finish()
    {
        _isFinished = true;
        foreach (var unit in _fight.Units)
        {
            unit.Clear();
            if (unit.State != BattleUnitStatesE.Dead)
            {
                unit.SetState(BattleUnitStatesE.Idle, _fight.Frame);
            }
        }

        _fight.BulletManager.Reset();
    }

    /// <summary>
    /// Makes the surviving mobs match the master's after the end of a round. A mob that died only on this machine is
    /// put back on the field.
    /// </summary>
    /// <param name="master">Ids and hit points of the mobs that are alive on the master.</param>
    public void SyncMobs(IReadOnlyList<(int Id, int Hp)> master) => new MobsSync(_fight).Run(master);

    /// <summary>Releases the views of all units, including dead ones that are still fading out.</summary>
    public void ReleaseViews()
    {
        foreach (var unit in _fight.FadingUnits.Concat(_fight.Units).Concat(_fight.SpawnedUnits))
        {
            unit.Dispose();
        }
    }

    /// <summary>Returns the surviving mobs in the form that the next round's input needs.</summary>
    public IEnumerable<PlacedMob> GetMobs() => _fight.Mobs.Where(mob => mob.Hp > 0).Select(mob => mob.GetMob());

    /// <summary>
    /// Returns a hash of the fight's state. If two machines get different hashes, their fights differ.
    /// </summary>
    public ulong StateHash()
    {
        var hash = default(StateHasher);
        hash.Add(_fight.Frame);
        hash.Add(_fight.BlueCastleHp);
        hash.Add(_fight.RedCastleHp);
        hash.Add(_fight.Random.State);
        hash.Add(_fight.LastSpawnedUnitId);
        foreach (var unit in _fight.Units)
        {
            hash.Add(unit.StateHash());
        }

        foreach (var bullet in _fight.Bullets)
        {
            bullet.AddTo(ref hash);
        }

        _fight.Talents.AddTo(ref hash);
        _fight.Timers.AddTo(ref hash);
        return hash.Value;
    }

    /// <summary>
    /// Runs a part of the fight. If it throws, the rest of that part is skipped, on every machine alike, and the fight
    /// continues.
    /// </summary>
    private void Run(Action<FightSim> work)
    {
        try
        {
            work(this);
        }
        catch (Exception error)
        {
            _fight.RunningBuff = null;
            _fight.Events.Log(FightLogLevel.Error, $"Frame {_fight.Frame} broke off: {error}");
        }
    }
}
