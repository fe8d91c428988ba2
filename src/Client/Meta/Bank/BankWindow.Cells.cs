using Kesh.Client.Meta.Bank.Chests;
using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Meta.Payments;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using R3;

namespace Kesh.Client.Meta.Bank;

/// <content>The cells of things for sale, and what happens when they are clicked.</content>
public sealed partial class BankWindow
{
    /// <summary>Highest number of keys that is shown exactly. A higher number appears as "99+".</summary>
    private const int BIG_NUMBER = 99;

    private static bool IsLootboxWindowOpened() =>
        UIController.GetOpenedScreens()?.Any(static screen => ComplexLootboxWindow.LootboxScreens.Contains(screen)) == true;

    private static void Buy(PurchaseConfirmContext wish) => Streams.Raise(UiEvent.BuyConsumableBankItem, wish);

    /// <summary>
    /// Lets icons of the bought money fly to the player's amount in the top bar. Icons of double tokens don't fly
    /// there; they only burst out of the cell.
    /// </summary>
    private static void OnBought(ReferenceView view, Bonus bonus, int bonusCount)
    {
        if (bonus.Data is not Bonus.BonusMoney money || view.IsDestroyed || !view.Node.IsActive)
        {
            return;
        }

        var currency = money.GetCurrencyType();
        if (currency == CurrencyType.DoubleToken)
        {
            view.RunEmitterInPlace(currency);
        }
        else
        {
            view.RunEmitter(currency, bonusCount + money.Money);
        }
    }

    /// <param name="kind">The view's state for this kind of item.</param>
    /// <param name="bonus">The reward that the cell shows. An item may give several rewards.</param>
    /// <param name="subscriptions">Collects the click handlers. If it is null, the cell can't be clicked.</param>
    /// <param name="slotId">Position among the daily offers, starting with 1; -1 for other items.</param>
    private void UpdateView(
        ReferenceView view, StateRole kind, IBankItem item, Bonus bonus, CompositeDisposable? subscriptions, int slotId)
    {
        subscriptions?.Add(view.GetButton(ButtonRole.Select)!.Subscribe(() => OnViewClick(view, item, bonus, slotId)));
        view.SetState(StateRole.Reset);
        view.SetState(kind);
        view.SetState(StateRole.DeactivateBanners);
        var badges = view.GetContainer(ContainerRole.BannersContainer)!;
        badges.Clear();
        if (item.AsMobileBankItem is { } bankItem)
        {
            ShowBadges(view, badges, bankItem);
        }

        switch (kind)
        {
            case StateRole.Cards:
                if (bonus.Data is Bonus.BonusCard { CardId: { } card } reward)
                {
                    var picture = CardForSale.Fill(view.GetInnerRef(InnerRefRole.Card)!, card, reward.Count, userInfo);
                    subscriptions?.Add(CardForSale.OnClick(picture, () => OnViewClick(picture, item, bonus, slotId)));
                }

                break;
            case StateRole.Lootbox:
                ShowChest(view, item, bonus);
                break;
            case StateRole.Gems or StateRole.Gold:
                view.SetText(TextRole.MoneyTitle, item.ItemTitle);
                view.SetAmount(TextRole.MoneyCount, CountOf(bonus));
                view.SetImage(ImageRole.Icon, item.AsMobileBankItem?.Image ?? (kind == StateRole.Gems ? "icons/gem-pile" : "icons/coin-pile"));
                break;
        }

        UpdateViewPrice(view, item);
    }

    private void ShowBadges(ReferenceView view, ContainerView badges, MobileBankItems item)
    {
        if (item.FlagInterfaceProfitable || item.FlagInterfaceBestPrice)
        {
            view.SetState(StateRole.ActivateBanners);
            badges.AddReferenceView().SetState(item.FlagInterfaceProfitable ? StateRole.Profitable : StateRole.BestPrice);
        }

        if (GetFirstPurchaseBonus(item) is > 0 and var more)
        {
            view.SetState(StateRole.ActivateBanners);
            var badge = badges.AddReferenceView();
            badge.SetState(StateRole.Bonus);
            badge.SetText(TextRole.BankBonusValue, $" + {new Amount(more)}");
        }
    }

