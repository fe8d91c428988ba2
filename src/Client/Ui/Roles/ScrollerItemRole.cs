namespace Kesh.Client.Ui.Roles;

/// <summary>
/// Roles of the templates of list cells. The value of a new member is <see cref="StableName.Hash"/> of its name.
/// </summary>
public enum ScrollerItemRole
{
    Unknown, Even, Odd,

    MailListItem = -481885202, Item = -1126420587, Base = -1966747463, Dummy = -797674458, Bottom = 70940219,
    Premium = 997003935, Ticket = -514931402, Separator = 500927517, Lootbox = -1165656399, Card = 762135924,
    Money = 1601830666, Season = -324971479, League = 259610951, Emoji = -1617805584, ProfileAvatar = -1399208526,
    ProfileFrame = -290341436,
}
