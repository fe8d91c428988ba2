using System.Globalization;
using Kesh.Core.Collections;
using Kesh.Core.Text;
using Kesh.Runtime;

namespace Kesh.Content.Economy;

/// <content>Which chests the bank shows to a player, and what the player has already seen of them.</content>
public sealed partial class MobileBankItems
{
    public const string LOOTBOX_ANNOUNCE_VIEWED_LEVEL = "LootboxAnnounceViewedLevel";
    public const string HINT_VIEWED = "HintViewed-{0}";

    private string HintKey => HINT_VIEWED.F(Behaviour);

    /// <summary>The chests that the player may buy, in the order of the bank. Without a filter all behaviours count.</summary>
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

    /// <summary>Items without an in-game price equal every other, so this is no total order: library sorts may refuse it.</summary>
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

    /// <summary>The number of the league from which on the chest is sold; 0 when it is sold everywhere.</summary>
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

    /// <summary>Whether the player has yet to be told that the chest is there.</summary>
    public bool CanShow(IPlayer player) =>
        player.GetValue(LOOTBOX_ANNOUNCE_VIEWED_LEVEL) is not { Length: > 0 } seen || seen.ToInt() < GetOpeningLevel();

    /// <summary>The player was told of the chests up to the league of the current rating.</summary>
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

    /// <summary>One item with a condition that nobody can check must not close the whole bank.</summary>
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
