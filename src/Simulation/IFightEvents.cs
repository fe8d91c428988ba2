using Kesh.Simulation.Buffs;
using Kesh.Simulation.Bullets;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <summary>
/// Receives the events of a fight, for a display, statistics or a test. The methods can be called in the middle of a
/// frame and must not change the fight. If one of them throws, the fight isn't affected, and only <see cref="Log"/>
/// receives the error.
/// </summary>
/// <remarks>All methods are optional.</remarks>
public interface IFightEvents
{
    /// <summary>
    /// Called when a unit has a place on the field. Returns its view, or null if the unit isn't shown. If a fight
    /// has several watchers, the first view counts, and the remaining watchers aren't asked.
    /// </summary>
    IUnitView? CreateView(BattleUnit unit) => null;

    /// <summary>Called in the first frame, before any unit walks or attacks.</summary>
    void RoundFightStarted()
    {
    }

    /// <summary>Called at the end of each frame.</summary>
    void FrameRun(int frame)
    {
    }

    /// <summary>Called when a unit that was created during the fight has joined it.</summary>
    void UnitSpawned(BattleUnit unit)
    {
    }

    /// <summary>Called when a unit or a castle is hit. The receiver is null for a castle.</summary>
    void UnitDamaged(in BattleUnitDamageInfo info)
    {
    }

    void UnitHealed(in BattleUnitHealInfo info)
    {
    }

    void UnitDied(BattleUnit unit)
    {
    }

    void SubUnitDied(in BattleSubUnitDeathInfo info)
    {
    }

    void UnitChangedColumn(in UnitChangeColInfo info)
    {
    }

    /// <summary>Called when a buff has moved a unit to another place at once.</summary>
    void UnitJumped(BattleUnit unit, Buff by)
    {
    }

    void BuffAdded(Buff buff)
    {
    }

    void BuffRemoved(Buff buff)
    {
    }

    /// <summary>
    /// Called when a lasting buff does something by itself: it deals damage back to <paramref name="other"/>, or it
    /// revives its unit. Then <paramref name="other"/> is its unit, too.
    /// </summary>
    void BuffReacted(Buff buff, BattleUnit other)
    {
    }

    /// <summary>
    /// Called when a unit stops because no other unit of its side is in its column, and with false when it no longer
    /// waits for one.
    /// </summary>
    void UnitLeftAlone(BattleUnit unit, bool isAlone)
    {
    }

    void UnitFirstAttack(BattleUnit unit)
    {
    }

    void AttackStarted(BattleUnit unit)
    {
    }

    void AttackImpacted(BattleUnit unit)
    {
    }

    /// <summary>Called when a unit casts a talent that has a sound.</summary>
    void TalentUsed(BattleUnit caster, TalentDef talent)
    {
    }

    /// <summary>
    /// Called when a talent is cast. It has its effect after <see cref="TalentDef.ApplyDelayFrames"/>, unless the
    /// caster can't cast any more by then.
    /// </summary>
    /// <param name="caster">Null for talents of an adventure run's modifiers.</param>
    /// <param name="targets">The list is only valid during the call.</param>
    void TalentCast(BattleUnit? caster, TalentDef talent, IReadOnlyList<BattleUnit> targets)
    {
    }

    /// <summary>
    /// Called when a talent has its effect. Targets that have become invalid since it was cast aren't in the list.
    /// </summary>
    /// <param name="caster">Null for talents of an adventure run's modifiers.</param>
    /// <param name="targets">The list is only valid during the call.</param>
    void TalentApplied(BattleUnit? caster, TalentDef talent, IReadOnlyList<BattleUnit> targets)
    {
    }

    void BulletFired(BattleBullet bullet)
    {
    }

    /// <summary>
    /// Called when a bullet hits a unit or a castle, or lands at the place that it was aimed at.
    /// </summary>
    void BulletHit(BattleBullet bullet)
    {
    }

    /// <summary>
    /// Called when a bullet lands at the place that it was aimed at. Not called when a bullet hits a unit or a castle.
    /// <see cref="BulletRemoved"/> follows.
    /// </summary>
    void BulletLanded(BattleBullet bullet)
    {
    }

    void BulletRemoved(BattleBullet bullet)
    {
    }

    /// <summary>
    /// Called to show the ordinary effect of a hit. Not called if a talent that reacts to hits was cast.
    /// </summary>
    void UnitHitFx(BattleUnit attacker, BattleUnit victim)
    {
    }

    void CastleHitFx(BattleUnit attacker, int logicCol)
    {
    }

    /// <param name="fx">
    /// The visual effect, as it looks for units of the viewer's side and for the opponent's units.
    /// </param>
    /// <param name="side">Unit whose side decides which effect is shown.</param>
    /// <param name="at">Unit where the effect is shown.</param>
    void PlaceFx(in FxPaths fx, BattleUnit side, BattleUnit at)
    {
    }

    /// <summary>Called when the round should be ended early, because its fight makes no progress.</summary>
    void AbortRequested(AbortReason reason)
    {
    }

    void Log(FightLogLevel level, string line)
    {
    }
}

public enum FightLogLevel
{
    Info,
    Warning,
    Error,
}

public enum AbortReason
{
    NoDangerousUnits,
    NoDamageToCastles,
}
