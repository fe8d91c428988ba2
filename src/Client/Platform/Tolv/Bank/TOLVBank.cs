namespace Kesh.Client.Platform.Tolv.Bank;

/// <summary>The store of the phone's system, where players pay with real money.</summary>
public abstract class TOLVBank
{
    private static readonly ServiceInstance<TOLVBank> Instance = new(static () => new TOLVBankAndroid("ru.vantel.tolvservice.TOLVBilling"));

    /// <summary>As the store told them last.</summary>
    public List<TOLVBankProduct> LoadedProducts { get; private set; } = [];

    public IEnumerable<string> LoadedProductsIdentifiers => LoadedProducts.Select(static product => product.Sku);

    public TOLVBankDelegateEx? DelegateExtended { get; set; }

    public static TOLVBank getInstance() => Instance.Get();

    public abstract bool isBankAvailable();

    public abstract void isBankAvailable(Action<bool> callback);

    public abstract void requestProductsInfo(TOLVBankProductsRequest request);

    public abstract void purchaseProduct(TOLVBankPurchaseRequest request);

    /// <summary>Purchases that the game hasn't heard of come by themselves.</summary>
    public abstract void autoRestorePurchase(bool isOn);

    /// <summary>What became of a purchase. Until it is told, the purchase is one of which the game hasn't heard.</summary>
    public abstract void finishPurchase(TOLVBankTransaction transaction, bool isDelivered);

    protected void Keep(List<TOLVBankProduct> products) => LoadedProducts = products;
}

/// <summary>The maker's own store, which some countries have instead.</summary>
public static class TOLVBrennicBank
{
    private static readonly ServiceInstance<TOLVBank> Instance =
        new(static () => new TOLVBankAndroid("ru.vantel.tolvservice.TOLVBrennicBilling"));

    public static TOLVBank getInstance() => Instance.Get();
}
