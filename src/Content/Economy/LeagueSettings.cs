namespace Kesh.Content.Economy;

[SettingsTemplate(57, "leagueSettings")]
public sealed partial class LeagueSettings : ContentEntity;
