namespace Kesh.Content.Economy;

[SettingsTemplate(52, "battlePassSettings")]
public sealed partial class BattlePassSettings : ContentEntity;
