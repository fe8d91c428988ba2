namespace Kesh.Client.Meta.Home.Tabs;

/// <summary>The sections of the bank, in their order on the page.</summary>
[Flags]
public enum BankSection
{
    None = 0,
    SpecialOffers = 1,
    Adventures = 2,
    DailyOffers = 4,
    Chests = 8,
    Gems = 16,
    Gold = 32,
}
