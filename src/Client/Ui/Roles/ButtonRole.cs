/*
 * Numbers the button roles in two groups: small values that mostly follow from a member's
 * position, then values that are written out one by one. C# compares enum members by their number
 * alone, so two members with the same number would be the same role.
 */
namespace Kesh.Client.Ui.Roles;

/// <summary>Roles of buttons. The value of a new member is <see cref="StableName.Hash"/> of its name.</summary>
public enum ButtonRole
{
    /// <summary>
    /// A member without a number gets the previous one plus 1, so inserting, removing or moving one
    /// shifts those after it, up to the next written number. Share is 11, Continue jumps to 13, and
    /// the count runs on from there through Pay, 15, to Pick, 53.
    /// </summary>
    Unknown, Ok, Cancel, Exit, Repeat, Restart, Enter, Change, Save, Remove, Add, Share, Continue = 13, WatchAd, Pay,
    Single, Send, Accept, Shop, Map, Hero, Workshop, Inventory, Skills, Select, Use, Start, Stop, Fight, Play,
    Training, Feedback, New, Take, Deck, Lang, Summon, Chat, Info, Deselect, Line1, Line2, Line3, Line4, Stub,
    Upgrade, SummonShape, League, BattlePass, MenuDeck, Home, Coop, Pick,

    /// <summary>
    /// From here on each member has its own number, so their order has no effect. A member added
    /// without one would get its predecessor's plus 1, which after ChangeAvatar is -973723408.
    /// </summary>
    Chest = -696914899, Clans = -952388585, Bank = -1516408780, Open = 197744374, Overlay = -685908518,
    Playtest = -1075678664, Gold = -151838028, Gems = 1857678062, Refresh = 2054778433, Star1 = -1436209355,
    Star2 = -1436209356, Star3 = -1436209357, Star4 = -1436209358, Star5 = -1436209359, Social = 769605663,
    Discord = 1346860394, Support = 643248983, Quests = 1375430261, Daily = 593489113, Seasonal = 567907918,
    Left = -871205005, Right = 109670392, Locked = -561219288, CantUpgrade = -1829531924, StubPing = 568199502,
    CastleExp = 1944730669, Hint = 1178975483, TeamReady = 711843838, TeamGo = 2051082095, TechWorks = 710146592,
    External = -1026686519, OpenMessage = -2005327847, Profile = 2104558189, Settings = -55924813, Mail = -355586821,
    MoreInfo = 1502175313, Menu = 694878703, Purchase = 1405402461, Skip = -94358949, Item = -1458922801,
    DeleteAccount = -238347324, CancelAccountDeletion = 748515371, Close = -1261564850, Back = -1516408785,
    AllyNickname = 725776276, AllyTeammateNickname = 611229868, OpponentNickname = 538225141,
    OpponentTeammateNickname = 1681667133, Video = -649848411, GoRight = 695518714, GoLeft = -1831431793,
    SkipAllPhases = 2082320280, PremiumBuy = 490960581, BonusPremiumBuy = -1983499918, PrevStage = -739106527,
    Challenge = -928494512, Copy = -911352779, OurGames = 199823721, MoneyInfo = -459699682, Community = 474178367,
    RewardsListButton = 1073277026, GoToCurrentUserButton = 2012757905, Leaders = 1946755020, Cards = 949723079,
    Emoji = -1617805584, ChoiceCancel = 608860112, Card = 762135924, Toggle = -77114014, RestoreHeart = 1264026496,
    ChangeFrame = 1693232511, ChangeName = 318896205, ChangeAvatar = -973723409,
}
