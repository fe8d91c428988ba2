namespace Kesh.Content.Battle;

[SettingsTemplate(51, "cardUnitSettings")]
public sealed partial class CardUnitSettings : ContentEntity
{
    /// <summary>The currency in which players pay for card upgrades.</summary>
    [ByCode(nameof(MoneyType.Code))] public partial MoneyType? CurrencyUpgradeCard { get; }
}
