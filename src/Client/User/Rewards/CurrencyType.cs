namespace Kesh.Client.User.Rewards;

/// <summary>The kinds of rewards that can fly to a counter. The numbers aren't the content's currency codes.</summary>
public enum CurrencyType
{
    Unknown = 0,
    Gems = 1,
    Gold = 2,
    Rating = 3,
    Token = 4,
    EventPoints = 5,
    DoubleToken = 6,
    CastleExperience = 7,
    Keys = 8,
}
