namespace Kesh.Content.Battle.Talents;

/// <summary>
/// An ability of a unit, or an effect of a modifier in an adventure run. When its trigger fires, the game chooses
/// targets and gives buffs to them and to the caster.
/// </summary>
[DictionaryTemplate(20, "cardTalents", "CardTalents", "Карты: таланты"), Titled, Localized]
public sealed partial class CardTalents : ContentEntity
{
    /// <summary>Text for players. Its placeholders stand for the results of <see cref="Formuls"/>.</summary>
    [Localized] public string Description;
    [Required] public ConfStruct Conf;
    public partial TalentGroup? Group { get; }

    /// <summary>Duration of the cast, in seconds.</summary>
    [AtLeast(0)] public float CastDuration;

    /// <summary>
    /// Time from the start of the cast to its effect, in seconds. At most <see cref="CastDuration"/>.
    /// </summary>
    [AtLeast(0)] public float CastApplyDelay;
    [Key("InitialCastAnimation"), Asset(AssetKind.Animation)] public string InitialCastAnimation;
    [Asset(AssetKind.Animation)] public string CastAnimation;
    [Asset(AssetKind.Sound)] public string UseSound;
    [Asset(AssetKind.Effect)] public string CasterFx;
    [Asset(AssetKind.Effect)] public string CasterOpponentFx;
    [Asset(AssetKind.Effect)] public string TargetFx;
    [Asset(AssetKind.Effect)] public string TargetOpponentFx;
    public bool HideCasterFxBeforeApply;
    public List<FormulaItem> Formuls;

    /// <summary>Calculates the number that replaces {Name} in the description.</summary>
    public sealed partial class FormulaItem : ContentEntity
    {
        [Required] public string Name;
        [Required] public string Formula;
    }

    public sealed partial class ConfStruct : ContentEntity
    {
        [Union("Triggers"), Required]
        [Variant<PreFightTriggerInfo>("preFight")]
        [Variant<BattleCryTriggerInfo>("battleCry")]
        [Variant<FightStartTriggerInfo>("fightStart")]
        [Variant<OnDamageEnemyTriggerInfo>("onDamageEnemy")]
        [Variant<OnDamageTriggerInfo>("onDamage")]
        [Variant<OnHealTriggerInfo>("onHeal")]
        [Variant<ByCooldownTriggerInfo>("byCooldown")]
        [Variant<DamageEnemyOnRunTriggerInfo>("damageEnemyOnRun")]
        [Variant<StartMovingTriggerInfo>("startMoving")]
        [Variant<OnTickTriggerInfo>("onTick")]
        [Variant<OnCollisionTriggerInfo>("onCollision")]
        [Variant<OnDeathTriggerInfo>("onDeath")]
        [Variant<ColumnAloneTriggerInfo>("columnAlone")]
        [Variant<OnSubunitDeathTriggerInfo>("onSubunitDeath")]
        [Variant<OnStateChangedTriggerInfo>("onStateChanged")]
        [Variant<OnCastleDamagedTriggerInfo>("onCastleDamaged")]
        [Variant<PreAttackImpactTriggerInfo>("preAttackImpact")]
        [Variant<OnDeathAttackTargetTriggerInfo>("onDeathAttackTarget")]
        [Variant<OnBuffGroupRemovedTriggerInfo>("onBuffGroupRemoved")]
        public ContentEntity? Trigger;

        /// <summary>
        /// Conditions that the caster must meet, in addition to <see cref="CasterPredicate"/>. All of them must hold.
        /// </summary>
        public List<Predicate> CasterPredicates;

        /// <summary>Selects the possible targets if <see cref="TargetFilters"/> is empty.</summary>
        public TargetFilters TargetFilter;
        public List<TargetFilterInfo> TargetFilters;
        public List<Predicate> TargetPredicates;

        /// <summary>Decides which targets are taken if there are more than <see cref="TargetCount"/>.</summary>
        public TargetSorts TargetSort;

        /// <summary>Maximum number of targets; 0 for all.</summary>
        [AtLeast(0)] public int TargetCount;

        /// <summary>Minimum number of possible targets. With fewer, the talent isn't cast.</summary>
        [AtLeast(0)] public int MinTargetCount;
        [IdOf<CardBuff>] public List<int> CasterBuffs;

        /// <summary>Whether the caster gets its buffs only once. Otherwise it gets them once for each target.</summary>
        public bool CasterBuffsOnce;
        [IdOf<CardBuff>] public List<int> TargetBuffs;
        public Predicate CasterPredicate;
        public Predicate TargetPredicate;
    }

    /// <summary>
    /// One of a talent's filters. The filters run one after another, and each adds units to the possible targets.
    /// </summary>
    public sealed partial class TargetFilterInfo : ContentEntity
    {
        public TargetFilters Filter;

        /// <summary>
        /// Maximum number of units that this filter adds; 0 for all. The predicates are checked only afterwards, so
        /// fewer targets may remain.
        /// </summary>
        public int Count;
    }
}
