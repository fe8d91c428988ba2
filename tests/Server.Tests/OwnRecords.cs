using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Server;

/// <summary>
/// Finds records of the game's own content by what a test needs, or adds them, because authors may change or remove any
/// of them.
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

    /// <summary>Lets daily quests change at each midnight, and the others on Mondays.</summary>
    public static void UseQuestDays(this Storage storage)
    {
        storage.QuestSettings.ResetMinutes = TimeSpan.Zero;
        foreach (var type in storage.QuestTypes.Values)
        {
            type.ResetDays = type.IsDaily ? (QuestTypes.ResetDaysFlags)127 : QuestTypes.ResetDaysFlags.Monday;
        }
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
    /// Adds a chest to the bank that players open in this way. Players of all leagues find cards in it.
    /// </summary>
    public static MobileBankItems AddChest(this Storage storage, MobileBankItems.BehaviourE behaviour)
    {
        var (id, chest) = (storage.MobileBankItems.Keys.Max() + 1, storage.Lootboxes.Keys.Max() + 1);
        var (leagues, cards) = (storage.SortedLeagues, new[] { ("Common", 8), ("Rare", 4) }.Select(
            static draw => new Amf { ["rarity"] = draw.Item1, ["chance"] = 1, ["count"] = draw.Item2 }).ToList());
        storage.Lootboxes[chest] = new(storage, new Amf
        {
            ["id"] = chest, ["dropCards"] = Amf.Parse(leagues.Select(league => new Amf { ["leagueId"] = league.Id, ["cards"] = Amf.Parse(cards) }).ToList()),
            ["numberReplacements"] = Amf.Parse(leagues.ToDictionary(static league => $"{league.Id}", static _ => 3)),
        });
        return storage.MobileBankItems[id] = new(storage, new Amf
        {
            ["id"] = id, ["behaviour"] = $"{behaviour}", ["bonusBuy"] = storage.AddBundle(storage.CreateChest(chest)).Id,
            ["price"] = new Amf { ["choice"] = "inGame", ["money"] = 100, ["moneyType"] = (int)MoneyId.Gems },
        });
    }

    /// <summary>
    /// Replaces the rules for videos. Three videos with pauses between them lead to another chest, and two videos a day
    /// lead to extra gold for a duel.
    /// </summary>
    public static void UseVideos(this Storage storage)
    {
        var chests = storage.Lootboxes.Keys.Take(4).ToList();
        storage.VideoSettings.UpdateData(storage, new Amf
        {
            ["chestLootbox"] = chests[0], ["chestBonusLootbox"] = chests[1], ["winnerChestId"] = chests[2], ["helpChestId"] = chests[3],
            ["chestCooldown"] = 600, ["chestProgressLimit"] = 3, ["pvpVideoDailyLimit"] = 2, ["adventureVideoDailyLimit"] = 2,
        });
        storage.VideoSettings.PvpVideoRewards = [storage.CreateMoney(MoneyId.Gold, 70)];
    }

    /// <summary>Replaces all events with three for every player, which take turns. Each takes two weeks.</summary>
    public static void UseEvents(this Storage storage)
    {
        storage.Adventures.Clear();
        for (var id = 1; id <= 3; id++)
        {
            storage.Adventures[id] = new(storage, new Amf
            {
                ["id"] = id, ["duration"] = 14 * 86400, ["stageDuration"] = 2 * 86400, ["moneyType"] = (int)MoneyId.EventPoints,
                ["stages"] = Amf.Parse(new[] { new Amf { ["num"] = 1, ["tasks"] = Amf.Parse(storage.AdventureTasks.Keys.Take(3).ToList()) } }),
            })
            {
                Progress =
                [
                    new(storage, new Amf()) { Points = 20, Reward = storage.CreateMoney(MoneyId.Gold, 150) },
                    new(storage, new Amf()) { Points = 50, Reward = storage.CreateMoney(MoneyId.Gems, 5) },
                ],
            };
        }
    }

    /// <summary>Adds an offer of 70 gold for 40 gems. It takes two days, and comes back after seven more.</summary>
    public static Offers AddOffer(this Storage storage, string type, bool isStep = false, int group = 0)
    {
        var id = 1000 + storage.Offers.Count;
        return storage.Offers[id] = new(storage, new Amf
        {
            ["id"] = id, ["type"] = new Amf { ["choice"] = type }, ["duration"] = 2 * 86400, ["cooldown"] = 7 * 86400,
            ["noGive"] = isStep ? 1 : 0, ["groupId"] = group, ["bonusId"] = storage.AddBundle(storage.CreateMoney(MoneyId.Gold, 70)).Id,
            ["price"] = new Amf { ["choice"] = "inGame", ["money"] = 40, ["moneyType"] = (int)MoneyId.Gems },
        });
    }

    /// <summary>Lets only players of this league and higher ones get the offer.</summary>
    public static void BeginAt(this Offers offer, Leagues league)
    {
        var condition = new Amf { ["condition"] = new Amf { ["choice"] = "league", ["min"] = league.Ord, ["max"] = -1 } };
        offer.Conditions.Data = [new(offer.Storage, new Amf { ["conditions"] = Amf.Parse(new[] { condition }), ["checkType"] = "and" })];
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
