using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Economy;
using static Kesh.Content.Economy.Bonus;

namespace Kesh.Client.Meta.Rewards;

/// <summary>
/// What the reward screen shows. Whoever grants something reads the reply's rewards, gives them to the player and opens
/// <see cref="ScreenType.Reward"/> with this.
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

    /// <summary>Written by the screen when it opens.</summary>
    public WinState State { get; set; }

    /// <summary>The chest that opens first; 0 for none.</summary>
    public int LootboxId { get; set; }

    /// <summary>The league of the season that has just ended, for its reward.</summary>
    public Leagues? LastLeagueSeason { get; set; }

    /// <summary>The bought chest: its behaviour says how it opens.</summary>
    public MobileBankItems? BankItem { get; set; }

    public List<BonusInfo> Bonuses { get; } = [];

    /// <summary>Done after the screen has closed.</summary>
    public Action? OnClose { get; set; }

    /// <summary>Cards that the player had no use for, each with one thing that came in their place.</summary>
    public List<(BonusInfo Master, BonusInfo Compensation)> CompensationList { get; } = [];

    public bool IsSeasonLeagueReward => LastLeagueSeason != null;

    /// <summary>Numbers the cards from 1: that is how the server knows them.</summary>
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

    /// <summary>Joins what belongs together, leaves out what has no picture, and puts the best cards last.</summary>
    /// <returns>Whether there is money.</returns>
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

    /// <summary>
    /// Money and cards add up, in an entry of their own, since the player's data may hold those that were handed over; of other
    /// things the first one stands for all.
    /// </summary>
    private static BonusInfo Join(IGrouping<(BonusElementsE Type, int Id), BonusInfo> same)
    {
        var first = same.First();
        if (same.Key.Type is BonusElementsE.Money or BonusElementsE.Card && same.Skip(1).Any())
        {
            first = first.Clone();
            first.Count = same.Sum(static bonus => bonus.Count);
        }

        return first;
    }

    /// <summary>By insertion, since what is no card compares as equal to everything: other ways to sort don't bear that.</summary>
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
