/*
 * Stands between the fight and its watchers, which are called one after another in array order.
 * Nearly every event goes through Tell, which catches each watcher's exception separately and
 * hands it to Report, which writes it to the log of all watchers. Log has its own loop, because it
 * is the last stop for errors. CreateView is the one call with a result, and it wraps the view so
 * that later calls on it are guarded by this object too.
 */
using Kesh.Simulation.Buffs;
using Kesh.Simulation.Bullets;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Watching;

/// <summary>
/// Passes the events of a fight on to its watchers and logs their exceptions. Otherwise an exception would interrupt
/// the frame, and the fight on this machine would differ from the others.
/// </summary>
internal sealed class GuardedEvents(IFightEvents[] watchers) : IFightEvents
{
    /// <summary>
    /// The first watcher that returns a view wins. If the first returns null or throws, the second
    /// is asked; once it has returned a view, ??= skips the call for the third. Null means that no
    /// watcher supplied one.
    /// </summary>
    public IUnitView? CreateView(BattleUnit unit)
    {
        IUnitView? view = null;
        foreach (var watcher in watchers)
        {
            try
            {
                view ??= watcher.CreateView(unit);
            }
            catch (Exception error)
            {
                Report(error);
            }
        }

        return view is null ? null : new GuardedView(view, this);
    }

    /// <summary>
    /// Tell needs an argument, so events without data pass an unused 0. The static lambdas capture
    /// nothing, so the values they need must travel through that argument.
    /// </summary>
    public void RoundFightStarted() => Tell(static (w, _) => w.RoundFightStarted(), 0);

    public void FrameRun(int frame) => Tell(static (w, f) => w.FrameRun(f), frame);

    public void UnitSpawned(BattleUnit unit) => Tell(static (w, u) => w.UnitSpawned(u), unit);

    /// <summary>
    /// The in parameter is copied into Tell's argument, as lambdas can't capture in parameters.
    /// </summary>
    public void UnitDamaged(in BattleUnitDamageInfo info) => Tell(static (w, i) => w.UnitDamaged(i), info);

    public void UnitHealed(in BattleUnitHealInfo info) => Tell(static (w, i) => w.UnitHealed(i), info);

    public void UnitDied(BattleUnit unit) => Tell(static (w, u) => w.UnitDied(u), unit);

    public void SubUnitDied(in BattleSubUnitDeathInfo info) => Tell(static (w, i) => w.SubUnitDied(i), info);

    public void UnitChangedColumn(in UnitChangeColInfo info) => Tell(static (w, i) => w.UnitChangedColumn(i), info);

    /// <summary>
    /// Events with several values pack them into a tuple, because Tell carries just one. The names
    /// i.unit and i.by come from the variables in the tuple.
    /// </summary>
    public void UnitJumped(BattleUnit unit, Buff by) => Tell(static (w, i) => w.UnitJumped(i.unit, i.by), (unit, by));

    public void BuffAdded(Buff buff) => Tell(static (w, b) => w.BuffAdded(b), buff);

    public void BuffRemoved(Buff buff) => Tell(static (w, b) => w.BuffRemoved(b), buff);

    public void BuffReacted(Buff buff, BattleUnit other) =>
        Tell(static (w, i) => w.BuffReacted(i.buff, i.other), (buff, other));

    public void UnitLeftAlone(BattleUnit unit, bool isAlone) =>
        Tell(static (w, i) => w.UnitLeftAlone(i.unit, i.isAlone), (unit, isAlone));

    public void UnitFirstAttack(BattleUnit unit) => Tell(static (w, u) => w.UnitFirstAttack(u), unit);

    public void AttackStarted(BattleUnit unit) => Tell(static (w, u) => w.AttackStarted(u), unit);

    public void AttackImpacted(BattleUnit unit) => Tell(static (w, u) => w.AttackImpacted(u), unit);

    public void TalentUsed(BattleUnit caster, TalentDef talent) =>
        Tell(static (w, i) => w.TalentUsed(i.caster, i.talent), (caster, talent));

    /// <summary>
    /// Each watcher receives the same list object, not a copy of its own.
    /// </summary>
    public void TalentCast(BattleUnit? caster, TalentDef talent, IReadOnlyList<BattleUnit> targets) =>
        Tell(static (w, i) => w.TalentCast(i.caster, i.talent, i.targets), (caster, talent, targets));

    public void TalentApplied(BattleUnit? caster, TalentDef talent, IReadOnlyList<BattleUnit> targets) =>
        Tell(static (w, i) => w.TalentApplied(i.caster, i.talent, i.targets), (caster, talent, targets));

    public void BulletFired(BattleBullet bullet) => Tell(static (w, b) => w.BulletFired(b), bullet);

    public void BulletHit(BattleBullet bullet) => Tell(static (w, b) => w.BulletHit(b), bullet);

    public void BulletLanded(BattleBullet bullet) => Tell(static (w, b) => w.BulletLanded(b), bullet);

    public void BulletRemoved(BattleBullet bullet) => Tell(static (w, b) => w.BulletRemoved(b), bullet);

    public void UnitHitFx(BattleUnit attacker, BattleUnit victim) =>
        Tell(static (w, i) => w.UnitHitFx(i.attacker, i.victim), (attacker, victim));

    public void CastleHitFx(BattleUnit attacker, int logicCol) =>
        Tell(static (w, i) => w.CastleHitFx(i.attacker, i.logicCol), (attacker, logicCol));

    public void PlaceFx(in FxPaths fx, BattleUnit side, BattleUnit at) =>
        Tell(static (w, i) => w.PlaceFx(i.fx, i.side, i.at), (fx, side, at));

    public void AbortRequested(AbortReason reason) => Tell(static (w, r) => w.AbortRequested(r), reason);

    public void Log(FightLogLevel level, string line)
    {
        // The line also goes to the watcher whose failure is being reported. A failure here ends
        // only that watcher's turn, and the next one still gets the line.
        foreach (var watcher in watchers)
        {
            try
            {
                watcher.Log(level, line);
            }
            catch (Exception)
            {
                // If a watcher's log fails, there is nowhere left to report it.
            }
        }
    }

    /// <summary>
    /// Calls Log directly instead of going through Tell. Tell reports what it catches, so a watcher
    /// whose log always throws would make the two call each other without end.
    /// </summary>
    public void Report(Exception error) => Log(FightLogLevel.Error, $"Whoever watches the fight failed: {error}");

    private void Tell<T>(Action<IFightEvents, T> tell, T what)
    {
        foreach (var watcher in watchers)
        {
            // The try is inside the loop so that one failure doesn't cost the others the event. If
            // the second of three watchers throws, its error is logged to all three first, and
            // then the third is told.
            try
            {
                tell(watcher, what);
            }
            catch (Exception error)
            {
                Report(error);
            }
        }
    }
}
