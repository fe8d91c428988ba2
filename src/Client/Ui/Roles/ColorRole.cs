/*
 * Identifies a palette colour by its use, such as GoldCount or OpponentRed, and holds no colour
 * itself. Each member after Unknown has its number written out, so moving it or adding another
 * beside it changes no value. The numbers follow no order and many are negative, so they can't
 * serve as array indexes or ranges.
 */
namespace Kesh.Client.Ui.Roles;

/// <summary>
/// Roles of colours in the palette. The value of a new member is <see cref="StableName.Hash"/> of its name.
/// </summary>
public enum ColorRole
{
    /// <summary>
    /// Has no number, so it is 0, which is also what an unset field of this type holds.
    /// </summary>
    Unknown,

    /// <summary>
    /// A member added without a number compiles and gets the previous value plus one, for example
    /// -842635136 after RarityTextLegendary. Equal numbers compile, too, and make two roles
    /// indistinguishable.
    /// </summary>
    RarityTextLegendary = -842635137, RarityTextEpic = 384391167, RarityTextRare = 1755351682,
    RarityTextCommon = 1128496841, SimpleTextDarkBlue = -1897697007, SimpleTextMustard = -366440537,
    SimpleTextYellow = -948229649, SimpleTextLightGreyBlue = 790954642, SimpleTextBrightBlue = -628544337,
    SimpleTextRed = 945002030, SimpleTextLightBrown = -206424365, SilverText = 1741290704, GoldenText = -521827620,
    SimpleTextDarkGreen = 1896036810, SimpleTextTurquoise = 1705340948, SimpleTextBrown = 1201124985,
    SimpleTextGreyBlue = 814233760, SimpleTextLightBlue = -718495773, RibbonTextGreen = -982624712,
    RibbonTextBeige = -1997349385, RibbonTextWhite = -1298208082, RibbonPink = 1896635822, RibbonRed = -576234331,
    /// <summary>
    /// For Beige, the letters B, i, e bring the even half of the hash to 193447947 and e, g bring
    /// the odd half to 5860775. The sum, with the odd half multiplied, wraps to 432125934.
    /// </summary>
    Beige = 432125934, BrightBlue = -1888140750, SimpleTextDarkRose = 569064820, DarkRose = -37271093,
    DarkBlue = -1300826558, SimpleTextLeagueLightBlue = -2053831374, RarityTextCommonWithOutline = 1487490243,
    RarityTextRareWithOutline = -2009256004, RarityTextEpicWithOutline = -1751629307,
    RarityTextLegendaryWithOutline = 582882713, LightViolet = -1645105798, AllyBlue = 724867548,
    OpponentRed = 186615826, BrightGreen = 1509769609, ImperialRed = 577054522, DarkRarityTextCommon = -1078119655,
    DarkRarityTextRare = -1484665310, DarkRarityTextEpic = -530027373, DarkRarityTextLegendary = -501233229,
    Turquoise = 958030347, PureWhite = 1401653801, BankSlotPurchased = -1264128767,
    BankSlotPurchasedTitle = -694240819, BankSlotAvailableTitle = 449777979, ShadowDarkBlue = 650347562,
    ShadowBrightBlue = -2080112262, GoldCount = -911205161, DarkTurquoise = -733749537,
    RarityRibbonCommon = 786552192, RarityRibbonRare = -1517631081, RarityRibbonEpic = 1540372620,
    RarityRibbonLegendary = -1041004682, BrightTurquoise = 601484197, QuestCollectedText = -675963148,
    QuestItemCollectableText = 1155756832, NotificationPink = -1580632155, NotificationGreen = 1886908084,
    NotificationOrange = 1475603697, NotificationRed = 1150311972, DisabledGreyText = 1558902486,
    BattlePassViolet = -807981650, PremiumBPReward = -1882444538, NonPremiumBPReward = 1584740689,
    FirstFeatsReward = -578945414, SimpleTextDarkBrown = 1445709265, TokensCountText = 431269084,
    KeysCountText = 1237727834, EventPointsCountText = 1977583805, DoubleTokensCountText = 1899984855,
}
