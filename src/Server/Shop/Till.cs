using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Quests;

namespace Kesh.Server.Shop;

/// <summary>Takes payments in the game's own currencies.</summary>
internal static class Till
{
    /// <summary>
    /// Charges the player the price. Refuses if the price isn't in one of the game's own currencies, or if the player
    /// can't afford it.
    /// </summary>
    public static void Pay(Call call, Player player, Storage storage, Money? price)
    {
        if (price?.Data is not { MoneyType: { } type } money || player.GetMoney(type.Code) < money.Money)
        {
            throw new Refusal("CANT_BUY");
        }

        if (money.Money > 0)
        {
            call.RefuseOutdatedPrice();
            player.SpendMoney(type.Code, money.Money, call.Now);
            new QuestBook(player, storage).Count(new MoneyMoved(type.Code, -money.Money));
        }
    }
}
