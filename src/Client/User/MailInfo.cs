using Kesh.Client.User.Rewards;
using R3;

namespace Kesh.Client.User;

/// <summary>A letter in the player's mailbox. Sorted, those that wait for the player come first.</summary>
public sealed class MailInfo(string letterId, int mailProtoId) : IComparable<MailInfo>
{
    public string LetterId { get; } = letterId;

    /// <summary>The mailing that it comes from.</summary>
    public int MailProtoId { get; } = mailProtoId;

    public DateTime DateStart { get; set; }

    public DateTime DateEnd { get; set; }

    public List<BonusInfo> BonusList { get; set; } = [];

    public ReactiveProperty<bool> IsOpened { get; } = new(false);

    /// <summary>The rewards were taken.</summary>
    public ReactiveProperty<bool> IsEarned { get; } = new(false);

    public int Place { get; set; }

    /// <summary>One that the text names; the first of 1970 when it names none.</summary>
    public DateTime Day { get; set; }

    /// <summary>It is unread, or its rewards wait.</summary>
    public bool NeedsAttention => !IsOpened.Value || (BonusList.Count > 0 && !IsEarned.Value);

    public int CompareTo(MailInfo? other) => other is null
        ? -1
        : (!NeedsAttention, DateEnd, MailProtoId).CompareTo((!other.NeedsAttention, other.DateEnd, other.MailProtoId));
}
