using Kesh.Core.App;
using Kesh.Core.Collections;

namespace Kesh.Content.Economy;

/// <summary>A price in real money. Each platform's store has its own product for it.</summary>
public sealed partial class ExternalStores : ContentEntity
{
    [Inline] public ExternalStoresInfo Data;

    private string? _sku;

    /// <summary>Name of the product in the store for which this build was made.</summary>
    public string Sku => _sku ??= Find(BuildConfig.StorePlatform.ToString().ToLowerInvariant())?.RateId ?? "";

    /// <summary>Returns the platform's product for this price, or an empty one if there is none.</summary>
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
            /// <summary>The name that the store uses for the product.</summary>
            [Required] public string RateId;
            [ByCode(nameof(Platforms.Code)), Required] public partial Platforms? Platform { get; }

            /// <summary>Creates an empty entry for a platform that has no product for this price.</summary>
            public ExternalStore(Storage storage, string platform)
            {
                Storage = storage;
                RateId = "";
                _Platform = platform;
                IsEmpty = true;
            }

            public bool IsEmpty { get; }

            /// <summary>
            /// Whether the store doesn't know the product. If so, <see cref="BankProduct"/> is a placeholder.
            /// </summary>
            public bool IsInvalid { get; private set; }

            public IBankProduct? BankProduct { get; private set; }

            public bool IsActual => BankProduct != null;

            public string LocalizedPrice => BankProduct?.Price is { Length: > 0 } price ? price : "<color=red><empty>";

            public string Currency => BankProduct?.Currency ?? "";

            /// <summary>Price in millionths of the currency.</summary>
            public long PriceMicros => BankProduct?.PriceMicros ?? 0;

            public void UpdatePrice(IBankProduct product, bool isInvalid)
            {
                BankProduct = product;
                IsInvalid = isInvalid;
            }
        }
    }
}
