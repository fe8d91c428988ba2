using Kesh.Core.Amf3;

namespace Kesh.Client.User.Commands;

public sealed class PurchaseBankItemCommand(int bankItemId)
    : GameCommandWithWaitingWindow("purchaseBankItem", ("bankItemId", bankItemId));

public sealed class PurchaseOfferCommand(int offerId)
    : GameCommandWithWaitingWindow("purchaseOffer", ("offerId", offerId));

/// <param name="offerId">The offer.</param>
/// <param name="slotNum">Its place, from 1.</param>
/// <param name="cardId">The card that the player was shown, or 0: at midnight another one takes its place.</param>
public sealed class DailyOfferPurchaseCommand(int offerId, int slotNum, int cardId)
    : GameCommandWithWaitingWindow("dailyOfferPurchase", ("offerId", offerId), ("slotNum", slotNum), ("cardId", cardId));

/// <summary>The store took the player's money for this item: the server's sign to hand it out.</summary>
/// <param name="id">The bank item or the offer.</param>
/// <param name="transaction">The store's number of the purchase. It may be told again after a crash, and is granted once.</param>
public sealed class BankPendingAddCommand(int id, string transaction)
    : GameCommandBase("bankPendingAdd", ("id", id), ("transaction", transaction));

public sealed class BankPendingRemoveCommand(int id) : GameCommandBase("bankPendingRemove", ("id", id));

public sealed class GetCurrentOffersCommand() : GameCommandBase("getCurrentOffers");

public sealed class GetDailyOffersCommand() : GameCommandBase("getDailyOffers");

public sealed class GetDailyRewardCommand() : GameCommandWithWaitingWindow("dailyRewardGet");

public sealed class BankChestTakeCommand(int bankItemId) : GameCommandBase("bankChestTake", ("bankItemId", bankItemId));

public sealed class BankChestRerollSlotCommand(int bankItemId, int slotId)
    : GameCommandBase("bankChestRerollSlot", ("bankItemId", bankItemId), ("slotId", slotId));

public sealed class BankChestSelectRewardCommand(int bankItemId, int slotId, int selectIndex)
    : GameCommandBase(
        "bankChestSelectReward", ("bankItemId", bankItemId), ("slotId", slotId), ("selectIndex", selectIndex));

public sealed class BankLuckLootboxInitCommand(int bankItemId)
    : GameCommandBase("bankChestFortuneInit", ("bankItemId", bankItemId));

public sealed class OpenLootboxCommand(int boxId) : GameCommandBase("openLootbox", ("boxId", boxId));

public sealed class BattlePassBuyRewardLevelCommand() : GameCommandWithWaitingWindow("battlePassBuyRewardLevel");

public sealed class BattlePassCheckSeasonCommand() : GameCommandWithWaitingWindow("battlePassCheckSeason");

public sealed class BattlePassGetRewardLastSeasonCommand()
    : GameCommandWithWaitingWindow("battlePassGetRewardLastSeason");

/// <param name="points">The points of the level whose reward is taken.</param>
/// <param name="isPremium">From the premium track.</param>
public sealed class BattlePassRewardCollectCommand(int points, bool isPremium)
    : GameCommandWithWaitingWindow("battlePassRewardCollect", ("points", points), ("isPremium", Amf.Parse(isPremium)));

/// <param name="rating">The threshold of the reward.</param>
public sealed class LeagueRewardCollectCommand(int rating)
    : GameCommandWithWaitingWindow("leagueRewardCollect", ("rating", rating));

public sealed class CardUpgradeCommand(int cardId) : GameCommandBase("cardUpgrade", ("cardId", cardId));
