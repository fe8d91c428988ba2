/*
 * Offers the products that have an external price in a dropdown and raises a purchase event for
 * the chosen one. OnOpen builds _productList once, and both the dropdown's texts and Buy depend on
 * its order. The result comes back through OnBought, which shows an alert.
 */
using Kesh.Client.Meta.Payments;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Engine.Ui.Controls;
using R3;

namespace Kesh.Client.DevTools.CheatPanels;

/// <summary>Lists all products of the store and tries to buy the chosen one.</summary>
[UiScreen(ScreenType.TestPayments)]
public sealed class TestPaymentsWindow(Storage storage) : Window
{
    private List<IBankItem> _productList = [];

    [Authored]
    public Dropdown? PaymentsDropDown { get; set; }

    protected override void OnOpen(object? context)
    {
        _productList = [.. storage.MobileBankItems.Values.Concat<IBankItem>(storage.Offers.Values)
            .Where(static item => item.ExternalPrice is { IsEmpty: false })];
        // Skip(1) drops the current value that each property sends on subscribing, so only later
        // changes of the pending state redraw the list. The first drawing is the single UpdateView
        // call below.
        _productList.ForEach(item => WhileOpened.Add(item.PendingPurchaseProperty.Skip(1).Subscribe(_ => UpdateView())));
        UpdateView();
        PaymentsDropDown!.SetWithoutNotify(0);
        OnClick(ButtonRole.Ok, Buy);
        CloseOn(ButtonRole.Cancel, ButtonRole.Exit);
    }

    private static string Describe(IBankItem item) =>
        $"{(item.PendingPurchaseProperty.Value ? "<color=blue>PEND " : "")}{item.ItemTitle} {item.ExternalPrice!.LocalizedPrice}";

    private static void OnBought(bool isBought, IBankItem? item, List<BonusInfo> bonuses) =>
        ScreenType.PopupAlert.Open(new AlertContext("Info", isBought ? $"Purchase complete\n{item?.ItemTitle}" : "Purchase failed", null));

    /// <summary>
    /// The prompt takes entry 0, which moves the products up by one: entry 3 is _productList[2].
    /// </summary>
    private void UpdateView() => PaymentsDropDown!.SetOptions(["Select payment...", .. _productList.Select(Describe)]);

    private void Buy()
    {
        if (PaymentsDropDown!.Value > 0)
        {
            Streams.Raise(UiEvent.BuyConsumable, new PaymentData(_productList[PaymentsDropDown.Value - 1], -1, OnBought));
        }
    }
}
