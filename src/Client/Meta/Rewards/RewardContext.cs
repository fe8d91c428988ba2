using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Economy;
using static Kesh.Content.Economy.Bonus;

namespace Kesh.Client.Meta.Rewards;

/// <summary>
/// The rewards to show in a <see cref="RewardWindow"/>. The player must already have them, except for the contents of a
/// chest in which they choose or replace cards.
/// </summary>
public sealed class RewardContext
{
    private readonly Storage _storage;

    public RewardContext(List<BonusInfo> bonusList, Storage storage)
    {
        _storage = storage;
        AddBonuses(bonusList);
    }

    public enum WinState { Ordinary = 0, Lootbox = 1 }

    /// <summary>Whether the player opens a chest. The reward window sets this value when it opens.</summary>
    public WinState State { get; set; }

    /// <summary>Id of the chest that the player opens; 0 if there is none.</summary>
    public int LootboxId { get; set; }

    /// <summary>
    /// The player's league in the season that has just ended. Null if the rewards aren't for the end of a season.
    /// </summary>
    public Leagues? LastLeagueSeason { get; set; }

    /// <summary>The bank item that the chest comes from. Its behaviour determines how the chest is opened.</summary>
    public MobileBankItems? BankItem { get; set; }

    public List<BonusInfo> Bonuses { get; } = [];

    /// <summary>Called when the window has closed, unless it closed because its scene ended.</summary>
    public Action? OnClose { get; set; }

    /// <summary>Cards that the player couldn't use, each with a reward that they got instead.</summary>
    public List<(BonusInfo Master, BonusInfo Compensation)> CompensationList { get; } = [];

    public bool IsSeasonLeagueReward => LastLeagueSeason != null;

    /// <summary>
    /// Adds rewards and numbers the cards among them, starting with 1. The server identifies cards by these numbers.
    /// </summary>
    public void AddBonuses(List<BonusInfo> bonusList)
    {
        var slot = 0;
        foreach (var bonus in bonusList)
        {
            if (bonus.BonusElementsType == BonusElementsE.Card)
            {
                bonus.Slot = ++slot;
            }

            Bonuses.Add(bonus);
        }

        UpdateCompensationList();
    }

    /// <summary>
    /// Combines equal rewards, removes those that the reward window can't show, and sorts the cards by rarity, with the
    /// best ones last.
    /// </summary>
    /// <returns>Whether there is money among the rewards.</returns>
    public bool SortByBonusType(bool isMoneyFirst)
    {
        var groups = Bonuses.Where(static bonus => bonus.BonusElementsType is BonusElementsE.Money or BonusElementsE.Card
                or BonusElementsE.Emoji or BonusElementsE.Item or BonusElementsE.Avatar or BonusElementsE.AvatarFrame)
            .GroupBy(static bonus => (bonus.BonusElementsType, bonus.BonusId)).Select(Join)
            .ToLookup(static bonus => bonus.BonusElementsType);
        var money = groups[BonusElementsE.Money].ToList();
        Bonuses.Clear();
        foreach (var type in new[]
                 {
                     BonusElementsE.Emoji, BonusElementsE.Card, BonusElementsE.Item, BonusElementsE.Avatar, BonusElementsE.AvatarFrame,
                 })
        {
            Bonuses.AddRange(groups[type]);
        }

        Sort();
        if (isMoneyFirst)
        {
            Bonuses.InsertRange(0, money.AsEnumerable().Reverse());
        }
        else
        {
            Bonuses.AddRange(money);
        }

        UpdateCompensationList();
        return money.Count > 0;
    }

    public void UpdateCompensationList()
    {
        CompensationList.Clear();
        foreach (var bonus in Bonuses)
        {
            CompensationList.AddRange((bonus.CompensationCollection ?? []).Select(compensation => (bonus, compensation)));
        }
    }

    /// <summary>Combines equal rewards. Only money and cards are added up.</summary>
    private static BonusInfo Join(IGrouping<(BonusElementsE Type, int Id), BonusInfo> same) =>
        same.Key.Type is BonusElementsE.Money or BonusElementsE.Card ? BonusInfo.Add([.. same]) : same.First();

    /// <summary>
    /// Sorts by insertion, because faster algorithms need a consistent comparison. Here, an avatar can count as equal
    /// to two cards that differ.
    /// </summary>
    private void Sort()
    {
        for (var i = 1; i < Bonuses.Count; i++)
        {
            var bonus = Bonuses[i];
            var at = i;
            for (; at > 0 && BonusesComparison(Bonuses[at - 1], bonus) > 0; at--)
            {
                Bonuses[at] = Bonuses[at - 1];
            }

            Bonuses[at] = bonus;
        }
    }

    private int BonusesComparison(BonusInfo first, BonusInfo second)
    {
        var isEmoji = first.BonusElementsType == BonusElementsE.Emoji;
        if (isEmoji != (second.BonusElementsType == BonusElementsE.Emoji))
        {
            return isEmoji ? 1 : -1;
        }

        if (!_storage.Cards.TryGetValue(first.BonusId, out var one) || !_storage.Cards.TryGetValue(second.BonusId, out var other))
        {
            return 0;
        }

        return (one.Rarity?.SortOrder ?? 0, one.Id).CompareTo((other.Rarity?.SortOrder ?? 0, other.Id));
    }
}
