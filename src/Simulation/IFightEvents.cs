using Kesh.Simulation.Buffs;
using Kesh.Simulation.Bullets;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <summary>
/// What a fight tells whoever watches it: the display, statistics, a test. Calls come in the middle of a frame and must
/// not touch the fight; an error in them is logged and changes nothing. Everything may be left out.
/// </summary>
public interface IFightEvents
{
    /// <summary>A unit stands on the field and is ready to be shown. Without a view it fights unseen.</summary>
    IUnitView? CreateView(BattleUnit unit) => null;

    /// <summary>The first frame begins.</summary>
    void RoundFightStarted()
    {
    }

    /// <summary>A unit made during the fight has joined it.</summary>
    void UnitSpawned(BattleUnit unit)
    {
    }

    /// <summary>A hit on a unit, or on a castle when there is no receiver.</summary>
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

    void BuffAdded(Buff buff)
    {
    }

    void BuffRemoved(Buff buff)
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

    /// <summary>A talent with a sound is cast.</summary>
    void TalentUsed(BattleUnit caster, TalentDef talent)
    {
    }

    void BulletFired(BattleBullet bullet)
    {
    }

    /// <summary>It came down where it was aimed at; <see cref="BulletRemoved"/> follows.</summary>
    void BulletLanded(BattleBullet bullet)
    {
    }

    void BulletRemoved(BattleBullet bullet)
    {
    }

    /// <summary>The ordinary effect of a hit, when no talent shows one of its own.</summary>
    void UnitHitFx(BattleUnit attacker, BattleUnit victim)
    {
    }

    void CastleHitFx(BattleUnit attacker, int logicCol)
    {
    }

    /// <param name="fx">For a unit of the viewer's side, and for an opponent's.</param>
    /// <param name="side">Whose side decides.</param>
    /// <param name="at">Where it is shown.</param>
    void PlaceFx(in FxPaths fx, BattleUnit side, BattleUnit at)
    {
    }

    /// <summary>The fight can't come to an end by itself: the round should be ended.</summary>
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
