using R3;

namespace Kesh.Content.Economy;

/// <summary>Something on sale: an item of the bank or an offer.</summary>
public interface IBankItem
{
    int ItemId { get; }

    string ItemTitle { get; }

    /// <summary>A price in the game's currencies.</summary>
    Money? InternalPrice { get; }

    /// <summary>A price in real money, after <see cref="InitializeByPlatform"/>.</summary>
    ExternalStores.ExternalStoresInfo.ExternalStore? ExternalPrice { get; set; }

    /// <summary>A price in videos.</summary>
    Offers.StructValue? AdPrice { get; }

    /// <summary>What the buyer gets.</summary>
    Bonuses? Bonus { get; }

    bool IsMobileBankItem => this is MobileBankItems;

    MobileBankItems? AsMobileBankItem => this as MobileBankItems;

    bool IsOffer => this is Offers;

    Offers? AsOffer => this as Offers;

    /// <summary>True while a purchase for real money is under way.</summary>
    ReactiveProperty<bool> PendingPurchaseProperty { get; }

    /// <summary>Chooses the price of the platform's store; again after each refresh of the content.</summary>
    void InitializeByPlatform(string platform);
}
