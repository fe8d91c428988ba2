using Kesh.Core.Amf3;

namespace Kesh.Client.User.Commands;

public sealed class PurchaseBankItemCommand(int bankItemId)
    : GameCommandWithWaitingWindow("purchaseBankItem", ("bankItemId", bankItemId));

public sealed class PurchaseOfferCommand(int offerId)
    : GameCommandWithWaitingWindow("purchaseOffer", ("offerId", offerId));

/// <param name="slotNum">Number of the offer's slot, from 1.</param>
/// <param name="cardId">
/// Id of the card that the player saw in the offer; 0 if it wasn't a card. If the slot has got another card in the
/// meantime, the server refuses the purchase, unless the offer is free.
/// </param>
public sealed class DailyOfferPurchaseCommand(int offerId, int slotNum, int cardId)
    : GameCommandWithWaitingWindow("dailyOfferPurchase", ("offerId", offerId), ("slotNum", slotNum), ("cardId", cardId));

/// <summary>Reports that the store has taken the player's money, so that the server gives them the item.</summary>
/// <param name="id">Id of the bank item or offer.</param>
/// <param name="transaction">
/// The store's id of the purchase. After a crash, the game may send the command again, but the server gives the item
/// only once.
/// </param>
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

/// <param name="points">Number of points that the reward needs.</param>
public sealed class BattlePassRewardCollectCommand(int points, bool isPremium)
    : GameCommandWithWaitingWindow("battlePassRewardCollect", ("points", points), ("isPremium", Amf.Parse(isPremium)));

/// <param name="rating">Rating that the reward needs.</param>
public sealed class LeagueRewardCollectCommand(int rating)
    : GameCommandWithWaitingWindow("leagueRewardCollect", ("rating", rating));

public sealed class CardUpgradeCommand(int cardId) : GameCommandBase("cardUpgrade", ("cardId", cardId));
