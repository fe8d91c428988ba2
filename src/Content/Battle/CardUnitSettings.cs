namespace Kesh.Content.Battle;

[SettingsTemplate(51, "cardUnitSettings")]
public sealed partial class CardUnitSettings : ContentEntity
{
    /// <summary>The currency for card upgrades. The game doesn't read it: upgrades always cost gold.</summary>
    [ByCode(nameof(MoneyType.Code))] public partial MoneyType? CurrencyUpgradeCard { get; }
}
