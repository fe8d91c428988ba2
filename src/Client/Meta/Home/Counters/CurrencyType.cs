namespace Kesh.Client.Meta.Home.Counters;

/// <summary>What can fly into the bars. The numbers are not those of <see cref="Content.Economy.MoneyId"/>.</summary>
public enum CurrencyType
{
    Unknown,
    Gems,
    Gold,
    Rating,
    Token,
    EventPoints,
    DoubleToken,
    CastleExperience,
    Keys,
}
