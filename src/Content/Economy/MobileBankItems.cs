using R3;

namespace Kesh.Content.Economy;

/// <summary>Something that the bank sells, such as currency, a chest or the premium pass.</summary>
[DictionaryTemplate(3, "mobileBankItems", "MobileBankItems", "Банк: Предложения"), Titled, Localized]
public sealed partial class MobileBankItems : ContentEntity, IBankItem
{
    public int Order;
    [Asset(AssetKind.Picture), Required] public string Image;
    [Asset(AssetKind.Picture)] public string ImageForConfirmPopup;

    /// <summary>The price, in a currency of the game or in real money.</summary>
    [Union, Required]
    [Variant<Money>("inGame"), Variant<ExternalStores>("external")]
    public ContentEntity? Price;
    [Required] public partial Bonuses? BonusBuy { get; }

    /// <summary>
    /// Additional reward when a player buys this item for the first time. Chests with the behaviours replace, choice
    /// and fortune don't give it.
    /// </summary>
    public partial Bonuses? BonusFirstBuy { get; }
    public Restrictions Conditions;
    public FlagInterfaceFlags FlagInterface;

    /// <summary>How a chest is sold and opened. Items that aren't chests have the value None.</summary>
    public BehaviourE Behaviour;

    [Flags]
    public enum FlagInterfaceFlags
    {
        None = 0,
        BestPrice = 1,
        Profitable = 2,
    }

    public enum BehaviourE
    {
        replace = 0,
        fortune = 1,
        choice = 2,
        keys = 3,
        None = int.MaxValue,
    }

    public ReactiveProperty<bool> PendingPurchaseProperty { get; } = new(false);

    public ExternalStores.ExternalStoresInfo.ExternalStore? ExternalPrice { get; set; }

    public bool FlagInterfaceBestPrice => FlagInterface.HasFlag(FlagInterfaceFlags.BestPrice);

    public bool FlagInterfaceProfitable => FlagInterface.HasFlag(FlagInterfaceFlags.Profitable);

    int IBankItem.ItemId => Id;

    string IBankItem.ItemTitle => Title;

    Money? IBankItem.InternalPrice => PriceAsInGame;

    Offers.StructValue? IBankItem.AdPrice => null;

    Bonuses? IBankItem.Bonus => BonusBuy;

    public void InitializeByPlatform(string platform) => ExternalPrice = PriceAsExternal?.GetRate(platform) ?? ExternalPrice;

    /// <summary>Returns the chest if it is the first reward of the item; otherwise null.</summary>
    public Lootboxes? GetLootbox() => BonusBuy is { Elements: [var first, ..] } ? first.Data.DataAsLootbox?.LootboxId : null;
}
