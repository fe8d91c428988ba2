namespace Kesh.Content.Economy;

/// <summary>The bank's switches.</summary>
[SettingsTemplate(50, "mobileBank")]
public sealed partial class MobileBank : ContentEntity
{
    public bool BankDisabled;

    /// <summary>No screen leads to the bank.</summary>
    public bool BankDisabledForAll;

    /// <summary>Countries where the maker's own bank sells instead of the store.</summary>
    public List<string> BnMobileCountries;
}
