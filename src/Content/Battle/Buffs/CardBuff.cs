/*
 * Joins a list of effects with the one rule that ends them, and adds the animations and visual
 * effects that go with the buff. The rule applies to the buff as a whole, so effects that must end
 * at different times belong in separate buffs.
 */
namespace Kesh.Content.Battle.Buffs;

/// <summary>A set of effects on a unit, with a rule for when they end.</summary>
[DictionaryTemplate(21, "cardBuff", "CardBuffs", "Карты: Баффы"), Titled]
public sealed partial class CardBuff : ContentEntity
{
    [Required] public ConfStruct Conf;
    /// <summary>
    /// Not required, so a buff can be in several groups or in none.
    /// </summary>
    public partial RefList<BuffGroup> Group { get; }
    /// <summary>
    /// Unlike the animation names inside Conf, these two carry no Asset attribute.
    /// </summary>
    public string ActivateAnimation;
    public string DeactivateAnimation;

    public sealed partial class ConfStruct : ContentEntity
    {
        [Required] public List<EffectsChoiceItem> Effects;

        /// <summary>
        /// The record holds one of these rules. "byChessTurn" and "auto" can be selected here
        /// although the game doesn't support them. For rules with a LevelMod, the caster's level
        /// moves the limit: a Duration of 5 with a LevelMod of 0.5 gives 5 + 2 × 0.5 = 6 seconds at
        /// level 3.
        /// </summary>
        [Union("DeactivationInfo"), Required]
        [Variant<DeactDurationInfo>("byDuration")]
        [Variant<DeactOnActivationInfo>("onActivation")]
        [Variant<DeactDistanceInfo>("byReachedDistance")]
        [Variant<DeactAttackInfo>("byAttack")]
        [Variant<ColumnAccompaniedInfo>("columnAccompanied")]
        [Variant<DeactOnAttackedInfo>("onAttacked")]
        [Variant<DeactStopMovingInfo>("stopMoving")]
        [Variant<DeactOnStateChangedInfo>("onStateChanged")]
        [Variant<DeactOnCastleDamagedInfo>("onCastleDamaged")]
        [Variant<DeactEffectsNotActiveInfo>("effectsNotActive")]
        [Variant<DeactChessTurnInfo>("byChessTurn")]
        [Variant<DeactAutoInfo>("auto")]
        [Variant<DeactNeverInfo>("never")]
        public ContentEntity? Deactivation;

        public AnimationOverride IdleAnimation;
        public AnimationOverride WalkAnimation;
        public AnimationOverride RunAnimation;
        public AnimationOverride AttackAnimation;
        [Asset(AssetKind.Effect)] public string CasterFx;
        [Asset(AssetKind.Effect)] public string CasterOpponentFx;
        [Asset(AssetKind.Effect)] public string TargetFx;
        [Asset(AssetKind.Effect)] public string TargetOpponentFx;

        /// <summary>Whether a unit can have the buff only once. Further copies are refused.</summary>
        public bool IsNotStackable;
    }
}
