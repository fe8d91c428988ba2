using Kesh.Core.App;
using Kesh.Core.Collections;

namespace Kesh.Content.Economy;

/// <summary>A price in real money: one product of each platform's store.</summary>
public sealed partial class ExternalStores : ContentEntity
{
    [Inline] public ExternalStoresInfo Data;

    private string? _sku;

    /// <summary>The product of this build's store. Whatever it is, it stays until the price is read anew.</summary>
    public string Sku => _sku ??= Find(BuildConfig.StorePlatform.ToString().ToLowerInvariant())?.RateId ?? "";

    /// <summary>The platform's rate, or an empty one that stands for it.</summary>
    public ExternalStoresInfo.ExternalStore GetRate(string platform) =>
        Find(platform) ?? new ExternalStoresInfo.ExternalStore(Storage, platform);

    private ExternalStoresInfo.ExternalStore? Find(string platform) =>
        ListUtils.Find(Data.Rates, rate => rate.Platform?.Code == platform);

    partial void AfterUpdate() => _sku = null;

    public sealed partial class ExternalStoresInfo : ContentEntity
    {
        [Required] public List<ExternalStore> Rates;

        public sealed partial class ExternalStore : ContentEntity
        {
            /// <summary>The store's name for the product.</summary>
            [Required] public string RateId;
            [ByCode(nameof(Platforms.Code)), Required] public partial Platforms? Platform { get; }

            /// <summary>Stands for a rate that the price doesn't have.</summary>
            public ExternalStore(Storage storage, string platform)
            {
                Storage = storage;
                RateId = "";
                _Platform = platform;
                IsEmpty = true;
            }

            public bool IsEmpty { get; }

            /// <summary>The store didn't deliver the product: another stands in for it.</summary>
            public bool IsInvalid { get; private set; }

            public IBankProduct? BankProduct { get; private set; }

            public bool IsActual => BankProduct != null;

            public string LocalizedPrice => BankProduct?.Price is { Length: > 0 } price ? price : "<color=red><empty>";

            public string Currency => BankProduct?.Currency ?? "";

            /// <summary>In millionths of the currency.</summary>
            public long PriceMicros => BankProduct?.PriceMicros ?? 0;

            public void UpdatePrice(IBankProduct product, bool isInvalid)
            {
                BankProduct = product;
                IsInvalid = isInvalid;
            }
        }
    }
}
