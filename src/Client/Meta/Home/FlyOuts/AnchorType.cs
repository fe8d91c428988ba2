namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>Where rewards fly. The first ones have the numbers of their currencies.</summary>
public enum AnchorType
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
    UpToken = 100,
}
