using Kesh.Client.User.Rewards;
using R3;

namespace Kesh.Client.User;

/// <summary>
/// A letter in the player's mailbox. In a sorted list, letters that need the player's attention come first.
/// </summary>
public sealed class MailInfo(string letterId, int mailProtoId) : IComparable<MailInfo>
{
    public string LetterId { get; } = letterId;

    /// <summary>Id of the record in the content from which the letter was made.</summary>
    public int MailProtoId { get; } = mailProtoId;

    public DateTime DateStart { get; set; }

    public DateTime DateEnd { get; set; }

    public List<BonusInfo> BonusList { get; set; } = [];

    public ReactiveProperty<bool> IsOpened { get; } = new(false);

    /// <summary>Whether the player has taken the rewards.</summary>
    public ReactiveProperty<bool> IsEarned { get; } = new(false);

    public int Place { get; set; }

    /// <summary>A date that the letter's text mentions; 1 January 1970 if it mentions none.</summary>
    public DateTime Day { get; set; }

    /// <summary>Whether the letter is unread or has rewards that the player hasn't taken.</summary>
    public bool NeedsAttention => !IsOpened.Value || (BonusList.Count > 0 && !IsEarned.Value);

    public int CompareTo(MailInfo? other) => other is null
        ? -1
        : (!NeedsAttention, DateEnd, MailProtoId).CompareTo((!other.NeedsAttention, other.DateEnd, other.MailProtoId));
}
