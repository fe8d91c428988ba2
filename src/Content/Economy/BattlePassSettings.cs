namespace Kesh.Content.Economy;

[SettingsTemplate(52, "battlePassSettings")]
public sealed partial class BattlePassSettings : ContentEntity
{
    /// <summary>The currency of the pass's points.</summary>
    [ByCode(nameof(Economy.MoneyType.Code))] public partial MoneyType? MoneyType { get; }
    [ByCode(nameof(Skill.Code))] public partial Skill? SkillId { get; }
    public partial Lootboxes? FreeLootbox { get; }

    /// <summary>From this phase on the hard tutorial counts as done.</summary>
    public int MinTutorialPhaseIndex;

    /// <summary>The counter of those who own the premium pass.</summary>
    [ByCode(nameof(Skill.Code))] public partial Skill? PremiumSkillId { get; }
    public Money StageCost;
    public List<ScheduleStruct> Schedule;
    public TimeSpan Duration;
    public partial MobileBankItems? PremiumBankItem { get; }

    /// <summary>The premium pass with some stages on top.</summary>
    public partial MobileBankItems? PremiumPlusBankItem { get; }

    /// <summary>Percent.</summary>
    public int PremiumPlusBankItemDiscount;

    public sealed partial class ScheduleStruct : ContentEntity
    {
        public partial BattlePassSeason? SeasonId { get; }
        public DateTime TimeStart;
    }
}
