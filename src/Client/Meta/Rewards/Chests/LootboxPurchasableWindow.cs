/*
 * Connects a chest window's purchase button to the price of the item on sale, and fills reward
 * views for derived windows. OnOpen stores the context, and ShowPrice then follows how much money
 * the player lacks and keeps the last reported amount in _purchaseInfo. OnPurchaseClick reads that
 * field to choose between confirming, a notice about keys and the way to the bank. Derived windows
 * draw the price state, and must call base.OnOpen before they read LootboxContext.
 */
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Meta.Payments;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content.Economy;
using Kesh.Core.Text;
using static Kesh.Content.Economy.Bonus;

namespace Kesh.Client.Meta.Rewards.Chests;

/// <summary>Base of the windows that show a chest and can sell it.</summary>
public abstract class LootboxPurchasableWindow(UserInfo userInfo, FeatureNotice notice) : Window
{
    /// <summary>
    /// Stays at its default for store and ad prices, so OnPurchaseClick treats those items as
    /// affordable and goes straight to the callback.
    /// </summary>
    private PurchaseInfo _purchaseInfo;

    protected LootboxWindowContext LootboxContext { get; private set; } = new();

    protected UserInfo UserInfo => userInfo;

    protected static void FillMoney(ReferenceView view, MoneyType? type, int amount)
    {
        // Without a type, code 0 selects the state, and no money info is attached.
        view.SetState(MoneyIdExt.GetMoneyId(type?.Code ?? 0).GetStateRole());
        view.SetAmount(TextRole.Count, amount);
        if (type != null)
        {
            MoneyInfoHelper.AttachMoneyInfo(view, type);
        }
    }

    protected static void FillItem(ReferenceView view, Item item)
    {
        view.SetState(StateRole.TreasureMap);
        view.SetImage(ImageRole.Treasure, item.Icon);
        view.SetText(TextRole.Count, "");
    }

    protected static void FillEmoji(ReferenceView view, Emoji emoji)
    {
        view.SetState(StateRole.Emoji);
        view.SetText(TextRole.Count, "");
        var face = view.GetInnerRef(InnerRefRole.SelectedEmoji)!;
        emoji.InitView(face, isAlternative: false);
        face.OnClick(ButtonRole.Select, () => face.SetState(StateRole.IdleAnimation));
    }

    protected override void OnOpen(object? context)
    {
        // ShowPrice writes this field only for prices in game money, so an amount left from an
        // earlier opening would otherwise block the purchase of a store item.
        _purchaseInfo = default;
        // A missing context or one of another type becomes an empty one. It has no item, so the
        // purchase button just closes the window.
        LootboxContext = context as LootboxWindowContext ?? new LootboxWindowContext();
        OnAfterClose = LootboxContext.OnAfterClose;
        OnClick(ButtonRole.Purchase, () => OnPurchaseClick(LootboxContext));
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
        if (LootboxContext.ItemToPurchase is { } item)
        {
            ShowPrice(item);
            WhileOpened.Add(this.CloseWithDailyOffer(userInfo, item.ItemId, LootboxContext.SlotId, shown: null));
        }
    }

    protected abstract void SetPriceIcon(MoneyType moneyType);

    protected abstract void SetMoneyEnoughState(bool isEnough);

    protected virtual void OnPurchaseClick(LootboxWindowContext context)
    {
        // If the price is 100 and the player lacks 30, MoneyToBuy is 30 and a click leads to the
        // notice or the popup. At 0 the callback runs, and this method leaves the window open.
        if (context.ItemToPurchase is not { } item)
        {
            CloseSelf();
        }
        else if (_purchaseInfo.MoneyToBuy <= 0)
        {
            ScreenType.PopupConfirmPurchase.Close();
            context.ConfirmCallback?.Invoke(new PurchaseConfirmContext { ItemToPurchase = item, Slot = context.SlotId });
        }
        else if (_purchaseInfo.MoneyType is { Code: (int)MoneyId.Keys } keys)
        {
            // The bank has no section for keys, so there is no point in leading the player there.
            notice.Show(
                GetButton(ButtonRole.Purchase)!.Button.Node.Rect!,
                Storage.GetPhrase("Not_enough_keys_desc").F($"{keys.GetGlyphId()} {_purchaseInfo.MoneyToBuy}"));
        }
        else
        {
            ScreenType.PopupNotEnoughResources.Open(new NotEnoughResourcesContext(_purchaseInfo, GoToBank));
        }
    }

    protected void FillCard(ReferenceView view, IRandomCard card)
    {
        view.SetText(TextRole.Count, card.CountText);
        // A bonus card can name a fixed card, whose rarity serves when no random rarity is found.
        // With neither, the view gets only its count and no click handler.
        var rarity = Storage.FindRandomRarity(card.CardRarity, userInfo) ?? (card as BonusCard)?.CardId?.Rarity;
        if (rarity != null)
        {
            view.SetState(rarity.GetStateRole());
            view.OnClick(ButtonRole.Select, () => ScreenType.RandomCardsPopup.Open(rarity));
        }
    }

    private void ShowPrice(IBankItem item)
    {
        // Game money takes precedence over a store price, and that over an ad. An item with none
        // of them leaves the price text untouched.
        if (item.InternalPrice is { Data: { MoneyType: { } type } } price)
        {
            SetAmount(TextRole.Price, price.Data.Money);
            WhileOpened.Add(userInfo.FollowMissing(price, missing =>
            {
                _purchaseInfo = missing > 0 ? new PurchaseInfo(type, missing) : default;
                SetPriceIcon(type);
                SetMoneyEnoughState(missing <= 0);
            }));
        }
        else if (item.ExternalPrice is { } store)
        {
            SetState(StateRole.PriceReal);
            SetText(TextRole.Price, store.LocalizedPrice);
        }
        else if (item.AdPrice != null)
        {
            SetState(StateRole.PriceReal);
            SetText(TextRole.Price, "Adv");
        }
    }

    private void GoToBank()
    {
        // Read before closing, so that the bank gets the currency whatever closing does to this
        // window.
        var missing = _purchaseInfo.MoneyType?.Code;
        CloseSelf();
        ScreenType.PopupConfirmPurchase.Close();
        MainMenuTabsEx.GoToBank(Storage, missing);
    }
}
