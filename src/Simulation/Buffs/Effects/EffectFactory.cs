/*
 * Turns an entry of a buff's record into the object that carries it out. The runtime type of the
 * entry's Info selects the class, which receives the buff and, where needed, the record. Some
 * classes also get the whole definition, as ChangeBulletEffect does to read its ReferenceId. The
 * new effect isn't active until Activate is called. Creating one can already change the unit,
 * though: the constructor of CharmEffect removes earlier charms and stores the unit's side. So the
 * buff must have its target and caster before Create is called.
 */
using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Definitions;

namespace Kesh.Simulation.Buffs.Effects;

/// <summary>
/// A new kind of effect needs an arm here, or Create throws when a buff uses it. A null Info throws
/// too, because no type pattern matches null. The Kind appears only in the error message and
/// doesn't influence the choice. The first matching arm wins, so a record type that derives from
/// another one must stand before it. Each call creates a new object, so effects can keep state such
/// as frames or flags in fields without sharing it between buffs.
/// </summary>
internal static class EffectFactory
{
    /// <summary>Creates the effect that an entry of a buff's record describes.</summary>
    public static EffectBase Create(EffectDef def, Buff buff) => def.Info switch
    {
        DamageImpactEffectInfo info => new DamageImpactEffect(info, buff),
        KindedDamageImpactEffectInfo info => new KindedDamageImpactEffect(info, buff),
        DamageAoeImpactEffectInfo info => new DamageAoeImpactEffect(info, buff),
        HealImpactEffectInfo info => new HealImpactEffect(info, buff),
        SpawnUnitsImpactEffectInfo info => new SpawnUnitsImpactEffect(info, def, buff),
        TeleportImpactEffectInfo info => new TeleportImpactEffect(info, buff),
        KillEffectInfo => new KillImpactEffect(buff),
        DeactivateEffectGroupImpactEffectInfo => new DeactivateEffectGroupImpactEffect(def, buff),
        AddFxBySubunitsImpactEffectInfo info => new AddFxBySubunitsImpactEffect(info, buff),
        SetCasterNextBulletDestinationImpactEffectInfo => new SetCasterNextBulletDestinationImpactEffect(buff),
        SetCasterNextBulletPredictionImpactEffectInfo info => new SetCasterNextBulletPredictionImpactEffect(info, buff),
        BreakStationaryNextRoundImpactEffectInfo => new BreakStationaryNextRoundImpactEffect(buff),
        ApplyBuffsToTargetsImpactEffectInfo info => new ApplyBuffsToTargetsImpactEffect(info, buff),
        SetAttackTargetImpactEffectInfo info => new SetAttackTargetImpactEffect(info, buff),
        ApplyBuffsAfterTimeEffectInfo info => new ApplyBuffsAfterTimeEffect(info, buff),
        ApplyBuffsOnDeactivateEffectInfo info => new ApplyBuffsOnDeactivateEffect(info, buff),
        ApplyBuffsOnHealthEffectInfo info => new ApplyBuffsOnHealthEffect(info, buff),
        IgnoreBuffGroupFilterEffectInfo info => new IgnoreBuffGroupFilterEffect(info, buff),
        ParamValuesModifierEffectInfo info => new ParamValuesModifierEffect(info, buff),
        IncomeDamageModifierEffectInfo info => new IncomeDamageModifierEffect(info, buff),
        IncomeKindedDamageModifierEffectInfo info => new IncomeKindedDamageModifierEffect(info, buff),
        DisableChannelEffectInfo info => new DisableChannelEffect(info, buff),
        CharmEffectInfo => new CharmEffect(buff),
        ChangeBulletEffectInfo info => new ChangeBulletEffect(info, def, buff),
        RunOnMovingEffectInfo info => new RunOnMovingEffect(info, buff),
        DamageModifierEffectInfo info => new DamageModifierEffect(info, buff),
        CastleDamageModifierEffectInfo info => new CastleDamageModifierEffect(info, buff),
        SpeedModifierEffectInfo info => new SpeedModifierEffect(info, buff),
        SpeedReplacerEffectInfo info => new SpeedReplacerEffect(info, buff),
        GhostlyEffectInfo => new GhostlyEffect(buff),
        MoveLineEffectInfo info => new MoveLineEffect(info, buff),
        ResurrectOnDeathEffectInfo info => new ResurrectOnDeathEffect(info, buff),
        IncomeBulletDamageModifierEffectInfo info => new IncomeBulletDamageModifierEffect(info, buff),
        SetAttackSpeedEffectInfo info => new SetAttackSpeedEffect(info, buff),
        RobogolemEffectInfo info => new RobogolemEffect(info, buff),
        SwitchUnitsEffectInfo info => new SwitchUnitsEffect(info, def, buff),
        DamageReflectEffectInfo info => new DamageReflectEffect(info, buff),
        AttachTalentsEffectInfo info => new AttachTalentsEffect(info, buff),
        _ => throw new InvalidOperationException($"No effect for {def.Kind}"),
    };
}