    /// <summary>
    /// Returns how much more money the player gets because they buy this item for the first time, or 0.
    /// </summary>
    private int GetFirstPurchaseBonus(IBankItem item) =>
        item.AsMobileBankItem is { BonusFirstBuy.Elements: [var first, ..] } bankItem && !userInfo.PurchasedBankItems.Contains(bankItem.Id)
            ? CountOf(first.Data) : 0;

    private void ShowChest(ReferenceView view, IBankItem item, Bonus bonus)
    {
        var league = Storage.FindMyLeague(userInfo);
        if (bonus.Data is Bonus.BonusLootbox { LootboxId: { } chest } && chest.DropCards.Exists(drop => drop.LeagueId == league))
        {
            view.SetText(TextRole.Title, item.ItemTitle);
            chest.FillView(view, isOpened: false);
        }
    }

    private void UpdateViewPrice(ReferenceView view, IBankItem item)
    {
        if (item.InternalPrice is { Data: { MoneyType: { } type, Money: var amount } })
        {
            ShowInternalPrice(view, type, amount);
        }
        else if (item.ExternalPrice is { } price)
        {
            view.SetState(StateRole.PriceReal);
            if (tolvBankManager.IsBankAvailable())
            {
                view.SetText(TextRole.Price, price.LocalizedPrice);
            }
            else
            {
                view.SetState(StateRole.Unavailable);
            }
        }
        else if (item.AdPrice != null)
        {
            view.SetState(StateRole.PriceReal);
            view.SetText(TextRole.Price, "Adv");
        }
    }

    private void ShowInternalPrice(ReferenceView view, MoneyType money, int amount)
    {
        if (amount <= 0)
        {
            view.SetState(StateRole.PriceFree);
            return;
        }

        view.SetAmount(TextRole.Price, amount);
        view.SetState(money.GetPriceStateRole());
        if (money.Code == (int)MoneyId.Keys)
        {
            var keys = userInfo.Keys.Value;
            view.SetText(TextRole.Price, keys <= BIG_NUMBER ? $"{keys}/{amount}" : $"{BIG_NUMBER}+/{amount}");
            if (keys >= amount)
            {
                view.SetState(StateRole.Notification);
            }
        }
    }

    private void OnViewClick(ReferenceView view, IBankItem item, Bonus bonus, int slotId)
    {
        var more = GetFirstPurchaseBonus(item);
        var wish = new PurchaseConfirmContext
        {
            ItemToPurchase = item, Slot = slotId, Bonus = bonus, ConfirmCallback = Buy, OnSuccess = () => OnBought(view, bonus, more),
        };
        if (item.InternalPrice is { Data.Money: <= 0 })
        {
            Buy(wish);
            return;
        }

        switch (bonus.Data)
        {
            case Bonus.BonusMoney when item.InternalPrice == null:
                Buy(wish);
                break;
            case Bonus.BonusMoney or Bonus.BonusCard:
                ScreenType.PopupConfirmPurchase.Open(wish);
                break;
            case Bonus.BonusLootbox { LootboxId: { } chest } offered when !IsLootboxWindowOpened():
                OpenChest(item, chest, offered.LeagueId, slotId);
                break;
        }
    }

    /// <summary>
    /// Opens the window that sells the chest. If it is a chest in which players choose or replace cards, and an earlier
    /// one is unfinished, opens the earlier chest instead.
    /// </summary>
    /// <param name="league">League that decides what the chest contains; null for the player's own league.</param>
    private void OpenChest(IBankItem item, Lootboxes chest, Leagues? league, int slotId)
    {
        if (item.AsMobileBankItem?.Behaviour is MobileBankItems.BehaviourE.choice or MobileBankItems.BehaviourE.replace
            && userInfo.GetLootboxToShow() is { BankItemStatic: { } begun } unfinished)
        {
            ScreenType.Reward.Open(new RewardContext(unfinished.Bonuses, Storage) { BankItem = begun, LootboxId = begun.GetLootbox()?.Id ?? 0 });
            return;
        }

        item.GetLootboxScreenType().Open(new LootboxWindowContext
        {
            Lootbox = chest,
            HasPremium = true,
            LineUnlocked = true,
            League = league ?? Storage.FindMyLeague(userInfo),
            ItemToPurchase = item,
            SlotId = slotId,
            ConfirmCallback = Buy,
        });
    }
}
