namespace Kesh.Content.Economy;

[SettingsTemplate(55, "offersSettings")]
public sealed partial class OffersSettings : ContentEntity;
