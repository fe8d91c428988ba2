using Kesh.Simulation.Bullets;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;
using Kesh.Simulation.Watching;

namespace Kesh.Simulation;

/// <summary>
/// One round's fight. <see cref="Step"/> is one logic frame; a display calls it when the clock says so, a server or a
/// test as fast as it can, and both see the same fight. Everything runs on the caller's thread.
/// </summary>
public sealed class FightSim
{
    private readonly FightState _fight;
    private readonly FrameRunner _frames;
    private readonly AbortWatch _abort;
    private bool _isFinished;

    public FightSim(FightInput input, IFightEvents? events = null)
    {
        _fight = new(input, events is null ? Unwatched.Instance : new GuardedEvents(events));
        _frames = new(_fight);
        _abort = new(_fight);
        new UnitsBuilder(_fight).Build();
        Run(static fight => fight._fight.Talents.BattleUnitsReady());
    }

    /// <summary>The frame that the next step runs.</summary>
    public int Frame => _fight.Frame;

    /// <summary>Everybody on the field: Blue, Red, mobs, then who joined.</summary>
    public IReadOnlyList<BattleUnit> Units => _fight.Units;

    public IReadOnlyList<BattleBullet> Bullets => _fight.Bullets;

    public int BlueCastleHp => _fight.BlueCastleHp;

    public int RedCastleHp => _fight.RedCastleHp;

    /// <summary>A castle has fallen, or the round was ended: no further frame runs.</summary>
    public bool IsOver => _isFinished || _fight.BlueCastleHp <= 0 || _fight.RedCastleHp <= 0;

    /// <summary>
    /// While this is set no frame runs. Set in the middle of one, it holds from the next on; the frames that were missed
    /// run when it is taken back.
    /// </summary>
    public bool IsWaiting { get; set; }

    /// <summary>For trying things out, from the next frame on: Blue's units take no damage.</summary>
    public bool SparesBlueUnits
    {
        get => _fight.SparesBlueUnits;
        set => _fight.SparesBlueUnits = value;
    }

    /// <summary>Why the round should be ended, once nothing can happen in it any more.</summary>
    public AbortReason? AbortReason => _fight.AbortReason;

    /// <summary>Ids of units that their owners may move in the next preparation.</summary>
    public IReadOnlyList<int> BreakStationaryUnits => _fight.BreakStationaryUnits;

    /// <summary>Where the next round's ids go on.</summary>
    public int LastSpawnedUnitId => _fight.LastSpawnedUnitId;

    internal FightState State => _fight;

    /// <summary>Runs one frame. False when the fight is over or waits, and nothing ran.</summary>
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
        _fight.Frame++;
        return true;
    }

    /// <summary>Runs every frame that the fight has reached after so many seconds, however many that are.</summary>
    /// <param name="seconds">Since the first frame.</param>
    /// <param name="lastFrame">The last frame of the round, where it is known.</param>
    public void RunTo(float seconds, int lastFrame = int.MaxValue)
    {
        var target = int.Min(_fight.Input.Speed.GetFrames(seconds), lastFrame);
        while (Frame <= target && Step())
        {
        }
    }

    /// <summary>For trying things out: a side is gone after the next frame, and no talent answers to it.</summary>
    public void KillUnits(Team team) => _frames.KillSilently(team);

    /// <summary>Ends the round: everybody drops his buffs and stands still, no bullet is left, and no frame follows.</summary>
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
    /// After the round's end: mobs stand as the master of the room saw them. One that fell only here comes back with the
    /// figures and cooldowns that it had.
    /// </summary>
    /// <param name="master">Ids and hit points of the mobs that live there.</param>
    public void SyncMobs(IReadOnlyList<(int Id, int Hp)> master) => new MobsSync(_fight).Run(master);

    /// <summary>Gives all views back. The dead whose fading isn't over are among them.</summary>
    public void ReleaseViews()
    {
        foreach (var unit in _fight.FadingUnits.Concat(_fight.Units).Concat(_fight.SpawnedUnits))
        {
            unit.Dispose();
        }
    }

    /// <summary>The mobs that live, as the next round finds them.</summary>
    public IEnumerable<PlacedMob> GetMobs() => _fight.Mobs.Where(mob => mob.Hp > 0).Select(mob => mob.GetMob());

    /// <summary>One number for the whole state: two machines with the same number have the same fight.</summary>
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

    /// <summary>After an error the rest of the work is lost, on every machine the same, and the fight goes on.</summary>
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

    private sealed class Unwatched : IFightEvents
    {
        public static readonly Unwatched Instance = new();
    }
}
