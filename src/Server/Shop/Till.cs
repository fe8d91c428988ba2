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
    /// Charges the player the price. Refuses if the price isn't in one of the game's own currencies, if the player
    /// can't afford it, or if the player has seen another price because the game had outdated content.
    /// </summary>
    public static void Pay(Call call, Player player, Storage storage, Money? price) =>
        Pay(call, player, storage, (price?.Data.MoneyType ?? throw new Refusal("CANT_BUY")).Code, price.Data.Money);

    /// <inheritdoc cref="Pay(Call, Player, Storage, Money)"/>
    public static void Pay(Call call, Player player, Storage storage, int currency, int amount)
    {
        if (player.GetMoney(currency) < amount)
        {
            throw new Refusal("CANT_BUY");
        }

        if (amount > 0)
        {
            if (call.IsContentOutdated)
            {
                throw new Refusal("OUTDATED_PRICE");
            }

#pragma warning disable RS0030
            player.SpendMoney(currency, amount, call.Now);
#pragma warning restore RS0030
            new QuestBook(player, storage).Count(new MoneyMoved(currency, -amount));
        }
    }
}
