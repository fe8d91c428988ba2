namespace Kesh.Content.Battle;

[SettingsTemplate(51, "cardUnitSettings")]
public sealed partial class CardUnitSettings : ContentEntity
{
    /// <summary>What card upgrades cost.</summary>
    [ByCode(nameof(MoneyType.Code))] public partial MoneyType? CurrencyUpgradeCard { get; }
}
