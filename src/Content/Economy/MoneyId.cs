namespace Kesh.Content.Economy;

/// <summary>The codes of the currencies.</summary>
public enum MoneyId
{
    Unknown = 0,
    Gems = 1,
    Gold = 2,
    Token = 3,
    Keys = 4,
    EventPoints = 5,
    Rating = 6,
    DoubleToken = 7,
    Undefined = int.MaxValue,
}
