/*
 * Builds a fresh Storage on each call, so tests don't share content. Both public factories only
 * describe a quest type and its quests; the private Create adds the rest, from currencies to
 * lootboxes, and finally prepares the whole. Records refer to each other by ids, codes and names
 * that are plain literals here, so a change to one has to be repeated wherever it is used.
 */
using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Server;

/// <summary>Creates content with just enough records for a player's first steps.</summary>
internal static class SmallContent
{
    /// <summary>
    /// Used both as the default bot in the game settings and as the id of the only bot record,
    /// which have to agree.
    /// </summary>
    public const int Bot = 5;

    /// <summary>
    /// Slot 1 asks for two quests and has exactly two, while slot 2 asks for one and has two to
    /// pick from.
    /// </summary>
    public static Storage Create() => Create(
        new Amf { ["id"] = 1, ["resetDays"] = 127, ["behaviour"] = "replace", ["slotGenerate"] = new Amf { ["1"] = 2, ["2"] = 1 } },
        Quest(1, slot: 1, new Amf { ["statisticId"] = "FIGHT_WIN", ["value"] = 1, ["objectId"] = "duel" }),
        Quest(2, slot: 1, new Amf { ["statisticId"] = "FIGHT_WIN_ROUNDS", ["value"] = 5 }),
        Quest(3, slot: 2, new Amf { ["statisticId"] = "NAP", ["value"] = 1 }),
        Quest(4, slot: 2, new Amf { ["statisticId"] = "CASTLE_LEVEL", ["value"] = 1 }));

    /// <summary>
    /// Creates content with one quest for each target. The quests have the ids 1, 2 and so on. Unfinished ones aren't
    /// replaced when a new day begins.
    /// </summary>
    public static Storage CreateWithQuests(int drawn, params Amf[] targets) => Create(
        new Amf { ["id"] = 1, ["resetDays"] = 127, ["behaviour"] = "add", ["rerollAvailable"] = 1, ["slotGenerate"] = new Amf { ["1"] = drawn } },
        [.. targets.Select(static (target, index) => Quest(index + 1, slot: 1, target))]);

