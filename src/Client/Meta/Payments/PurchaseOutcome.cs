using Kesh.Client.Meta.Bank.Chests;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Time;

namespace Kesh.Client.Meta.Payments;

/// <summary>Completes purchases: updates the player's money and items, and shows the result.</summary>
public sealed class PurchaseOutcome(UserInfo userInfo, RewardShower rewards)
{
    private Storage Storage => userInfo.Storage;

    /// <summary>
    /// Takes the price from the player and adds the rewards. If the player still has to choose or replace cards in a
    /// chest, its rewards are added later.
    /// </summary>
    /// <param name="item">Null if the content no longer contains it. The player gets the rewards anyway.</param>
    public void Book(IBankItem? item, List<BonusInfo> bonuses)
    {
        if (item?.InternalPrice is { } price)
        {
            userInfo.SpendMoney(MoneyCount.CreateFromServerMoneyCount(price));
        }

        if (!IsChosenFrom(item))
        {
            Streams.Raise(UiEvent.ClientHandlerAddUserBonusList, bonuses);
        }
    }

    /// <summary>Shows what the player has bought.</summary>
    public void Show(IBankItem item, List<BonusInfo> bonuses) => rewards.Show(Describe(item, bonuses));

    /// <summary>
    /// Closes the windows that sold the item, and shows the rewards. If the item is only an amount of money,
    /// <paramref name="onSuccess"/> has to show it.
    /// </summary>
    public void OnBuyComplete(bool isBought, IBankItem item, List<BonusInfo> bonuses, Action? onSuccess)
    {
        if (isBought)
        {
            // The store may deliver after the player has left the bank, which then can't animate the money any more.
            if (IsWorthAScreen(item) || (onSuccess != null && item.InternalPrice == null && !ScreenType.Bank.IsOpened()))
            {
                Show(item, bonuses);
            }

            onSuccess?.Invoke();
        }

        ScreenType.PopupConfirmPurchase.Close();
        foreach (var screen in ComplexLootboxWindow.LootboxScreens)
        {
            screen.Close();
        }
    }

    /// <summary>Shows the rewards of a purchase whose window is gone. They appear when the player is at home.</summary>
    public void ShowLater(IBankItem? item, List<BonusInfo> bonuses)
    {
        // The player hasn't opened the chest yet. It opens by itself at home.
        if (IsChosenFrom(item))
        {
            return;
        }

        var reward = Describe(item, bonuses);
        reward.SortByBonusType(isMoneyFirst: false);

        // Some purchases, such as the premium pass, have no rewards that the window can show.
        if (reward.Bonuses.Count > 0)
        {
            rewards.ShowLater(reward);
        }
    }

    /// <param name="why">Code of a phrase, or the text itself.</param>
    public async Task TellFailure(IBankItem item, string? why)
    {
        await WaitForHome();
        var reason = why is { Length: > 0 } ? "\n" + Storage.GetPhrase(why, why) : "";
        ScreenType.PopupAlert.Open(new AlertContext(
            Storage.GetPhrase("Purchase_info"), $"{Storage.GetPhrase("Purchase_failed")}\n{item.ItemTitle}{reason}", null));
    }

    /// <summary>Waits while the game is being loaded, because the next scene would close a message at once.</summary>
    public static async Task WaitForHome()
    {
        while (ScreenType.MainLoadingSplashScreen.IsOpened())
        {
            await Waits.WaitOneFrame();
        }
    }

    /// <summary>Tells the player that an earlier purchase of the same item hasn't been delivered yet.</summary>
    public void TellPending() => ScreenType.PopupAlert.Open(
        new AlertContext(Storage.GetPhrase("Purchase_info"), Storage.GetPhrase("BankItemPendingPurchase"), null));

    /// <summary>
    /// Whether the item's rewards need a window. A single amount of money doesn't, because the bank animates it
    /// instead.
    /// </summary>
    private static bool IsWorthAScreen(IBankItem item) =>
        item.Bonus is { Elements: { Count: > 0 } elements } && (elements.Count > 1 || !elements[0].Data.DataIsMoney);

    /// <summary>
    /// Whether the item is a chest in which the player chooses or replaces cards before getting the contents.
    /// </summary>
    private static bool IsChosenFrom(IBankItem? item) =>
        item?.AsMobileBankItem?.Behaviour is MobileBankItems.BehaviourE.replace or MobileBankItems.BehaviourE.choice;

    private RewardContext Describe(IBankItem? item, List<BonusInfo> bonuses)
    {
        var reward = new RewardContext(bonuses, Storage);
        if (item?.Bonus?.Elements.Find(static element => element.Data.DataIsLootbox)?.Data.DataAsLootbox?.LootboxId is { } chest)
        {
            (reward.LootboxId, reward.BankItem) = (chest.Id, item.AsMobileBankItem);
        }

        return reward;
    }
}
