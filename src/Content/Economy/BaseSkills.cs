namespace Kesh.Content.Economy;

[SettingsTemplate(53, "baseSkills")]
public sealed partial class BaseSkills : ContentEntity;
