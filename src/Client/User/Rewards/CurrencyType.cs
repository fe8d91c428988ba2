namespace Kesh.Client.User.Rewards;

/// <summary>What flies to the counters of the home screen. The numbers aren't those of the content's money.</summary>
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
