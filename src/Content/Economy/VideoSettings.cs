namespace Kesh.Content.Economy;

[SettingsTemplate(58, "videoSettings")]
public sealed partial class VideoSettings : ContentEntity;
