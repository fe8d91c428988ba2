/*
 * Maps the name of each kind of effect in the content to the class that holds its data.
 * CardBuff.ConfStruct keeps a list of these items, so a buff can combine several effects while
 * each item carries one. The buff's Deactivation rule decides when they end, so the two must suit
 * each other: "onActivation" ends the buff after one frame, which is enough for an effect that
 * acts once but cuts a lasting one short.
 */
namespace Kesh.Content.Battle.Buffs;

/// <summary>
/// One effect of a buff. Kinds whose names end in Impact act once; most others last as long as the buff.
/// </summary>
public sealed partial class EffectsChoiceItem : ChoiceItem
{
    /// <summary>
    /// The string in a Variant selects the class, so it must stay unique in this list, and renaming
    /// it would break content that uses it. For example, "healImpact" gives a HealImpactEffectInfo.
    /// Go by the string to see whether a kind acts once, because the class name can differ:
    /// "killImpact" selects KillEffectInfo. The field has the common base type, so code that reads
    /// it must test for the concrete class, and a new kind needs its own Variant here.
    /// </summary>
    [Union("EffectInfos"), Inline, Required]
    [Variant<NothingEffectInfo>("nothing")]
    [Variant<DamageImpactEffectInfo>("damageImpact")]
    [Variant<KindedDamageImpactEffectInfo>("kindedDamageImpact")]
    [Variant<DamageAoeImpactEffectInfo>("damageAoeImpact")]
    [Variant<HealImpactEffectInfo>("healImpact")]
    [Variant<SpawnUnitsImpactEffectInfo>("spawnUnitsImpact")]
    [Variant<TeleportImpactEffectInfo>("teleportImpact")]
    [Variant<KillEffectInfo>("killImpact")]
    [Variant<DeactivateEffectGroupImpactEffectInfo>("deactivateEffectGroupImpact")]
    [Variant<AddFxBySubunitsImpactEffectInfo>("addFxBySubunitsImpact")]
    [Variant<SetCasterNextBulletDestinationImpactEffectInfo>("setCasterNextBulletDestinationImpact")]
    [Variant<SetCasterNextBulletPredictionImpactEffectInfo>("setCasterNextBulletPredictionImpact")]
    [Variant<BreakStationaryNextRoundImpactEffectInfo>("breakStationaryNextRoundImpact")]
    [Variant<ApplyBuffsToTargetsImpactEffectInfo>("applyBuffsToTargetsImpact")]
    [Variant<SetAttackTargetImpactEffectInfo>("setAttackTargetImpact")]
    [Variant<ApplyBuffsAfterTimeEffectInfo>("applyBuffsAfterTime")]
    [Variant<ApplyBuffsOnDeactivateEffectInfo>("applyBuffsOnDeactivate")]
    [Variant<ApplyBuffsOnHealthEffectInfo>("applyBuffsOnHealth")]
    [Variant<IgnoreBuffGroupFilterEffectInfo>("ignoreBuffGroupFilter")]
    [Variant<ParamValuesModifierEffectInfo>("paramValuesModifier")]
    [Variant<IncomeDamageModifierEffectInfo>("incomeDamageModifier")]
    [Variant<IncomeKindedDamageModifierEffectInfo>("incomeKindedDamageModifier")]
    [Variant<DisableChannelEffectInfo>("disableChannel")]
    [Variant<CharmEffectInfo>("charm")]
    [Variant<ChangeBulletEffectInfo>("changeBullet")]
    [Variant<RunOnMovingEffectInfo>("runOnMoving")]
    [Variant<DamageModifierEffectInfo>("damageModifier")]
    [Variant<CastleDamageModifierEffectInfo>("castleDamageModifier")]
    [Variant<SpeedModifierEffectInfo>("speedModifier")]
    [Variant<SpeedReplacerEffectInfo>("speedReplacer")]
    [Variant<GhostlyEffectInfo>("ghostly")]
    [Variant<MoveLineEffectInfo>("moveLine")]
    [Variant<ResurrectOnDeathEffectInfo>("resurrectOnDeath")]
    [Variant<IncomeBulletDamageModifierEffectInfo>("incomeBulletDamageModifier")]
    [Variant<SetAttackSpeedEffectInfo>("setAttackSpeed")]
    [Variant<RobogolemEffectInfo>("robogolem")]
    [Variant<SwitchUnitsEffectInfo>("switchUnits")]
    [Variant<DamageReflectEffectInfo>("damageReflect")]
    [Variant<AttachTalentsEffectInfo>("attachTalents")]
    public ContentEntity? Effects;
}
