using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Server;

/// <summary>
/// Finds records of the game's own content by what a test needs, because authors may change or remove any of them.
/// </summary>
internal static class OwnRecords
{
    /// <summary>Returns the lowest rating of the highest league.</summary>
    public static int GetTopRating(this Storage storage) => storage.SortedLeagues[^1].GetRatingToAchieve();

    /// <summary>Returns the rating with which players of the higher leagues begin a new season.</summary>
    public static int GetSeasonRating(this Storage storage) => storage.LeagueSettings.SeasonsStartLeague!.GetRatingToAchieve();

    /// <summary>
    /// Lets seasons begin on the first days of March, June, September and December, so that a test can name dates.
    /// </summary>
    public static void UseFourSeasons(this Storage storage)
    {
        // Players' data from earlier versions name seasons by these titles.
        string[] titles = ["Season_spring", "Season_summer", "Season_autumn", "Season_winter"];
        var (passes, rewards) = (storage.BattlePassSeasons.Keys.ToList(), storage.SeasonSettings.Schedule[0].Rewards!.Id);
        storage.SeasonSettings.Schedule = [.. Enumerable.Range(0, 4).Select(i => new SeasonSettings.StructSchedule(storage, new Amf
        {
            ["dateTime"] = $"01-{(3 * i) + 3:00} 12:00:00", ["seasonTitle"] = titles[i], ["rewards"] = rewards,
            ["battlePassRewards"] = passes[i % passes.Count],
        }))];

        // In each season, the best three players get a letter.
        var table = storage.SeasonRewards[rewards].RatingRewards;
        table.RemoveRange(1, table.Count - 1);
        (table[0].PlaceMin, table[0].PlaceMax) = (1, 3);
    }

    /// <summary>Adds a letter with 70 gold that all players receive from now on, for the next 100 days.</summary>
    public static Mailing AddNews(this Storage storage, DateTimeOffset now)
    {
        var id = storage.Mailings.Keys.Max() + 1;
        return storage.Mailings[id] = new(storage, new Amf { ["id"] = id })
        {
            Type = Mailing.TypeE.news, DateStart = now.UtcDateTime, DateEnd = now.UtcDateTime.AddDays(100), Ttl = TimeSpan.FromDays(30),
            BonusLog = [storage.CreateMoney(MoneyId.Gold, 70)],
        };
    }

    /// <summary>
    /// Returns a chest of the bank that players open in this way. If authors have removed the last one, another chest
    /// takes its place.
    /// </summary>
    public static MobileBankItems GetChest(this Storage storage, MobileBankItems.BehaviourE behaviour)
    {
        var chests = storage.MobileBankItems.Values
            .Where(static item => item.PriceAsInGame?.Data.MoneyType?.Code == (int)MoneyId.Gems && item.GetLootbox() != null).ToList();
        var chest = chests.Find(item => item.Behaviour == behaviour) ?? chests[0];
        chest.Behaviour = behaviour;
        return chest;
    }

    /// <summary>Adds 70 gold to the goods of the bank. The first purchase gives 30 more.</summary>
    public static MobileBankItems AddGold(this Storage storage, Amf price)
    {
        var (id, goods) = (storage.MobileBankItems.Keys.Max() + 1, storage.AddBundle(storage.CreateMoney(MoneyId.Gold, 70)));
        var extra = storage.AddBundle(storage.CreateMoney(MoneyId.Gold, 30));
        return storage.MobileBankItems[id] =
            new(storage, new Amf { ["id"] = id, ["price"] = price, ["bonusBuy"] = goods.Id, ["bonusFirstBuy"] = extra.Id });
    }

    /// <summary>Adds a bundle that always gives these rewards.</summary>
    public static Bonuses AddBundle(this Storage storage, params List<Bonus> rewards)
    {
        var id = storage.Bonuses.Keys.Max() + 1;
        var bundle = storage.Bonuses[id] = new(storage, new Amf { ["id"] = id });
        bundle.Fill(rewards);
        return bundle;
    }

    /// <summary>Lets a bundle always give these rewards, and nothing else.</summary>
    public static void Fill(this Bonuses bundle, params List<Bonus> rewards) => (bundle.Behaviour, bundle.Elements) =
        (Bonuses.BehaviourE.each, rewards.ConvertAll(reward => new Bonuses.Element(bundle.Storage, new Amf()) { Data = reward }));

    public static int GetPrice(this IBankItem item) => item.InternalPrice?.Data.Money ?? 0;

    /// <summary>Returns the amount of a currency that a bundle gives, without the contents of its chests.</summary>
    public static int CountMoney(this Bonuses? bundle, MoneyId currency) =>
        bundle?.Elements.Sum(element => element.Data.CountMoney(currency)) ?? 0;

    /// <summary>Returns the amount of a currency if the reward is one; otherwise 0.</summary>
    public static int CountMoney(this Bonus reward, MoneyId currency) =>
        reward.Data is Bonus.BonusMoney { MoneyType: { } type } money && type.Code == (int)currency ? money.Money : 0;

    /// <summary>Returns the amount of a currency in a log of rewards.</summary>
    public static int CountMoney(this Amf log, MoneyId currency) => log.ToList()
        .Where(won => won.GetString("choice") == "money" && won.GetInt("moneyType") == (int)currency).Sum(static won => won.GetInt("money"));

    public static Bonus CreateChest(this Storage storage, int chest) => new(storage, new Amf { ["choice"] = "lootbox", ["lootboxId"] = chest });

    public static Bonus CreateCards(this Storage storage, int card, int count) =>
        new(storage, new Amf { ["choice"] = "card", ["cardId"] = card, ["count"] = count });

    public static Money CreatePrice(this Storage storage, MoneyId currency, int amount) =>
        new(storage, new Amf { ["money"] = amount, ["moneyType"] = (int)currency });

    public static Bonus CreateMoney(this Storage storage, MoneyId currency, int amount) =>
        new(storage, new Amf { ["choice"] = "money", ["money"] = amount, ["moneyType"] = (int)currency });
}
