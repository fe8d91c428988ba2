namespace Kesh.Client.Platform.Tolv.Bank;

/// <summary>Hears on the main thread what comes from the store.</summary>
public interface TOLVBankDelegateEx
{
    void onReceiveProductsResponce(TOLVBankProductsResponce response);

    void onReceiveProductsError(TOLVBankProductsResponce response);

    void onReceiveSucessfullPurchase(TOLVBankPurchaseResult result);

    void onReceiveFailedPurchase(TOLVBankPurchaseResult result);

    /// <summary>The player has yet to pay.</summary>
    void onReceivePendingPurchase(TOLVBankPurchaseResult result);

    void onReceiveCancelledPurchase(TOLVBankPurchaseResult result);

    void onTransactionsRestoreCompleted();
}
