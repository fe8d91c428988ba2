namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>The places to which rewards fly. The first values are the same as those of <c>CurrencyType</c>.</summary>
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
