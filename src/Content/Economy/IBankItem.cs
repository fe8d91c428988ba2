using R3;

namespace Kesh.Content.Economy;

/// <summary>Something that players can buy: an item of the bank or an offer.</summary>
public interface IBankItem
{
    int ItemId { get; }

    string ItemTitle { get; }

    /// <summary>The price in one of the game's currencies; null if it has none.</summary>
    Money? InternalPrice { get; }

    /// <summary>
    /// The price in real money; null until <see cref="InitializeByPlatform"/> has found one. If the platform has no
    /// product for the item, the price's <c>IsEmpty</c> is true.
    /// </summary>
    ExternalStores.ExternalStoresInfo.ExternalStore? ExternalPrice { get; set; }

    /// <summary>The price as a number of videos; null if it has none.</summary>
    Offers.StructValue? AdPrice { get; }

    /// <summary>What the player gets for the price.</summary>
    Bonuses? Bonus { get; }

    bool IsMobileBankItem => this is MobileBankItems;

    MobileBankItems? AsMobileBankItem => this as MobileBankItems;

    bool IsOffer => this is Offers;

    Offers? AsOffer => this as Offers;

    /// <summary>Whether the player has paid for the item with real money and hasn't received it yet.</summary>
    ReactiveProperty<bool> PendingPurchaseProperty { get; }

    /// <summary>
    /// Sets <see cref="ExternalPrice"/> for the platform's store if the item costs real money. Call this again whenever
    /// the content has been updated.
    /// </summary>
    void InitializeByPlatform(string platform);
}
