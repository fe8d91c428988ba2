/*
 * Identifies views nested in another view by number. A number has a meaning only together with its
 * enumeration: Card is 5 here but 762135924 in ImageRole, while Top has the same value here as in
 * ContainerRole. Converting between role enumerations by casting therefore works for some names
 * and gives a wrong role for others.
 */
namespace Kesh.Client.Ui.Roles;

/// <summary>
/// Roles of views inside a view. The value of a new member is <see cref="StableName.Hash"/> of its name.
/// </summary>
public enum InnerRefRole
{
    /// <summary>
    /// Numbered by position from 0 to 7, so a new member belongs in the group below, where it can't
    /// shift these.
    /// </summary>
    Unknown, Summon, Right, Fight, MovableCard, Card, Teammate, Self,

    Money = 1601830666, DailyOffers = -689778688, VideoChest = 198520042, Discount = -85484711,
    DiscountResources = 1144222038, DiscountLootbox = 2112894540, Lootbox = -1165656399, PopupSize = 1847763751,
    /// <summary>
    /// Depends on the name alone, so ContainerRole has the same two numbers for Top and Bottom.
    /// </summary>
    Top = 1502599955, Bottom = 70940219, PlateOpponentDuel = 40938197, PlatePlayerDuel = 1209931863,
    PlateOpponentCoop = 67789702, PlatePlayerCoop = -658679486, Quests = 1375430261, Daily = 593489113,
    Seasonal = 567907918, Deck = -2081058855, SpecialOffers = -1165353246, Notification = -475115203,
    SmallRawSeparator = -1216378460, ChestItem = 575595752, Profile = 1346342343, Settings = 681682073,
    Mail = 405905481, ChoiceLeftCard = 1189552090, ChoiceRightCard = 1465926979, SpecialCellIcon = 316323560,
    SingleItem = 870082667, OriginalCard = 1193993325, FinalCard = -303658640, Left = -871205005,
    /// <summary>
    /// The reward items have no consecutive values: the first is -216698992 and the second
    /// -16473062. Code that goes through them must list the members, as adding one to a role
    /// doesn't lead to the next.
    /// </summary>
    FirstRewardItem = -216698992, SecondRewardItem = -16473062, ThirdRewardItem = -1698432231,
    FourthRewardItem = 1263752326, FifthRewardItem = 1660314051, SixthRewardItem = 848310190,
    SeventhRewardItem = 1046578545, LastRewardItem = 1488636654, Adventures = -1192296735,
    LeagueNotification = 963087120, OkButton = -494780872, RewardItem = -1323612534, Challenge = -928494512,
    Stats = 1695958589, WidgetDuel = 333947888, WidgetCoop = -1836933697, FirstFeats = 1244007691,
    ToggleSound = -1364130171, ToggleMusic = 289690315, ToggleNotifications = 1543401074,
    TogglePersonalInfo = 380905674, DeleteAccountBlock = -1733377111, Google = -77132407, Brennic = -348006337,
    OurGames = 199823721, Support = 643248983, SignWithApple = -785154448, Community = 474178367,
    CurrentUser = -1477276400, UserAvatar = -2124456776, LeadersButton = -1585360612, SelectedEmoji = 986013305,
    DoubleToken = 693581324, Button = 1993771182, EnemyAvatar = 1005092303, TeammateAvatar = 847804261,
    SecondOpponentAvatar = 1560265518,
}
