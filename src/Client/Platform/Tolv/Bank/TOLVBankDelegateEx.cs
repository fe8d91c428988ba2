namespace Kesh.Client.Platform.Tolv.Bank;

/// <summary>Receives the store's answers on the main thread.</summary>
public interface TOLVBankDelegateEx
{
    void onReceiveProductsResponce(TOLVBankProductsResponce response);

    void onReceiveProductsError(TOLVBankProductsResponce response);

    void onReceiveSucessfullPurchase(TOLVBankPurchaseResult result);

    void onReceiveFailedPurchase(TOLVBankPurchaseResult result);

    /// <summary>Called if the player still has to pay.</summary>
    void onReceivePendingPurchase(TOLVBankPurchaseResult result);

    void onReceiveCancelledPurchase(TOLVBankPurchaseResult result);

    void onTransactionsRestoreCompleted();
}
