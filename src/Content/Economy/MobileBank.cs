namespace Kesh.Content.Economy;

/// <summary>Settings that decide whether players can use the bank, and which store takes their payments.</summary>
[SettingsTemplate(50, "mobileBank")]
public sealed partial class MobileBank : ContentEntity
{
    public bool BankDisabled;

    /// <summary>Whether the game blocks every way into the bank.</summary>
    public bool BankDisabledForAll;

    /// <summary>
    /// Countries in which the publisher's own shop replaces the platform's store, if the server allows it.
    /// </summary>
    public List<string> BnMobileCountries;
}
