namespace Kesh.Content.Economy;

[SettingsTemplate(50, "mobileBank")]
public sealed partial class MobileBank : ContentEntity;
