namespace Kesh.Content.Economy;

[SettingsTemplate(61, "questSettings")]
public sealed partial class QuestSettings : ContentEntity;
