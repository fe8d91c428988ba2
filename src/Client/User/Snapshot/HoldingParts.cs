using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Collections;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.User.Snapshot;

/// <summary>Applies the currencies, items, pending purchases and taken rewards of a snapshot.</summary>
internal static class HoldingParts
{
    /// <summary>
    /// Creates an entry in <see cref="UserInfo.MoneyEarned"/> for each currency with a daily limit, because snapshots
    /// only update existing entries.
    /// </summary>
    public static void AddMissingCounts(SnapshotTarget to)
    {
        foreach (var (_, type) in to.Storage.MoneyTypes)
        {
            if (type.Behaviour is MoneyType.DailyLimitStruct)
            {
                to.User.MoneyEarned.TryAdd(type.Code, new MoneyEarnedInfo());
            }
        }
    }

    public static void ApplyMoney(SnapshotTarget to, Amf money)
    {
        foreach (var (key, value) in money.Content)
        {
            if (!to.User.Money.TryGetValue(key.ToInt(), out var amount))
            {
                Log.Warning($"Currency not found! Code: {key}");
                continue;
            }

            amount.Value = value.IntValue();
            to.User.MoneyRegeneration[key.ToInt()].ServerValue = value.IntValue();
        }
    }

    public static void ApplyMoneyEarned(SnapshotTarget to, Amf money)
    {
        foreach (var (key, data) in money.Content)
        {
            if (to.User.MoneyEarned.TryGetValue(key.ToInt(), out var earned))
            {
                earned.Time = DateTimeUtils.CreateFromUnixTime(data.GetDouble("time"));
                earned.Count.Value = data.GetInt("value");
            }
        }
    }

    public static void ApplyItems(SnapshotTarget to, Amf items)
    {
        to.User.Items.Clear();
        foreach (var (key, count) in items.Content)
        {
            var id = key.ToInt();
            if (to.Storage.Items.TryGetValue(id, out var record))
            {
                to.User.Items.Add(new ItemInfo { ItemId = id, Item = record, Count = count.IntValue() });
            }
            else
            {
                Log.Warning($"Item not found! ID: {id}");
            }
        }

        Streams.Raise(SyncEvent.ItemsUpdated);
    }

    /// <summary>
    /// Marks the bank items and offers that the player has paid for in the store but hasn't received yet.
    /// </summary>
    public static void ApplyPendingPurchases(SnapshotTarget to, Amf ids)
    {
        foreach (Amf id in ids)
        {
            IBankItem? item = to.Storage.MobileBankItems.GetValueOrDefault(id);
            item ??= to.Storage.Offers.GetValueOrDefault(id);
            if (item != null)
            {
                item.PendingPurchaseProperty.Value = true;
            }
        }
    }

    public static void ApplyCommunities(SnapshotTarget to, Amf rewards)
    {
        var statuses = to.User.CommunitiesStatuses;
        statuses.Clear();
        foreach (var (key, value) in rewards.Content)
        {
            var status = (CommunityRewardStatus)value.IntValue();
            statuses[key.ToInt()] = status < CommunityRewardStatus.Ready ? CommunityRewardStatus.New : status;
        }

        foreach (var (id, _) in to.Storage.Communities)
        {
            statuses.TryAdd(id, CommunityRewardStatus.New);
        }

        Streams.Raise(SyncEvent.CommunityStatusesUpdated);
    }

    /// <summary>
    /// Makes the list contain exactly the map's keys. Keys that are in both stay untouched, so that observers see only
    /// real changes.
    /// </summary>
    public static void TakeKeys(ReactiveCollection<int> list, Amf map, string? part = null)
    {
        var keys = part == null ? map.Content : map.ContainsKey(part) ? map[part].Content : Amf.EmptyDictionary;
        var told = keys.Select(static entry => entry.Key.ToInt()).ToHashSet();
        foreach (var stale in list.Where(key => !told.Contains(key)).ToList())
        {
            list.Remove(stale);
        }

        foreach (var key in told.Where(key => !list.Contains(key)))
        {
            list.Add(key);
        }
    }
}
