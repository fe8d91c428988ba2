using R3;

namespace Kesh.Content.Economy;

/// <summary>An offer that is available for a limited time or to certain players.</summary>
[DictionaryTemplate(17, "offers", "Offers", "Офферы"), Titled, Localized]
public sealed partial class Offers : ContentEntity, IBankItem
{
    [Localized] public string Description;

    /// <summary>
    /// The offer's group; 0 for no group. A player has only one offer of a group at a time. For daily offers, which are
    /// grouped separately, 0 is a group too.
    /// </summary>
    [AtLeast(0)] public int GroupId;
    [Asset(AssetKind.Picture), Required] public string Icon;

    /// <summary>
    /// A picture for the offer's window or its banner in the bank. Offers that show a card or a chest there don't use
    /// it.
    /// </summary>
    [Asset(AssetKind.Picture)] public string Widget;
    public Restrictions Conditions;

    /// <summary>Discount that the game shows for the offer, in percent. It doesn't change the price.</summary>
    [AtLeast(0), AtMost(100)] public int Discount;
    public int Weight;

    /// <summary>The price. A free offer costs 0 of a currency.</summary>
    [Union, Required]
    [Variant<Money>("inGame"), Variant<ExternalStores>("external"), Variant<StructValue>("ad")]
    public ContentEntity? Price;
    public partial Bonuses? BonusId { get; }
    public partial Bonuses? BonusIdNoBuy { get; }

    /// <summary>
    /// The kind of the offer, such as one of the daily offers, an offer for videos or a chain of offers.
    /// </summary>
    [Union("StructType")]
    [Variant<StructLimited>("limited")]
    [Variant<StructEmpty>("cooldown")]
    [Variant<StructVideo>("ad")]
    [Variant<StructEmpty>("bankDaily")]
    [Variant<StructChain>("chain")]
    [Required] public ContentEntity? Type;
    [AtLeast(0)] public int Duration;
    [AtLeast(0)] public int Cooldown;
    public bool GiveAlways;
    public bool NoGive;

    [Union("StructVisualType")]
    [Variant<StructVisualEmpty>("cards")]
    [Variant<StructVisualEmpty>("lootbox")]
    [Variant<StructVisualEmpty>("mixed")]
    [Variant<StructVisualEmpty>("video")]
    [Variant<StructVisualEmpty>("chain")]
    [Required] public ContentEntity? VisualType;

    /// <summary>
    /// The home window has room for only a few events and offers. It shows those with the highest priority.
    /// </summary>
    public int Priority;

    public ReactiveProperty<bool> PendingPurchaseProperty { get; } = new(false);

    public ExternalStores.ExternalStoresInfo.ExternalStore? ExternalPrice { get; set; }

    int IBankItem.ItemId => Id;

    string IBankItem.ItemTitle => Title;

    Money? IBankItem.InternalPrice => PriceAsInGame;

    StructValue? IBankItem.AdPrice => PriceAsAd;

    Bonuses? IBankItem.Bonus => BonusId;

    public void InitializeByPlatform(string platform) => ExternalPrice = PriceAsExternal?.GetRate(platform) ?? ExternalPrice;

    /// <summary>A number of videos that the player has to watch.</summary>
    public sealed partial class StructValue : ContentEntity
    {
        [AtLeast(1)] public int Value;
    }

    public sealed partial class StructLimited : ContentEntity
    {
        public int Value;
    }

    public sealed partial class StructEmpty : ContentEntity;

    public sealed partial class StructVideo : ContentEntity
    {
        /// <summary>Reward for each video.</summary>
        public partial Bonuses? BonusId { get; }

        /// <summary>Time between two videos, in seconds.</summary>
        [AtLeast(0)] public int AdCooldown;
    }

    /// <summary>Offers that become available one after another.</summary>
    public sealed partial class StructChain : ContentEntity
    {
        [IdOf<Offers>, Required] public List<int> List;
        public partial Mailing? MailId { get; }
    }

    public sealed partial class StructVisualEmpty : ContentEntity;
}
