namespace Kesh.Content.Economy;

[SettingsTemplate(66, "seasonSettings")]
public sealed partial class SeasonSettings : ContentEntity;
