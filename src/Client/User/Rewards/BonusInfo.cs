using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Client.User.Rewards;

/// <summary>A reward as the server reports it. It has details that the content's record doesn't contain.</summary>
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

    /// <summary>
    /// Other cards that the player can choose instead of the reward's card. Only rewards from chests with a choice have
    /// such cards.
    /// </summary>
    public List<Content.Battle.Cards> Cards { get; } = [];

    public bool IsFortune { get; }

    /// <summary>
    /// If the reward is a card in the reward window, its number among the window's cards, from 1; otherwise 0. The
    /// server identifies the card by this number.
    /// </summary>
    public int Slot { get; set; }

    /// <summary>The amount to show.</summary>
    public int Count { get; set; }

    /// <summary>Id of the card, item, emoji, avatar or frame. For money, this is the currency's code.</summary>
    public int BonusId { get; }

    public Bonus.BonusElementsE BonusElementsType => BonusProto.BonusElementsType;

    /// <summary>What the player got instead of cards that they had no use for; null if there is nothing.</summary>
    public List<BonusInfo>? CompensationCollection { get; set; }

    /// <summary>
    /// For money that the player got instead of unneeded cards, the number of these cards. For cards and items, their
    /// own number.
    /// </summary>
    public int CompensationCardCount { get; private set; }

    /// <summary>The reward's data if it has this type; otherwise null.</summary>
    public T? DataAs<T>()
        where T : class => BonusProto.Data as T;

    /// <summary>
    /// Adds up rewards of the same kind, together with what the player got instead of unneeded cards. Returns a copy,
    /// because the player's data may contain the originals.
    /// </summary>
    public static BonusInfo Add(IReadOnlyCollection<BonusInfo> same)
    {
        var sum = (BonusInfo)same.First().MemberwiseClone();
        sum.Count = same.Sum(static bonus => bonus.Count);
        sum.CompensationCardCount = same.Sum(static bonus => bonus.CompensationCardCount);
        var instead = same.SelectMany(static bonus => bonus.CompensationCollection ?? [])
            .GroupBy(static bonus => (bonus.BonusElementsType, bonus.BonusId)).Select(static group => Add([.. group])).ToList();
        sum.CompensationCollection = instead.Count > 0 ? instead : null;
        return sum;
    }

    public override string ToString()
    {
        var next = Cards.Count > 0 ? $" (next: {string.Join(", ", Cards)})" : "";
        return BonusProto + next + (IsFortune ? " (fortune)" : "");
    }
}
