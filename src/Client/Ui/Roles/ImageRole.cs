/*
 * Identifies the pictures of a view by number, with small values that depend on position followed
 * by values that are written out.
 */
namespace Kesh.Client.Ui.Roles;

/// <summary>Roles of pictures. The value of a new member is <see cref="StableName.Hash"/> of its name.</summary>
public enum ImageRole
{
    /// <summary>
    /// Frame is 15 and Bubble jumps to 18, so 16 and 17 are unused. Rarity, Lootbox and League
    /// continue from Bubble as 19, 20 and 21, and change if its number does.
    /// </summary>
    Unknown, Avatar, Icon, Money, Thumbnail, Preview, Top, Bottom, StateActive, StateEmpty, StateFilled, EffectGlow,
    PlayerUnderlay, OpponentUnderlay, Lang, Frame, Bubble = 18, Rarity, Lootbox, League,

    Gold = -151838028, Gems = 1857678062, Header = 51195639, Card = 762135924, Resources = 191819257,
    VideoChest = 198520042, ChestProgress = 727630420, ArrowUp = -751442350, XImage = 627514975,
    ChestBase = 1678045246, ChestCover = -425397030, ChestShadow = -150482917, SeasonChestReward = -525343905,
    NewLeague = 2092327315, BattlePass = -640850625, Background = 332801758, OfferArt = -1559542325,
    SocialNet = -1451291456, Treasure = -356176877, ProfileAvatar = -1399208526, ProfileFrame = -290341436,
}
