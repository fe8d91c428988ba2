namespace Kesh.Content.Economy;

[SettingsTemplate(52, "battlePassSettings")]
public sealed partial class BattlePassSettings : ContentEntity
{
    /// <summary>
    /// The currency of the tokens that a victory turns into points for the battle pass. The code doesn't read this
    /// value; it always uses <see cref="MoneyId.Token"/>.
    /// </summary>
    [ByCode(nameof(Economy.MoneyType.Code)), Required] public partial MoneyType? MoneyType { get; }
    [ByCode(nameof(Skill.Code)), Required] public partial Skill? SkillId { get; }
    public partial Lootboxes? FreeLootbox { get; }

    /// <summary>Number of phases in the compulsory part of the tutorial.</summary>
    public int MinTutorialPhaseIndex;

    /// <summary>
    /// The counter that shows whether a player owns the premium pass. The code doesn't read this value; it always uses
    /// <see cref="Skill.BattlePassPremium"/>.
    /// </summary>
    [ByCode(nameof(Skill.Code)), Required] public partial Skill? PremiumSkillId { get; }
    [Required] public Money StageCost;
    public List<ScheduleStruct> Schedule;
    public TimeSpan Duration;
    [Required] public partial MobileBankItems? PremiumBankItem { get; }

    /// <summary>The bank's item that contains the premium pass and some stages.</summary>
    [Required] public partial MobileBankItems? PremiumPlusBankItem { get; }

    /// <summary>
    /// Discount that the game shows for <see cref="PremiumPlusBankItem"/>, in percent. It doesn't change the price.
    /// </summary>
    [AtLeast(0), AtMost(100)] public int PremiumPlusBankItemDiscount;

    public sealed partial class ScheduleStruct : ContentEntity
    {
        public partial BattlePassSeason? SeasonId { get; }
        public DateTime TimeStart;
    }
}
