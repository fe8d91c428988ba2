using Kesh.Client.Meta.Bank.Chests;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Events;

namespace Kesh.Client.Meta.Payments;

/// <summary>What players see and get when a purchase has ended.</summary>
public sealed class PurchaseOutcome(UserInfo userInfo, RewardShower rewards)
{
    private Storage Storage => userInfo.Storage;

    /// <summary>Takes the price and adds the goods. An item that the content no longer has was paid all the same.</summary>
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

    /// <summary>Shows what a purchase brought.</summary>
    public void Show(IBankItem item, List<BonusInfo> bonuses) => rewards.Show(Describe(item, bonuses));

    /// <summary>The bank's way: closes what led to the purchase, and shows what it brought unless that flies out by itself.</summary>
    public void OnBuyComplete(bool isBought, IBankItem item, List<BonusInfo> bonuses, Action? onSuccess)
    {
        if (isBought)
        {
            if (IsWorthAScreen(item))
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

    /// <summary>Nobody waits for it any more: the game was closed in between, or loaded anew.</summary>
    public void ShowLater(IBankItem? item, List<BonusInfo> bonuses)
    {
        // A chest to choose from opens by itself at home.
        if (IsChosenFrom(item))
        {
            return;
        }

        var reward = Describe(item, bonuses);
        reward.SortByBonusType(isMoneyFirst: false);

        // The premium pass shows itself.
        if (reward.Bonuses.Count > 0)
        {
            rewards.ShowLater(reward);
        }
    }

    /// <param name="item">What wasn't bought.</param>
    /// <param name="why">A phrase, or a text in the player's language.</param>
    public void TellFailure(IBankItem item, string? why)
    {
        var reason = why is { Length: > 0 } ? "\n" + Storage.GetPhrase(why, why) : "";
        ScreenType.PopupAlert.Open(new AlertContext(
            Storage.GetPhrase("Purchase_info"), $"{Storage.GetPhrase("Purchase_failed")}\n{item.ItemTitle}{reason}", null));
    }

    /// <summary>A single heap of money flies to the others instead.</summary>
    private static bool IsWorthAScreen(IBankItem item) =>
        item.Bonus is { Elements: { Count: > 0 } elements } && (elements.Count > 1 || !elements[0].Data.DataIsMoney);

    /// <summary>What is in such a chest becomes the player's only when he has chosen.</summary>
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