    /// <summary>
    /// The quest type must have the id 1, because Quest writes that type into its records.
    /// </summary>
    private static Storage Create(Amf questType, params Amf[] quests)
    {
        var storage = new Storage();
        foreach (var template in Storage.Templates)
        {
            // Gives each template an empty file first, so that those not filled below are present
            // too.
            storage.AddFileBinary(template.Identifier, Amf.NewArray());
        }

        // Four cards exist below, so a deck of three leaves one over. The skill's name must match
        // a code in the skills.
        storage.AddFileBinary("gameSettings", new Amf { ["deckSize"] = 3, ["deckCount"] = 2, ["defaultBot"] = Bot, ["skillLeagueRating"] = "LEAGUE_RATING" });
        storage.AddFileBinary("castleSettings", new Amf
        {
            ["levels"] = List(new Amf { ["level"] = 1, ["exp"] = 10 }, new Amf { ["level"] = 2, ["exp"] = 50 }),
        });
        storage.AddFileBinary("skills", Records(
            new Amf { ["id"] = 1, ["code"] = "TOKEN_CAP" }, new Amf { ["id"] = 2, ["code"] = "KEY_LIMIT" },
            new Amf { ["id"] = 3, ["code"] = "LEAGUE_RATING" }, new Amf { ["id"] = 4, ["code"] = "BATLLE_PASS_SCORES" }));
        // The currencies below name these two skills as their cap and limit. At 5 per 600 seconds,
        // a cap of 20 is reached from zero in four intervals, or 40 minutes.
        storage.AddFileBinary("baseSkills", new Amf { ["skills"] = new Amf { ["TOKEN_CAP"] = 20, ["KEY_LIMIT"] = 3 } });
        // Ids and codes differ on purpose of lookup: rewards name a currency by its code, so
        // moneyType 2 means the record with the id 1, not the one with the id 2.
        storage.AddFileBinary("moneyTypes", Records(
            new Amf { ["id"] = 1, ["code"] = 2 },
            new Amf
            {
                ["id"] = 3, ["code"] = 4, ["behaviour"] = new Amf { ["choice"] = "dailyLimit", ["limitSkill"] = "KEY_LIMIT" },
            },
            new Amf
            {
                ["id"] = 2,
                ["code"] = 3,
                ["behaviour"] = new Amf
                {
                    ["choice"] = "regenerating", ["capSkill"] = "TOKEN_CAP", ["secondsToRegen"] = 600, ["valueRegen"] = 5,
                },
            }));
        storage.AddFileBinary("cardRarity", Records(new Amf
        {
            ["id"] = 1,
            ["rarity"] = "Common",

            // The second upgrade needs so many copies that players have a use for all that they get.
            ["upgrades"] = List(
                new Amf { ["cardCost"] = 2, ["money"] = 100, ["castleExp"] = 12 }, new Amf { ["cardCost"] = 100, ["money"] = 100 }),
        }));
        storage.AddFileBinary("cards", Records([.. Enumerable.Range(1, 4).Select(id => new Amf { ["id"] = id, ["rarity"] = "Common", ["showInDeck"] = 1 })]));
        storage.AddFileBinary("bots", Records(new Amf { ["id"] = Bot }));
        // Only the first league has cards, a defeat reward and a bonus for a win. The second sets
        // nothing but its rating and money for a win, so tests that need the others must stay in
        // the first.
        storage.AddFileBinary("leagues", Records(new Amf
        {
            ["id"] = 1,
            ["rating"] = 1000,
            ["cards"] = Amf.Parse(new[] { 1, 2, 3, 4 }),
            ["winReward"] = new Amf { ["rating"] = 30, ["battleScore"] = 8, ["bonusId"] = 1, ["money"] = new Amf { ["money"] = 25, ["moneyType"] = 2 } },
            ["defeatReward"] = new Amf { ["rating"] = 20, ["money"] = new Amf { ["money"] = 5, ["moneyType"] = 2 } },
        }, new Amf
        {
            ["id"] = 2,
            ["rating"] = 2000,
            ["winReward"] = new Amf { ["money"] = new Amf { ["money"] = 70, ["moneyType"] = 2 } },
        }));
        // Bonus 1 belongs to a win in the first league, bonus 2 to the quests. Two wins would
        // bring 4 of currency 4, which is above its daily limit of 3.
        storage.AddFileBinary("bonuses", Records(
            Bonus(1, new Amf { ["choice"] = "money", ["money"] = 2, ["moneyType"] = 4 }),
            Bonus(2, new Amf { ["choice"] = "card", ["rarity"] = "Common", ["count"] = 3 })));
        // Has drops for the first league only.
        storage.AddFileBinary("lootboxes", Records(new Amf
        {
            ["id"] = 1,
            ["dropCards"] = List(new Amf
            {
                ["leagueId"] = 1, ["cards"] = List(new Amf { ["rarity"] = "Common", ["chance"] = 1, ["count"] = 4 }),
            }),
        }));
        storage.AddFileBinary("questTypes", Records(questType));
        storage.AddFileBinary("quests", Records(quests));
        // Comes last, so that it works on the files added above.
        storage.PrepareSpecialContent();
        return storage;
    }

    /// <summary>
    /// Finishing any of these quests leads to bonus 2, which is three Common cards.
    /// </summary>
    private static Amf Quest(int id, int slot, Amf target) =>
        new() { ["id"] = id, ["type"] = 1, ["slotId"] = slot, ["target"] = target, ["bonusId"] = 2 };

    private static Amf Bonus(int id, Amf data) =>
        new() { ["id"] = id, ["elements"] = List(new Amf { ["data"] = data }) };

    private static Amf List(params Amf[] items) => Amf.Parse(items);

    /// <summary>
    /// Keys each record by its id, such as r5 for the bot, unlike List, which goes by position. Ids
    /// must be unique within a call, or two records would claim the same key.
    /// </summary>
    private static Amf Records(params Amf[] records)
    {
        var root = Amf.NewArray();
        foreach (var record in records)
        {
            root[$"r{record.GetInt("id")}"] = record;
        }

        return root;
    }
}
