using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Client.User.Rewards;

/// <summary>One reward as the server reports it, with what only the report knows.</summary>
public sealed class BonusInfo
{
    public BonusInfo(Storage storage, Amf data)
    {
        BonusProto = new Bonus(storage, data);
        if (data.ContainsKey("cards"))
        {
            foreach (var (_, id) in data["cards"].Content)
            {
                if (storage.Cards.TryGetValue(id, out var card))
                {
                    Cards.Add(card);
                }
            }
        }

        IsFortune = data.GetBool("isFortune");
        (BonusId, Count, CompensationCardCount) = BonusProto.Data switch
        {
            Bonus.BonusCard card => (card.CardId?.Id ?? 0, card.Count, card.Count),
            Bonus.BonusMoney money => (money.MoneyType?.Code ?? 0, money.Money, data.GetInt("compensationCardCount")),
            Bonus.BonusItem item => (item.ItemId?.Id ?? 0, item.Count, item.Count),
            Bonus.BonusEmoji emoji => (emoji.EmojiId?.Id ?? 0, 0, 0),
            Bonus.BonusAvatar avatar => (avatar.AvatarId?.Id ?? 0, 0, 0),
            Bonus.BonusAvatarFrame frame => (frame.AvatarFrameId?.Id ?? 0, 0, 0),
            _ => (0, 0, 0),
        };
        if (BonusProto.Data is Bonus.BonusCard real)
        {
            real.RealCount = data.GetInt("realCount", real.Count);
        }
    }

    public Bonus BonusProto { get; }

    /// <summary>The cards that a chest will show next.</summary>
    public List<Content.Battle.Cards> Cards { get; } = [];

    public bool IsFortune { get; }

    /// <summary>The place on the reward screen, from 1; 0 until it has one.</summary>
    public int Slot { get; set; }

    /// <summary>The amount that is shown.</summary>
    public int Count { get; set; }

    /// <summary>The id of what is given; for money the currency's code.</summary>
    public int BonusId { get; }

    public Bonus.BonusElementsE BonusElementsType => BonusProto.BonusElementsType;

    /// <summary>Given in place of cards of this entry that the player had no use for.</summary>
    public List<BonusInfo>? CompensationCollection { get; set; }

    /// <summary>How many cards the entry stands for.</summary>
    public int CompensationCardCount { get; }

    /// <summary>The reward's data, if it is of this kind.</summary>
    public T? DataAs<T>()
        where T : class => BonusProto.Data as T;

    public BonusInfo Clone() => (BonusInfo)MemberwiseClone();

    public override string ToString()
    {
        var next = Cards.Count > 0 ? $" (next: {string.Join(", ", Cards)})" : "";
        return BonusProto + next + (IsFortune ? " (fortune)" : "");
    }
}
