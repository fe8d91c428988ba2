namespace Kesh.Content.Battle.Talents;

/// <summary>An ability: when its trigger fires, targets are chosen and buffs are put on them and on the caster.</summary>
[DictionaryTemplate(20, "cardTalents", "CardTalents", "Карты: таланты"), Titled, Localized]
public sealed partial class CardTalents : ContentEntity
{
    /// <summary>With places for <see cref="Formuls"/>.</summary>
    [Localized] public string Description;
    [Required] public ConfStruct Conf;
    public partial TalentGroup? Group { get; }

    /// <summary>Seconds that the cast lasts.</summary>
    [AtLeast(0)] public float CastDuration;

    /// <summary>Seconds from the start of the cast to its effect, no more than the cast lasts.</summary>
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

    /// <summary>The number that stands for {Name} in the description.</summary>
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

        /// <summary>All must hold for the caster, and so must <see cref="CasterPredicate"/>.</summary>
        public List<Predicate> CasterPredicates;

        /// <summary>Who may be a target, unless <see cref="TargetFilters"/> says so.</summary>
        public TargetFilters TargetFilter;
        public List<TargetFilterInfo> TargetFilters;
        public List<Predicate> TargetPredicates;

        /// <summary>Matters only when more may be targets than are taken.</summary>
        public TargetSorts TargetSort;

        /// <summary>The most targets taken; 0 is all.</summary>
        [AtLeast(0)] public int TargetCount;

        /// <summary>With fewer possible targets there is no cast.</summary>
        [AtLeast(0)] public int MinTargetCount;
        [IdOf<CardBuff>] public List<int> CasterBuffs;

        /// <summary>The caster's buffs come with the first target only, not with each.</summary>
        public bool CasterBuffsOnce;
        [IdOf<CardBuff>] public List<int> TargetBuffs;
        public Predicate CasterPredicate;
        public Predicate TargetPredicate;
    }

    /// <summary>One of several filters that fill the list of possible targets in turn.</summary>
    public sealed partial class TargetFilterInfo : ContentEntity
    {
        public TargetFilters Filter;

        /// <summary>How many join from this filter; 0 is all.</summary>
        public int Count;
    }
}
