using System.Globalization;
using Kesh.Core.Collections;
using Kesh.Core.Text;
using Kesh.Runtime;

namespace Kesh.Content.Economy;

/// <content>The chests that the bank shows to a player, and what the player has already seen of them.</content>
public sealed partial class MobileBankItems
{
    public const string LOOTBOX_ANNOUNCE_VIEWED_LEVEL = "LootboxAnnounceViewedLevel";
    public const string HINT_VIEWED = "HintViewed-{0}";

    private string HintKey => HINT_VIEWED.F(Behaviour);

    /// <summary>
    /// Returns the chests that the player may buy, in the bank's order. If there is a filter, only chests with one of
    /// its behaviours are returned.
    /// </summary>
    public static List<MobileBankItems> GetChestItemsAllowed(
        Storage storage, IPlayer player, IReadOnlyCollection<BehaviourE>? filter = null)
    {
        var checker = new RestrictionChecker(player);
        var items = storage.MobileBankItems.Values.Where(item =>
            item.BonusBuy is { } bundle && bundle.Elements.Exists(element => element.Data.DataIsLootbox)
            && (filter is null || filter.Contains(item.Behaviour)) && item.IsAllowed(checker)).ToList();
        items.InsertionSort(items.Count, static (one, other) => MobileItemsComparison(one, other) < 0);
        return items;
    }

    /// <summary>
    /// Compares two items by their place in the bank. An item without an in-game price can count as equal to every
    /// other item, so a list that contains one may stay unsorted.
    /// </summary>
    public static int MobileItemsComparison(MobileBankItems one, MobileBankItems other)
    {
        if (one.Order != other.Order)
        {
            return one.Order.CompareTo(other.Order);
        }

        if (one.Behaviour == BehaviourE.None != (other.Behaviour == BehaviourE.None))
        {
            return one.Behaviour == BehaviourE.None ? -1 : 1;
        }

        return one.PriceAsInGame is { } price && other.PriceAsInGame is { } otherPrice
            ? price.Data.Money.CompareTo(otherPrice.Data.Money)
            : 0;
    }

    /// <summary>
    /// Returns the number of the lowest league that can buy the chest, or 0 if there is no such limit.
    /// </summary>
    public int GetOpeningLevel()
    {
        foreach (var restriction in Conditions.Data)
        {
            foreach (var condition in restriction.Data.Conditions)
            {
                if (condition.ConditionIsLeague)
                {
                    return condition.ConditionAsLeague!.Min;
                }
            }
        }

        return 0;
    }

    /// <summary>
    /// Whether the chest counts as new to the player. Chests that they can't buy yet can count as new too.
    /// </summary>
    public bool CanShow(IPlayer player) =>
        player.GetValue(LOOTBOX_ANNOUNCE_VIEWED_LEVEL) is not { Length: > 0 } seen || seen.ToInt() < GetOpeningLevel();

    /// <summary>
    /// Marks all chests up to the league of the player's current rating as known. They no longer count as new.
    /// </summary>
    public void SetShowed(IPlayer player)
    {
        var reached = Storage.FindLeagueByRating(player.Rating)?.Ord ?? 0;
        if (player.GetValue(LOOTBOX_ANNOUNCE_VIEWED_LEVEL) is not { Length: > 0 } seen || seen.ToInt() < reached)
        {
            player.SetValue(LOOTBOX_ANNOUNCE_VIEWED_LEVEL, reached.ToString(CultureInfo.InvariantCulture));
        }
    }

    /// <summary>Whether the player has read how chests of this behaviour work.</summary>
    public bool WasHintViewed(IPlayer player) => player.GetValue(HintKey) == "1";

    public void SetHintViewed(IPlayer player) => player.SetValue(HintKey, "1");

    /// <summary>
    /// Whether the player meets the item's conditions. An item with a condition that can't be checked is left out, so
    /// that the rest of the bank still works.
    /// </summary>
    private bool IsAllowed(RestrictionChecker checker)
    {
        try
        {
            return checker.IsSatisfied(Conditions.Data);
        }
        catch (NotImplementedException error)
        {
            Log.Error($"The bank leaves out {this}: {error.Message}");
            return false;
        }
    }
}
