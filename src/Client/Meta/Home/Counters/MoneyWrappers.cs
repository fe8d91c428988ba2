/*
 * Ties the amounts in UserInfo to shown amounts that may lag behind while icons fly. These classes
 * only choose the source property and the CurrencyType that names it; subscribing, locking and
 * counting happen in MoneyWrapper. Its constructor subscribes at once, so a new wrapper already
 * shows the current amount. WrappersContainer files wrappers under Currency, so that value must
 * differ from one class to the next.
 */
using Kesh.Client.User;
using Kesh.Client.User.Rewards;

namespace Kesh.Client.Meta.Home.Counters;

public sealed class GemsWrapper(UserInfo userInfo) : MoneyWrapper(userInfo.Gems)
{
    public override CurrencyType Currency => CurrencyType.Gems;
}

public sealed class GoldWrapper(UserInfo userInfo) : MoneyWrapper(userInfo.Gold)
{
    public override CurrencyType Currency => CurrencyType.Gold;
}

public sealed class RatingWrapper(UserInfo userInfo) : MoneyWrapper(userInfo.Rating)
{
    public override CurrencyType Currency => CurrencyType.Rating;
}

/// <summary>The points of the battle pass, not the tokens that the player has stored.</summary>
public sealed class TokenWrapper(UserInfo userInfo) : MoneyWrapper(userInfo.BattlePassScores)
{
    public override CurrencyType Currency => CurrencyType.Token;
}

public sealed class EventPointsWrapper(UserInfo userInfo) : MoneyWrapper(userInfo.EventPoints)
{
    public override CurrencyType Currency => CurrencyType.EventPoints;
}

public sealed class DoubleTokenWrapper(UserInfo userInfo) : MoneyWrapper(userInfo.DoubleTokens)
{
    public override CurrencyType Currency => CurrencyType.DoubleToken;
}

public sealed class CastleExperienceWrapper(UserInfo userInfo) : MoneyWrapper(userInfo.CastleExperience)
{
    public override CurrencyType Currency => CurrencyType.CastleExperience;
}
