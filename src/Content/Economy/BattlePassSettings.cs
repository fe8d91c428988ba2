namespace Kesh.Content.Economy;

[SettingsTemplate(52, "battlePassSettings")]
public sealed partial class BattlePassSettings : ContentEntity
{
    /// <summary>The currency of the pass's points.</summary>
    [ByCode(nameof(Economy.MoneyType.Code)), Required] public partial MoneyType? MoneyType { get; }
    [ByCode(nameof(Skill.Code)), Required] public partial Skill? SkillId { get; }
    public partial Lootboxes? FreeLootbox { get; }

    /// <summary>From this phase on the hard tutorial counts as done.</summary>
    public int MinTutorialPhaseIndex;

    /// <summary>The counter of those who own the premium pass.</summary>
    [ByCode(nameof(Skill.Code)), Required] public partial Skill? PremiumSkillId { get; }
    [Required] public Money StageCost;
    public List<ScheduleStruct> Schedule;
    public TimeSpan Duration;
    [Required] public partial MobileBankItems? PremiumBankItem { get; }

    /// <summary>The premium pass with some stages on top.</summary>
    [Required] public partial MobileBankItems? PremiumPlusBankItem { get; }

    /// <summary>Percent.</summary>
    [AtLeast(0), AtMost(100)] public int PremiumPlusBankItemDiscount;

    public sealed partial class ScheduleStruct : ContentEntity
    {
        public partial BattlePassSeason? SeasonId { get; }
        public DateTime TimeStart;
    }
}
