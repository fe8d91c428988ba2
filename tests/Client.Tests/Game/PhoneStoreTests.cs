/*
 * Buys through TOLVBank as the game does, while the test presses the buttons of the PhoneStore
 * window. The bank answers later through its delegate, and Listener turns each answer into one
 * line of text. The tests therefore wait for the number of lines to grow and then compare the
 * lines in order.
 */
using Kesh.Client.Platform.Tolv.Bank;
using Kesh.Client.Ui.Roles;
using Kesh.Content.Facts;
using Kesh.Core.Events;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests purchases in the store of the simulated phone, which is part of the game.</summary>
public sealed class PhoneStoreTests : GameFixture
{
    /// <summary>
    /// The steps share one listener, so the expected counts include the answers to all earlier
    /// steps.
    /// </summary>
    [Fact]
    public void The_store_lists_its_products_and_sells_what_the_player_confirms()
    {
        StartAtHome();
        var (bank, heard, sugar) = (TOLVBank.getInstance(), new Listener(), Get<DB>().GetFirst<PhoneShop>().Products.Keys.First());
        Assert.True(bank.isBankAvailable());
        bank.DelegateExtended = heard;
        var request = new TOLVBankProductsRequest();
        request.Add(sugar, TOLVBankProductType.Consumable);
        bank.requestProductsInfo(request);
        Until(() => heard.Events.Count > 0, "the products");
        Assert.Equal(sugar, Assert.Single(bank.LoadedProducts).Sku);

        // The same product is bought and then cancelled, which shows that the answer depends on
        // the button.
        Buy(sugar, ButtonRole.Ok);
        Buy(sugar, ButtonRole.Exit);
        bank.purchaseProduct(new TOLVBankPurchaseRequest("a fork"));
        // The fourth answer follows one product list and two purchases. An unknown product is
        // refused without a press in the store's window.
        Until(() => heard.Events.Count == 4, "the refusal");
        Assert.Equal(["1 products", "bought with 7", "cancelled", "The store has no a fork"], heard.Events);

        // The game leaves its scene while the store is open. The store must still answer.
        bank.purchaseProduct(new TOLVBankPurchaseRequest(sugar, "7"));
        WaitFor(ScreenType.PhoneStore);
        Streams.Raise(UiEvent.LoadBase);
        Until(() => heard.Events.Count == 5, "the answer of a store that is gone");
        Assert.Equal("cancelled", heard.Events[^1]);
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);

        void Buy(string product, ButtonRole answer)
        {
            // The count is taken before the purchase, so that an earlier answer can't end the
            // wait.
            var known = heard.Events.Count;
            // The payload "7" must come back with the result, as "bought with 7" shows.
            bank.purchaseProduct(new TOLVBankPurchaseRequest(product, "7"));
            Press(ScreenType.PhoneStore, answer);
            Until(() => heard.Events.Count > known, "the store's answer");
        }
    }

    /// <summary>
    /// Every callback adds exactly one line, even those that no test expects, so an unexpected
    /// answer spoils the comparison instead of passing unnoticed.
    /// </summary>
    private sealed class Listener : TOLVBankDelegateEx
    {
        public List<string> Events { get; } = [];

        public void onReceiveProductsResponce(TOLVBankProductsResponce response) => Events.Add($"{response.ValidProducts.Count} products");

        public void onReceiveProductsError(TOLVBankProductsResponce response) => Events.Add("no products");

        public void onReceiveSucessfullPurchase(TOLVBankPurchaseResult result) =>
            Events.Add(result.Transaction != null ? $"bought with {result.DeveloperPayload}" : "no transaction");

        public void onReceiveFailedPurchase(TOLVBankPurchaseResult result) => Events.Add(result.Error!.Description);

        public void onReceivePendingPurchase(TOLVBankPurchaseResult result) => Events.Add("pending");

        public void onReceiveCancelledPurchase(TOLVBankPurchaseResult result) => Events.Add("cancelled");

        public void onTransactionsRestoreCompleted() => Events.Add("restored");
    }
}
