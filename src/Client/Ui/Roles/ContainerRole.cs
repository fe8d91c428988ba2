/*
 * Identifies the containers of a view by number, in two groups that need different care. The first
 * group is numbered by position, and the second has its values written out, so only there can
 * members be moved freely.
 */
namespace Kesh.Client.Ui.Roles;

/// <summary>
/// Roles of containers of items. The value of a new member is <see cref="StableName.Hash"/> of its name.
/// </summary>
public enum ContainerRole
{
    /// <summary>
    /// These count up from 0, so Cards is 12 and Legend is 17. Inserting a member before Cards
    /// would make it 13 and shift all that follow in this group.
    /// </summary>
    Unknown, Items, Maps, Separators, Plate, OpponentHearts, PlayerHearts, Smiles, OpponentSmiles, PlayerSmiles,
    ContainerSmall, Upgrades, Cards, Money, Rewards, Common, Rare, Legend,

    /// <summary>
    /// For Top, the letters T and p give 5862497 and o gives 177610; 5862497 + 177610 * 1566083941
    /// wraps to 1502599955.
    /// </summary>
    TeammateSmiles = -707103171, SecondOpponentSmiles = -733876466, Top = 1502599955, Bottom = 70940219,
    DailyOffers = -689778688, Chests = 1447516312, Gems = 1857678062, Gold = -151838028, Offers = -1808448281,
    LootboxItems = -183901653, CardRewards = 190641488, LootboxRewards = 879980683, ResourcesRewards = -180209843,
    RewardsTop = 564685971, RewardsMid = 1996255620, RewardsMidTop = 2032864507, RewardsMidBot = 2032863821,
    RewardsMidTop2 = 607016385, RewardsMidBot2 = 607015699, DoubleRewards = 1239553405, LeftItems = 317352872,
    RightItems = -1954319677, DeckButtons = -904581476, BannersContainer = 412070909, Leagues = -2139792136,
    AdditionalCardRow = 1541746267, FirstItemsRow = -505978108, SecondItemsRow = 984916734,
    ReplacementChestContainer = 1091321830, CardRow = 1867590620, SpecialCellItemsRow = 583525067,
    CardOfferRewards = -329844366, LootboxBonusRewards = 1218308424, OvercupContainer = 1780391743,
    CardsLeft = -1852637624, CardsRight = -1025543509, Pages = -1779142330, Guaranteed = -133572396,
    Possible = 337478713, ChallengeItems = 1503985792, Stats = 1695958589, InnerRewards = 168799682,
    OpponentCards = -1047080994, PlayerCards = -1838026698, EmojiDeck = 1975174241, EmojiActive = 999707598,
    EmojiInactive = -1254067345, Decks = -1893475256, Bonuses = 1468911211, ActiveBonuses = 1083186579,
    Sections = 540533978, OpponentCards2 = -1881129788,
}
