namespace Kesh.Client.Platform.Tolv.Bank;

/// <summary>
/// A store in which players buy the game's products. <see cref="getInstance"/> returns the store of the phone's system.
/// </summary>
public abstract class TOLVBank
{
    private static readonly ServiceInstance<TOLVBank> Instance = new(static () => new TOLVBankAndroid("ru.vantel.tolvservice.TOLVBilling"));

    /// <summary>The products from the store's latest response.</summary>
    public List<TOLVBankProduct> LoadedProducts { get; private set; } = [];

    public IEnumerable<string> LoadedProductsIdentifiers => LoadedProducts.Select(static product => product.Sku);

    public TOLVBankDelegateEx? DelegateExtended { get; set; }

    public static TOLVBank getInstance() => Instance.Get();

    public abstract bool isBankAvailable();

    public abstract void isBankAvailable(Action<bool> callback);

    public abstract void requestProductsInfo(TOLVBankProductsRequest request);

    public abstract void purchaseProduct(TOLVBankPurchaseRequest request);

    /// <summary>
    /// Makes the store report the game's unfinished purchases. The simulated phone does this at once and ignores the
    /// argument.
    /// </summary>
    public abstract void autoRestorePurchase(bool isOn);

    /// <summary>
    /// Tells the store whether a purchase was delivered. Until then, the purchase counts as unfinished.
    /// </summary>
    public abstract void finishPurchase(TOLVBankTransaction transaction, bool isDelivered);

    protected void Keep(List<TOLVBankProduct> products) => LoadedProducts = products;
}

/// <summary>The publisher's own store, an alternative to the one of the phone's system.</summary>
public static class TOLVBrennicBank
{
    private static readonly ServiceInstance<TOLVBank> Instance =
        new(static () => new TOLVBankAndroid("ru.vantel.tolvservice.TOLVBrennicBilling"));

    public static TOLVBank getInstance() => Instance.Get();
}
