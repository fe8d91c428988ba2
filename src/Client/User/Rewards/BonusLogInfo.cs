using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Runtime;

namespace Kesh.Client.User.Rewards;

/// <summary>Reads rewards from the server's replies and messages.</summary>
public static class BonusLogInfo
{
    /// <summary>
    /// Returns the rewards under the given key, or an empty list if there is no such key. What the player got instead
    /// of unneeded cards isn't in the list itself, but in the cards' <see cref="BonusInfo.CompensationCollection"/>.
    /// </summary>
    public static List<BonusInfo> TryGetBonusLogAsStorageBonuses(string dataKey, Amf dataObj, Storage storage)
    {
        var result = new List<BonusInfo>();
        if (!dataObj.ContainsKey(dataKey))
        {
            return result;
        }

        var log = dataObj[dataKey];
        if (!log.IsArray())
        {
            Log.Error("Wrong format, bonus isn't CMixArray");
            return result;
        }

        var compensations = new Dictionary<int, List<BonusInfo>>();
        foreach (var (_, entry) in log.Content.OrderBy(pair => int.TryParse(pair.Key, out var place) ? place : 0))
        {
            var bonus = new BonusInfo(storage, entry);
            var cardId = entry.GetInt("compensationCardId");
            if (cardId <= 0)
            {
                result.Add(bonus);
            }
            else if (compensations.TryGetValue(cardId, out var list))
            {
                list.Add(bonus);
            }
            else
            {
                compensations.Add(cardId, [bonus]);
            }
        }

        foreach (var (cardId, list) in compensations)
        {
            if (result.Find(bonus => bonus.DataAs<Bonus.BonusCard>()?.CardId?.Id == cardId) is { } card)
            {
                card.CompensationCollection = list;
            }
        }

        return result;
    }

    public static List<BonusInfo> CreateBonuses(Amf amf, Storage storage, string key) =>
        TryGetBonusLogAsStorageBonuses(key, amf, storage);

    /// <summary>
    /// Adds up the money in a reply's rewards, by currency. Points of the battle pass count as tokens.
    /// </summary>
    public static List<RewardInfo> CreateRewards(Amf amf, Storage storage, string key)
    {
        var rewards = new List<RewardInfo>();
        if (!amf.ContainsKey("data"))
        {
            return rewards;
        }

        foreach (var bonus in TryGetBonusLogAsStorageBonuses(key, amf["data"], storage))
        {
            switch (bonus.BonusProto.Data)
            {
                case Bonus.BonusBattlePassPoints { Value: > 0 } points:
                    AddOrCreateReward(rewards, MoneyId.Token, points.Value);
                    break;
                case Bonus.BonusMoney { Money: > 0 } money:
                    AddOrCreateReward(rewards, (MoneyId)bonus.BonusId, money.Money);
                    break;
            }
        }

        return rewards;
    }

    public static void AddOrCreateReward(List<RewardInfo> rewards, MoneyId moneyId, int moneyCount)
    {
        var at = rewards.FindIndex(line => line.Type == RewardType.Money && line.MoneyInfo.Type == moneyId);
        if (at < 0)
        {
            rewards.Add(new RewardInfo(RewardType.Money, new MoneyInfo(moneyId, moneyCount), moneyCount));
            return;
        }

        var line = rewards[at];
        rewards[at] = line with
        {
            MoneyInfo = line.MoneyInfo with { Count = line.MoneyInfo.Count + moneyCount },
            Count = line.Count + moneyCount,
        };
    }
}
