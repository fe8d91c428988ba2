/*
 * Previews a card or an amount of money with its price, and on confirmation either hands the wish
 * back or points to the missing currency. OnOpen draws the reward through ShowCard or ShowMoney,
 * and ShowPrice picks the kind of price and records in _purchaseInfo what the player lacks.
 * OnPurchaseConfirm relies on that record. The purchase itself isn't made here: the caller's
 * ConfirmCallback has to start it.
 */
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content.Economy;
using Kesh.Core.Formulas;
using static Kesh.Content.Economy.Bonus;

namespace Kesh.Client.Meta.Payments;

/// <summary>Asks the player to confirm a purchase of cards or money, and shows whether they can afford it.</summary>
[UiScreen(ScreenType.PopupConfirmPurchase)]
public sealed class PurchaseConfirmWindow(UserInfo userInfo, TolvBankManager tolvBankManager, FormulaManager formulas) : Window
{
    private IBankItem? _bankItem;

    /// <summary>What the player lacked when the window opened. Money that they get later doesn't change it.</summary>
    private PurchaseInfo _purchaseInfo;

    protected override void OnOpen(object? context)
    {
        // ShowPrice sets this only for prices in the game's currency. Without the reset, a
        // shortage from an earlier opening could block an item that is paid with real money.
        _purchaseInfo = default;
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
        if (context is not PurchaseConfirmContext wish)
        {
            CloseSelf();
            return;
        }

        OnClick(ButtonRole.Purchase, () => OnPurchaseConfirm(wish));
        _bankItem = wish.ItemToPurchase;
        WhileOpened.Add(this.CloseWithDailyOffer(userInfo, _bankItem.ItemId, wish.Slot, wish.Bonus));
        // Has to come before ShowPrice, which may switch to Unavailable.
        SetState(StateRole.Available);
        switch (wish.Bonus?.Data)
        {
            case BonusCard card:
                ShowCard(card);
                break;
            case BonusMoney money:
                ShowMoney(money, _bankItem);
                break;
        }

        ShowPrice(_bankItem);
        // The extra for a first purchase exists only for bank items, not offers, and only while
        // the id is missing from PurchasedBankItems. Just the first element counts, and only if it
        // is money.
        var first = _bankItem.AsMobileBankItem is { } item && !userInfo.PurchasedBankItems.Contains(item.Id)
            ? item.BonusFirstBuy?.Elements.FirstOrDefault()?.Data.DataAsMoney : null;
        SetState(first != null ? StateRole.Bonus : StateRole.NoBonus);
        SetText(TextRole.BonusCount, $" + {new Amount(first?.Money ?? 0)}");
        LayoutUtils.MarkLayoutForRebuild(Node);
        // Taken now, because the store's answer may come after the window has closed, when it must
        // no longer draw.
        var closed = Closed;
        tolvBankManager.IsBankAvailable(_ =>
        {
            if (!closed.IsCancellationRequested && _bankItem is { InternalPrice: null, ExternalPrice: { } price })
            {
                ShowStorePrice(price);
            }
        });
    }

    private void ShowPrice(IBankItem item)
    {
        // A price in the game's currency wins over a store price, as in PaymentsController. If
        // GetNotEnoughMoney returns 180, the state becomes NotEnough and _purchaseInfo keeps the
        // 180; at 0 it stays at its default, and the purchase can go ahead.
        if (item.InternalPrice is { Data: { MoneyType: { } type } } price)
        {
            SetState(type.GetPriceStateRole());
            SetAmount(TextRole.Price, price.Data.Money);
            var missing = userInfo.GetNotEnoughMoney(type.Code, price.Data.Money);
            _purchaseInfo = missing > 0 ? new PurchaseInfo(type, missing) : default;
            SetState(missing > 0 ? StateRole.NotEnough : StateRole.Enough);
        }
        else if (item.ExternalPrice is { } store)
        {
            ShowStorePrice(store);
        }
        else if (item.AdPrice != null)
        {
            SetState(StateRole.PriceReal);
            SetText(TextRole.Price, "Adv");
        }
    }

    private void ShowStorePrice(ExternalStores.ExternalStoresInfo.ExternalStore price)
    {
        // Can run twice for one opening: from ShowPrice, and again when the store answers.
        if (!tolvBankManager.IsBankAvailable())
        {
            SetState(StateRole.Unavailable);
            return;
        }

        SetState(StateRole.PriceReal);
        SetText(TextRole.Price, price.LocalizedPrice);
        // Takes back the Unavailable state that the first call may have set before the store was
        // ready.
        SetState(StateRole.Available);
    }

    private void ShowMoney(BonusMoney money, IBankItem item)
    {
        // Other currencies set no state of their own, but still get name and count.
        switch ((MoneyId?)money.MoneyType?.Code)
        {
            case MoneyId.Gold:
                SetState(StateRole.Gold);
                break;
            case MoneyId.Gems:
                SetState(StateRole.Gems);
                break;
        }

        SetText(TextRole.Name, item.ItemTitle);
        SetText(TextRole.Count, $"+{new Amount(money.Money)}");
        if (item.AsMobileBankItem is { } bankItem)
        {
            SetImage(ImageRole.Icon, bankItem.ImageForConfirmPopup);
        }
    }

    private void ShowCard(BonusCard bonus)
    {
        SetState(StateRole.Cards);
        // Without a card id or a view for it, only the state for cards is set.
        if (bonus.CardId is not { } card || GetInnerRef(InnerRefRole.Card) is not { } view)
        {
            return;
        }

        card.FillView(view, avatarSq: true);
        view.SetText(TextRole.Name, card.Title);
        view.SetText(TextRole.CardRarity, card.Rarity?.Title);
        view.SetText(TextRole.Description, card.DescribeUse(userInfo.GetLevelIndex(card), formulas));
        view.SetText(TextRole.Count, bonus.CountText);
        view.SetState(userInfo.AvailCards.Any(own => own.CardId == card.Id) ? StateRole.Old : StateRole.New);
    }

    private void OnPurchaseConfirm(PurchaseConfirmContext wish)
    {
        // Zero means that nothing was missing at opening, or that the price isn't in the game's
        // currency. The window closes before the callback, so the callback can open other screens.
        // In the other case it stays open beneath the popup, and the player can return to it.
        if (_purchaseInfo.MoneyToBuy <= 0)
        {
            CloseSelf();
            wish.ConfirmCallback?.Invoke(wish);
        }
        else
        {
            var money = _purchaseInfo.MoneyType!.Code;
            ScreenType.PopupNotEnoughResources.Open(new NotEnoughResourcesContext(_purchaseInfo, () => OnConfirmBuyNotEnoughMoney(money)));
        }
    }

    /// <summary>
    /// Reached through Ok in the popup. Leaves the purchase unmade and opens the bank for the
    /// currency that was missing.
    /// </summary>
    private void OnConfirmBuyNotEnoughMoney(int moneyId)
    {
        CloseSelf();
        ScreenType.PopupNotEnoughResources.Close();
        MainMenuTabsEx.GoToBank(Storage, moneyId);
    }
}
