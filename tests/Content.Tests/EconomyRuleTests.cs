/*
 * Runs the rules for game content over a small economy that breaks none of them, then over altered
 * copies, and checks the problems that are reported. Sound holds the economy as JSON text, one
 * entry for each template; the tests copy it and replace text, or write a few templates of their
 * own. The shorter Check applies the usual rules, with Lessons as the tutorial and Shop as the
 * phone store. It calls the longer one, which compiles the text, loads the storage and lets the
 * rules write to one report. The static data is shared by the cases, so it must not be changed in
 * place.
 */
using System.Text.RegularExpressions;
using Kesh.Content.Compiler;
using Kesh.Content.Compiler.Rules;
using Kesh.Content.Compiler.Source;
using Kesh.Content.Economy;
using Kesh.Content.Facts;

namespace Kesh.Content.Tests;

/// <summary>Checks that a small economy is valid, and that each careless change to it is reported.</summary>
public class EconomyRuleTests
{
    /// <summary>
    /// The values depend on one another, so a change to one may need changes to others. The task
    /// "cook" gives 9 points, just what the last reward of the event asks. The two stages of 10
    /// each fill the event's duration of 20. The offer "daily" costs 20 gems for what the bank
    /// sells at 27, and 1 - 20/27 is the discount of 26 percent. The cases below search for pieces
    /// of this text, so spaces and the order of members matter too.
    /// </summary>
    private static readonly Dictionary<string, string> Sound = new()
    {
        ["gameSettings"] = """{"maxRoundsCount": 2, "winRoundsCount": 2, "deckSize": 8, "teamModeRounds": [{"startSummons": 3}, {}]}""",
        ["leagues"] = """
            {"wood": {"id": 11, "ord": 1, "rating": 100, "cards": ["goose"], "rounds": [{"startSummons": 3}, {}],
                "ratingRewards": [{"rating": 30}, {"rating": 60}]},
             "iron": {"id": 12, "ord": 2, "rating": 200, "endSeasonLootbox": "small", "rounds": [{"startSummons": 3}, {}],
                 "ratingRewards": [{"rating": 150, "bonus": "goose"}]}}
            """,
        ["leagueSettings"] = """{"seasonsStartLeague": "iron"}""",
        ["questTypes"] = """{"daily": {"id": 1, "isDaily": true, "resetDays": 127, "behaviour": "replace"}, "season": {"id": 2, "resetDays": 1}}""",
        ["bonuses"] = """
            {"gold": {"id": 5, "elements": [{"data": {"choice": "money"}}, {"data": {"choice": "card", "rarity": "Rare"}}]},
             "stamps": {"id": 6, "elements": [{"data": {"choice": "money", "moneyType": "double"}}]},
             "points": {"id": 7, "elements": [{"data": {"choice": "skill", "skill": "BATLLE_PASS_SCORES", "value": 5, "func": "add"}}]},
             "goose": {"id": 8, "elements": [{"data": {"choice": "card", "cardId": "goose", "count": 5}}]},
             "coins": {"id": 9, "elements": [{"data": {"choice": "money", "moneyType": "gold", "money": 100}}]},
             "many": {"id": 10, "elements": [{"data": {"choice": "money", "moneyType": "gold", "money": 300}}]},
             "chest": {"id": 11, "elements": [{"data": {"choice": "lootbox", "lootboxId": "small"}}]}}
            """,
        ["quests"] = """
            {"one": {"id": 1, "description": "Win 2 fights", "bonusId": "stamps",
                "target": {"statisticId": "FIGHT_WIN_WITH_CARD_ID", "value": 2, "cardRarity": "Rare", "quantity": 1}},
             "two": {"id": 2, "bonusId": "points", "target": {"statisticId": "CARD_LEVEL", "value": 3, "cardId": "goose"}}}
            """,
        ["adventures"] = """
            {"fair": {"id": 1, "moneyType": "points", "duration": 20, "stageDuration": 10, "stages": [{"num": 1, "tasks": ["cook"]}, {"num": 2}],
             "progress": [{"points": 5, "reward": {"choice": "card", "rarity": "Rare"}}, {"points": 9, "reward": {"choice": "card", "rarity": "Rare"}}]}}
            """,
        ["adventureTasks"] = """{"cook": {"id": 1, "stages": [{"index": 1, "reward": [{"choice": "money", "money": 9, "moneyType": "points"}]}]}}""",
        ["adventureModifiers"] = """{"ice": {"id": 1, "canBeStarting": true, "description": "{0} cells", "ranks": [{"rank": 0, "params": ["2"]}]}}""",
        ["adventureSettings"] = """
            {"modifiersCount": 1, "minDeckSize": 1, "initStartDeck": [{"rarity": "Rare", "count": 8}], "rerollCost": {"money": 9, "moneyType": "gems"}}
            """,
        ["challenge"] = """
            {"cook": {"id": 1, "stages": [{"reward": {"choice": "lootbox"}, "tasks": [{"taskId": "better", "goal": 1, "reward": {"choice": "money"}}]}]}}
            """,
        ["videoSettings"] = """{"pvpVideoRewards": [{"choice": "money", "money": 50, "moneyType": "gold"}]}""",
        ["challengeTask"] = """{"better": {"id": 1, "target": {"statisticId": "CARD_UPGRADE", "value": 1}}}""",
        ["battlePassSeason"] = """
            {"first": {"id": 1, "stages": [{"index": 1, "points": 10, "bonus": "gold", "premiumBonus": 5}],
                "bonusLevelReward": {"money": 9, "moneyType": "gold"}}}
            """,
        ["battlePassSettings"] = """{"stageCost": {"money": 60}, "minTutorialPhaseIndex": 1}""",
        ["seasonSettings"] = """{"schedule": [{"dateTime": "01-03 12:00:00"}, {"dateTime": "29-06 12:00:00"}, {"dateTime": "02-09 12:00:00"}]}""",
        ["dailyRewards"] = """
            {"week": {"id": 1, "rewards": [
              {"choice": "money", "counts": [{"min": 1, "max": 1}, {"min": "iron", "max": "iron"}]}, {"choice": "lootbox"}, {"choice": "lootbox"},
              {"choice": "lootbox"}, {"choice": "lootbox"}, {"choice": "lootbox"}, {"choice": "lootbox"}]}}
            """,
        ["lootboxes"] = """
            {"small": {"id": 1, "dropCards": [{"leagueId": "wood", "money": [{"money": 80, "moneyType": "gold"}]},
              {"leagueId": 12, "cards": [{"rarity": "Rare", "chance": 1, "count": 1}]}]}}
            """,
        ["mobileBankItems"] = """
            {"pile": {"id": 1, "bonusBuy": "gold", "price": {"choice": "external", "rates": [{"rateId": "pile"}, {"rateId": "heap"}]}},
             "coins": {"id": 2, "bonusBuy": "coins", "price": {"choice": "inGame", "money": 10, "moneyType": "gems"}},
             "many": {"id": 3, "bonusBuy": "many", "price": {"choice": "inGame", "money": 27, "moneyType": "gems"}},
             "box": {"id": 4, "bonusBuy": "chest", "behaviour": "choice", "price": {"choice": "inGame", "money": 5, "moneyType": "gems"}}}
            """,
        ["offers"] = """
            {"video": {"id": 101, "duration": 1, "cooldown": 1, "bonusId": "coins", "type": {"choice": "ad"},
                "price": {"choice": "ad"}, "visualType": {"choice": "video"}},
             "daily": {"id": 102, "conditions": [{"conditions": [
                 {"condition": {"choice": "buildNum", "min": 230}},
                 {"condition": {"choice": "registerTime", "mode": {"choice": "elapsed", "diff": 9}}, "invert": true}]}],
               "type": {"choice": "bankDaily"}, "discount": 26, "bonusId": "many",
               "price": {"choice": "inGame", "moneyType": "gems", "money": 20}},
             "guest": {"id": 103, "duration": 9, "cooldown": 7, "type": {"choice": "cooldown"},
                 "visualType": {"choice": "cards"}, "discount": 50, "bonusId": "goose",
               "price": {"choice": "inGame", "money": 20, "moneyType": "gems"}},
             "chain": {"id": 104, "duration": 1, "cooldown": 1, "type": {"choice": "chain", "list": ["step"]}, "visualType": {"choice": "chain"}},
             "step": {"id": 105, "type": {"choice": "limited"}, "noGive": true, "bonusId": "stamps",
               "price": {"choice": "inGame", "money": 0, "moneyType": "gold"}}}
            """,
        ["moneyTypes"] = """
            {"token": {"id": 3, "code": 3, "behaviour": {"choice": "regenerating", "capSkill": "BATLLE_PASS_SCORES_CAP"}},
             "double": {"id": 7, "code": 7}, "gems": {"id": 1, "code": 1}, "gold": {"id": 2, "code": 2},
             "points": {"id": 5, "code": 5}, "keys": {"id": 4, "code": 4, "behaviour": {"choice": "dailyLimit", "limitSkill": "KEYS"}}}
            """,
        ["baseSkills"] = """{"skills": {"KEYS": 10, "BATLLE_PASS_SCORES_CAP": 500}}""",
        ["skills"] = """
            {"keys": {"id": 1, "code": "KEYS"}, "cap": {"id": 2, "code": "BATLLE_PASS_SCORES_CAP"}, "points": {"id": 3, "code": "BATLLE_PASS_SCORES"}}
            """,
        ["cardRarity"] = """{"rare": {"id": 2, "rarity": "Rare", "upgrades": [{}, {}]}}""",
        ["seasonRewards"] = """{"best": {"id": 1, "ratingRewards": [{"placeMin": 1, "placeMax": 1, "bonus": "coins"}, {"placeMin": 2, "placeMax": 9}]}}""",
        ["mailing"] = """{"news": {"id": 1, "type": "news", "date_start": "2026-03-01", "date_end": "2026-04-01"}}""",
        ["cards"] = """{"goose": {"id": 9, "rarity": "Rare", "showInDeck": true}}""",
        ["avatars"] = """{"a": {"id": 1, "isBase": true}}""",
        ["communities"] = """{"yard": {"id": 1, "bonusId": "coins"}, "fair": {"id": 2}}""",
    };

    /// <summary>
    /// A constant, because attributes take nothing else here. It must equal the target of the quest
    /// "two" in Sound, character for character, as three cases replace that whole target by
    /// another.
    /// </summary>
    private const string CardLevel = "\"target\": {\"statisticId\": \"CARD_LEVEL\", \"value\": 3, \"cardId\": \"goose\"}";

    /// <summary>
    /// With this one phase, phases count from 0 to 0, so a quest for phase 1 is reported. A step is
    /// named by its phase and itself, as in "home_deck", which is why "home_dek" gets a suggestion.
    /// With these lessons, "minTutorialPhaseIndex" may be 1 but not 2.
    /// </summary>
    private static readonly TutorialPhaseConf[] Lessons =
    [
        new()
        {
            TechnicalName = "home",
            DialogSequence =
            [
                new() { TechnicalName = "deck" },
                new() { TechnicalName = "take", Properties = { HandTypeScreenButtonSelector = new("Quests", "Take") } },
            ],
        },
    ];

    /// <summary>
    /// PocketMoney is the highest price that passes: "heap" costs exactly 20 and is part of the
    /// sound economy, while "dear" at 21 is reported. "mute" has an English title only, so it fails
    /// for want of the Russian one. Sound doesn't use these last two; the cases put them in place
    /// of "heap".
    /// </summary>
    private static readonly PhoneShop Shop = new()
    {
        PocketMoney = 20,
        Products =
        {
            ["pile"] = new PhoneProduct { Price = 1, Title = { ["en"] = "Pile", ["ru"] = "Куча" } },
            ["heap"] = new PhoneProduct { Price = 20, Title = { ["en"] = "Heap", ["ru"] = "Груда" } },
            ["dear"] = new PhoneProduct { Price = 21, Title = { ["en"] = "Dear", ["ru"] = "Дорого" } },
            ["mute"] = new PhoneProduct { Price = 1, Title = { ["en"] = "Mute" } },
        },
    };

    /// <summary>
    /// This is the ground for the cases below: as the unchanged economy gives no problems, whatever
    /// they find comes from their change. It also means that a new rule in the shared list must be
    /// met by Sound.
    /// </summary>
    [Fact]
    public void A_sound_economy_breaks_no_rule() => Assert.Empty(Check(Sound));

    /// <summary>
    /// Each row names a template, the text to replace, the new text and a part of the expected
    /// message. Rows about room go one past the limit: 11 cards where 10 fit, 4 tasks for 3, 8
    /// stages for 7. Rows about worth do the same: the chest holds 80 gold, worth 8 gems when 100
    /// gold cost 10, so 25 is just above three times that, and 121 is just above three times 40. At
    /// 25 gems instead of 20, the daily offer saves 1 - 25/27, or 7 percent, not 26.
    /// </summary>
    [Theory]
    [InlineData("leagues", "\"rounds\": [{\"startSummons\": 3}, {}]", "\"rounds\": [{\"startSummons\": 3}]", "each of the 2 rounds")]
    [InlineData(
        "leagues", "\"small\", \"rounds\": [{\"startSummons\": 3}", "\"small\", \"rounds\": [{\"startSummons\": 4}",
        "give the same cards and the same time")]
    [InlineData("leagues", "\"rating\": 60", "\"rating\": 100", "lie within the league")]
    [InlineData(
        "quests", "stamps", "gold",
        "A quest's row can't draw this reward, \"money\", only points of the season, double tokens. Put one of these first in the bundle")]
    [InlineData("battlePassSeason", "\"premiumBonus\": 5", "\"premiumBonus\": \"points\"", "The season's pass can't draw")]
    [InlineData("bonuses", "\"cardId\": \"goose\"", "\"rarity\": \"Rare\"", "The ladder of leagues can't draw this reward, \"random card\"")]
    [InlineData("bonuses", ", \"cardId\": \"goose\"", "", "needs a \"cardId\" or a \"rarity\"")]
    [InlineData("baseSkills", "\"KEYS\": 10", "\"KEYS\": 0", "must start KEYS above 0")]
    [InlineData("adventures", "card", "item", "The progress of an event can't draw")]
    [InlineData("challenge", "lootbox", "avatar", "The stage of a challenge can't draw")]
    [InlineData("challenge", "money", "emoji", "The task of a challenge can't draw")]
    [InlineData("challenge", "\"tasks\": [", "\"tasks\": [{\"taskId\": \"better\", \"goal\": 1}, ", "The tutorial leads new players through this stage")]
    [InlineData("challenge", "\"goal\": 1", "\"goal\": 2", "The tutorial leads new players through this stage")]
    [InlineData("challengeTask", "\"value\": 1", "\"value\": 1, \"rarity\": \"Rare\"", "to upgrade any one card")]
    [InlineData("leagues", "\"rating\": 150", "\"rating\": 100", "lie within the league")]
    [InlineData("leagues", "\"ord\": 2", "\"ord\": 3", "counts from 1")]
    [InlineData("leagues", "\"ord\": 2,", "\"ord\": 2, \"cards\": [\"goose\"],", "A league before this one unlocks")]
    [InlineData("leagues", "[\"goose\"]", "[\"goose\", 1, 2, 3, 4, 5, 6, 7, 8, 10, 11]", "only room for 10")]
    [InlineData("leagues", "\"startSummons\": 3", "\"startSummons\": 0", "nobody to place")]
    [InlineData("leagues", "\"endSeasonLootbox\": \"small\", ", "", "names the chest")]
    [InlineData("adventureTasks", "\"money\": 9", "\"money\": 8", "Nobody can get the last reward, at 9: all tasks of the event together give 8")]
    [InlineData("quests", "\"value\": 2", "\"value\": 5", "doesn't say how much is to be done: 5, in digits")]
    [InlineData("gameSettings", "\"startSummons\": 3", "\"startSummons\": 0", "nobody to place")]
    [InlineData("adventureModifiers", "[\"2\"]", "[]", "must fill the places of the description, {0}")]
    [InlineData("adventureModifiers", "true", "false", "must be \"canBeStarting\": here are 0")]
    [InlineData("adventureSettings", "\"minDeckSize\": 1", "\"minDeckSize\": 2", "\"minDeckSize\" is at most 1")]
    [InlineData("adventureSettings", "\"gems\"", "\"gold\"", "Buttons can show a price in gems only")]
    [InlineData("videoSettings", "gold", "gems", "\"pvpVideoRewards\" must be gold")]
    [InlineData("adventureSettings", "\"count\": 8", "\"count\": 9", "more cards than the window has room for, 8")]
    [InlineData("questTypes", "true", "false", "one type of daily quests")]
    [InlineData("bonuses", "\"card\"", "\"lootbox\"", "first element")]
    [InlineData("battlePassSeason", "\"stages\": [", "\"stages\": [{\"index\": 1, \"points\": 10, \"bonus\": 5, \"premiumBonus\": 5}, ", "stages rise")]
    [InlineData("seasonSettings", "02-09", "02-05", "order of the year")]
    [InlineData("seasonSettings", "02-09", "29-06", "order of the year")]
    [InlineData("dailyRewards", "{\"min\": 1, \"max\": 1}, ", "", "cover every league from 1 to 2")]
    [InlineData("quests", "\"id\": 2,", "\"id\": 2, \"type\": \"daily\", \"slotId\": 9,", "draws none for the slot 9")]
    [InlineData("dailyRewards", ", {\"choice\": \"lootbox\"}]", "]", "7 days")]
    [InlineData("lootboxes", "\"leagueId\": 12", "\"leagueId\": 11", "missing: leagues \"iron\"")]
    [InlineData("lootboxes", "\"id\": 1,", "\"id\": 1, \"title\": \"Tin\",", "call it so")]
    [InlineData("offers", "\"video\"}}", "\"cards\"}}", "all three")]
    [InlineData(
        "mobileBankItems", "\"behaviour\": \"choice\"", "\"behaviour\": \"replace\"",
        "\"numberReplacements\" needs every league; missing: leagues \"wood\", leagues \"iron\"")]
    [InlineData("bonuses", "\"money\": 100}}", "\"money\": 100}}, {}, {}, {}, {}", "only room for 4 rewards")]
    [InlineData("bonuses", "\"money\": 100}}", "\"money\": 100}}, {}, {}, {}", "only room for 3 rewards")]
    [InlineData("offers", "103", "3", "either")]
    [InlineData("offers", "\"many\"", "\"stamps\"", "only a card, a chest, gold or gems")]
    [InlineData("offers", "\"many\"", "\"gold\"", "shows one reward")]
    [InlineData("offers", "\"goose\"", "\"coins\"", "a card by name")]
    [InlineData("offers", "\"noGive\": true, ", "", "step of a chain")]
    [InlineData("offers", "\"duration\": 9, ", "", "nobody would ever see it")]
    [InlineData("offers", ", \"bonusId\": \"coins\"", "", "whoever paid would get nothing")]
    [InlineData("offers", "20, \"moneyType\": \"gems\"", "20, \"moneyType\": \"keys\"", "only")]
    [InlineData(
        "offers", "\"duration\": 9,", "\"duration\": 9, \"conditions\": [{\"conditions\": [{\"condition\": {\"choice\": \"league\", \"min\": 9}}]}],",
        "Nobody can meet")]
    [InlineData(
        "offers", "\"duration\": 9,", "\"duration\": 9, \"conditions\": [{\"conditions\": [{\"condition\": {\"choice\": \"registerTime\"}}]}],",
        "Nothing can check")]
    [InlineData(
        "offers", "\"duration\": 9,",
        "\"duration\": 9, \"conditions\": [{\"conditions\": [{\"condition\": {\"choice\": \"registerTime\", "
            + "\"mode\": {\"choice\": \"period\", \"startTs\": \"2026-03-02\", \"endTs\": \"2026-03-01\"}}}]}],",
        "Nobody can meet")]
    [InlineData(
        "mobileBankItems", "\"id\": 1,", "\"id\": 1, \"conditions\": [{\"conditions\": [{\"condition\": {\"choice\": \"buildNum\", \"min\": 5}}]}],",
        "Only the server can check \"buildNum\"")]
    [InlineData("mobileBankItems", "\"bonusBuy\": \"many\"", "\"bonusBuy\": \"many\", \"behaviour\": \"fortune\"", "Only a chest")]
    [InlineData(
        "mobileBankItems", "\"behaviour\": \"choice\"", "\"behaviour\": \"choice\", \"bonusFirstBuy\": \"coins\"",
        "Nobody would get the \"bonusFirstBuy\"")]
    [InlineData("quests", "\"quantity\": 1", "\"quantity\": 2", "Nobody can do this: the most such cards in a deck are 1")]
    [InlineData("quests", "\"value\": 3", "\"value\": 4", "Nobody can do this: such cards end at level 3")]
    [InlineData("quests", CardLevel, "\"type\": \"daily\", \"target\": {\"statisticId\": \"LOGIN_CHAIN\", \"value\": 2}", "(1) another quest takes its place")]
    [InlineData("battlePassSettings", "\"minTutorialPhaseIndex\": 1", "\"minTutorialPhaseIndex\": 2", "is at most 1")]
    [InlineData("quests", CardLevel, "\"target\": {\"statisticId\": \"TUTORIAL\", \"phaseIndex\": 1}", "no phase 1: they count from 0 to 0")]
    [InlineData(
        "quests", CardLevel, "\"target\": {\"statisticId\": \"TUTORIAL\", \"step\": \"home_dek\"}",
        "no step \"home_dek\" (did you mean \"home_deck\"?)")]
    [InlineData("leagues", "\"cards\": [\"goose\"]", "\"cards\": []", "no league unlocks the card 9")]
    [InlineData("offers", "bankDaily", "limited", "Home could hide this")]
    [InlineData("adventures", "\"points\": 9", "\"points\": 4", "rewards rise")]
    [InlineData("adventures", "\"moneyType\": \"points\"", "\"moneyType\": \"gold\"", "players would lose all their ")]
    [InlineData("adventures", "\"num\": 2", "\"num\": 1", "count from 1, in order: here it is 2")]
    [InlineData("adventures", "\"duration\": 20", "\"duration\": 10", "over before this stage opens")]
    [InlineData("adventures", "[\"cook\"]", "[\"cook\", \"cook\", \"cook\", \"cook\"]", "only room for 3 tasks")]
    [InlineData("adventures", "{\"num\": 2}", "{\"num\": 2}, {}, {}, {}, {}, {}, {}", "only room for 7 stages")]
    [InlineData("adventures", "\"progress\": [", "\"progress\": [{}, {}, {}, {}, {}, {}, {}, ", "only room for 8 rewards")]
    [InlineData("battlePassSeason", "\"index\": 1", "\"index\": 2", "here it is 1")]
    [InlineData("battlePassSeason", "\"moneyType\": \"gold\"", "\"moneyType\": \"gems\"", "must be gold")]
    [InlineData("seasonRewards", "\"placeMin\": 2", "\"placeMin\": 1", "follow one another")]
    [InlineData("seasonRewards", "\"placeMin\": 2", "\"placeMin\": 3", "without a gap: \"placeMin\" is 2")]
    [InlineData("seasonRewards", "\"placeMax\": 9", "\"placeMax\": 1", "follow one another")]
    [InlineData(
        "mailing", "\"type\": \"news\",", "\"type\": \"news\", \"bonusLog\": [{\"choice\": \"skill\", \"skill\": \"KEYS\"}],",
        "A letter can't draw this reward, \"skill\"")]
    [InlineData("communities", "coins", "goose", "if there is money in it")]
    [InlineData("mailing", "2026-04-01", "2025-04-01", "later \"date_end\"")]
    [InlineData("lootboxes", "\"chance\": 1", "\"chance\": 0.3", "may be empty")]
    [InlineData("bonuses", "\"coins\": {\"id\": 9,", "\"coins\": {\"id\": 9, \"behaviour\": \"weight\",", "a weight above 0")]
    [InlineData("offers", ", \"cooldown\": 7", "", "comes back the moment it ends")]
    [InlineData("offers", "\"money\": 20}", "\"money\": 25}", "but it is 7")]
    [InlineData("offers", "\"money\": 20}", "\"money\": 40}", "The bank sells the same for 27 gems")]
    [InlineData("offers", "\"gems\", \"money\": 20}", "\"gold\", \"money\": 200}", "In league 1 this gives back 300 of the 200")]
    [InlineData("leagues", "\"cards\": [\"goose\"]", "\"cards\": []", "don't have such cards yet")]
    [InlineData("mobileBankItems", "\"rateId\": \"pile\"", "\"rateId\": \"pill\"", "no product \"pill\" (did you mean \"pile\"?)")]
    [InlineData("mobileBankItems", "\"rateId\": \"heap\"", "\"rateId\": \"dear\"", "The store asks 21 for \"dear\"")]
    [InlineData("mobileBankItems", "\"rateId\": \"heap\"", "\"rateId\": \"mute\"", "a title in each language")]
    [InlineData("mobileBankItems", "\"money\": 10", "\"money\": 0", "it can't be free")]
    [InlineData("offers", "\"money\": 20,", "\"money\": 0,", "What is free has no \"discount\"")]
    [InlineData("mobileBankItems", "27", "33", "no more for each piece")]
    [InlineData("mobileBankItems", "\"money\": 5", "\"money\": 25", "This costs 25 gems, but what it holds is worth 8 in its lowest league")]
    [InlineData("offers", "\"money\": 20,", "\"money\": 121,", "This costs 121 gems, but what it holds is worth 40 in its lowest league")]
    [InlineData(
        "mobileBankItems", "\"behaviour\": \"choice\", \"price\": {\"choice\": \"inGame\"",
        "\"behaviour\": \"choice\", \"price\": {\"choice\": \"external\"", "opened in steps")]
    [InlineData("moneyTypes", "dailyLimit", "static", "Keys have")]
    [InlineData("moneyTypes", "SCORES_CAP", "SCORES", "The token is")]
    [InlineData("avatars", "true", "false", "everybody starts with it")]
    [InlineData("adventureTasks", "\"stages\": [", "\"stages\": [{\"index\": 1}, ", "here \"index\" is 2")]
    [InlineData("bonuses", "\"value\": 5, ", "", "needs a \"value\"")]
    [InlineData("bonuses", "\"value\": 5, \"func\": \"add\"", "\"func\": \"set\"", "needs a \"value\"")]
    public void A_careless_change_to_the_economy_is_reported(string template, string before, string after, string message)
    {
        // Replace leaves the text as it is when it finds nothing. This check makes a row that no
        // longer fits Sound fail here, with a clear cause, and not as a missing message.
        Assert.Contains(before, Sound[template]);
        // The copy keeps the shared Sound unchanged for the other cases. Replace changes each
        // place where the text occurs, which rows must allow for: "startSummons" goes to 0 in both
        // leagues at once, so they still agree with one another, and both rewards of the event's
        // progress turn from "card" to "item".
        var changed = new Dictionary<string, string>(Sound) { [template] = Sound[template].Replace(before, after) };
        // One matching problem is enough, because a change may break several rules. If no league
        // unlocks the goose, for example, one row expects the message about the card 9 and another
        // the one about players who don't have such cards yet, from the same change.
        Assert.Contains(Check(changed), problem => problem.Message.Contains(message));
    }

    /// <summary>
    /// Prices in the bank and in offers are weighed against each other, so doubling them together
    /// keeps their ratios: the daily offer costs 40 instead of 54 gems, which is still 26 percent
    /// off. The five goose cards are the exception, since their worth of 40 gems doesn't come from
    /// these prices.
    /// </summary>
    [Fact]
    public void If_all_prices_are_doubled_only_the_discounts_are_reported()
    {
        var dear = new Dictionary<string, string>(Sound);
        foreach (var template in (string[])["mobileBankItems", "offers"])
        {
            // The lookbehind keeps the key and replaces only the digits. The closing quote in it
            // keeps "moneyType" out, and a price of 0 stays 0, so the free step of the chain stays
            // free. The gold inside the bundles is in another template and isn't doubled.
            dear[template] = Regex.Replace(Sound[template], "(?<=\"money\": )\\d+", static price => $"{2 * int.Parse(price.Value)}");
        }

        // Single also proves that nothing else is reported. The offer "guest" now costs 40 gems
        // for cards worth 40, so its discount is 1 - 40/40, or 0.
        Assert.Contains("\"discount\" says 50, but it is 0", Assert.Single(Check(dear)).Message);
        // Once the discount says 0, the doubled economy must be as sound as the first one.
        dear["offers"] = dear["offers"].Replace("\"discount\": 50", "\"discount\": 0");
        Assert.Empty(Check(dear));
    }

    /// <summary>
    /// All goods in these cases cost 100 gold. Players who don't need a rare card get 8 gold for it.
    /// </summary>
    [Theory]
    [InlineData("""{"data": {"choice": "lootbox", "lootboxId": "small"}}""", "each", 2, "In league 2 this gives back 128")]
    [InlineData("""{"data": {"choice": "lootbox", "lootboxId": "small"}}""", "each", 1, null)]
    [InlineData("""{"data": {"choice": "bonus", "bonus": "chest", "count": 2}}""", "each", 1, "In league 1 this gives back 160")]
    [InlineData(
        """{"chance": 1, "data": {"choice": "bonus", "bonus": "many"}}, {"chance": 2, "data": {"choice": "card", "rarity": "Rare"}}""",
        "weight", 1, "gives back 100")]
    [InlineData(
        """{"chance": 1, "data": {"choice": "bonus", "bonus": "many"}}, {"chance": 3, "data": {"choice": "card", "rarity": "Rare"}}""",
        "weight", 1, null)]
    [InlineData("""{"chance": 50, "data": {"choice": "bonus", "bonus": "many"}}""", "chance", 1, "gives back 150")]
    [InlineData("""{"data": {"choice": "money", "money": 100, "moneyType": "gems"}}""", "each", 2, null)]
    [InlineData("""{"data": {"choice": "card", "cardId": "goose", "count": 13}}""", "each", 1, "In league 1 this gives back 104")]
    public void Goods_that_give_back_their_price_in_a_league_that_can_buy_them_are_reported(string elements, string behaviour, int lastLeague, string? message)
    {
        // The goods "sold" are open to leagues 1 to lastLeague. The chest gives 80 gold in league
        // 1, and in league 2 now 120 and a rare card, which makes 128, so the same chest is
        // reported only if league 2 can buy it. Two chests give 160 in league 1. With weights, 300
        // gold at 1 of 3 is 100 on average, which already counts as giving back the price, but at
        // 1 of 4 it is 75. A chance of 50 gives 150, and 13 cards at 8 give 104. Gems aren't
        // counted as gold given back.
        var changed = new Dictionary<string, string>(Sound)
        {
            ["lootboxes"] = Sound["lootboxes"].Replace("\"leagueId\": 12,", "\"leagueId\": 12, \"money\": [{\"money\": 120, \"moneyType\": \"gold\"}],"),
            ["bonuses"] = Sound["bonuses"].Replace(
                "{\"gold\":", $$"""{"sold": {"id": 20, "behaviour": "{{behaviour}}", "elements": [{{elements}}]}, "gold":"""),
            ["mobileBankItems"] = Sound["mobileBankItems"].Replace("{\"pile\":", $$$"""
                {"sold": {"id": 20, "bonusBuy": "sold", "price": {"choice": "inGame", "money": 100, "moneyType": "gold"},
                  "conditions": [{"conditions": [{"condition": {"choice": "league", "min": 1, "max": {{{lastLeague}}}}}]}]}, "pile":
                """),
        };
        // The added goods may break other rules as well, so only the problems about giving back
        // the price are kept.
        var found = Check(changed).Select(static problem => problem.Message).Where(static text => text.Contains("gives back")).ToList();
        // A null message means goods that must pass; the others must be reported exactly once.
        Assert.Equal(message == null ? 0 : 1, found.Count);
        // For goods that pass, the list is empty here and the null message is never used.
        Assert.All(found, text => Assert.Contains(message!, text));
    }

    /// <summary>
    /// Each difficulty needs a bot for each of its battles. A run stays at the highest difficulty until it ends.
    /// Players of the lowest league meet no bots of higher ones. In these cases, the easy difficulty has three bots.
    /// </summary>
    [Theory]
    [InlineData(9, 3, "iron", "3, 6")]
    [InlineData(4, 3, "iron", "3, 1")]
    [InlineData(3, 3, "iron", "3")]
    [InlineData(9, 3, "wood", "6")]
    public void A_difficulty_with_too_few_bots_for_its_battles_is_reported(int battles, int step, string league, string needed)
    {
        // The level rises after the given step, so with 9 battles and a step of 3 the easy level
        // takes 3 and the hard one the other 6. With 4 battles the hard level gets 1, and with 3
        // it is never reached. The three easy bots serve the lowest league only if they belong to
        // "wood": if they are of "iron", the 3 easy battles are reported as well. BattleRules runs
        // alone, so these templates needn't form a whole economy.
        var found = Check(
            new()
            {
                ["adventureSettings"] = $$"""{"maxMatches": {{battles}}, "incDifficultyAfterMatches": {{step}}}""",
                ["adventureDifficulty"] = """{"easy": {"id": 1, "level": 0}, "hard": {"id": 2, "level": 1}}""",
                ["leagues"] = """{"wood": {"id": 11, "rating": 100}, "iron": {"id": 12, "rating": 200}}""",
                ["bots"] = $"{{{string.Join(',', Enumerable.Range(1, 3).Select(id =>
                    $$$"""  "bot{{{id}}}": {"id": {{{id}}}, "type": {"choice": "adventure", "league": "{{{league}}}", "difficulty": "easy"}}"""))}}}",
            },
            BattleRules.Check);
        var messages = found.Select(static problem => problem.Message).Where(static text => text.Contains("a run may need"));
        // Takes the number between "may need " and the next comma, and compares the numbers in the
        // order of the reports, easy before hard.
        Assert.Equal(needed.Split(", "), messages.Select(static text => text.Split("may need ")[1].Split(',')[0]));
    }

    /// <summary>
    /// The server sends some letters by itself, and takes their texts from templates. If a template were missing, the
    /// player would never get the letter's rewards.
    /// </summary>
    [Fact]
    public void A_missing_template_of_a_letter_that_the_server_sends_by_itself_is_reported()
    {
        // The values are taken from the enum, so a letter added to Letters is tested without a
        // change here.
        var letters = Enum.GetValues<Letters>();
        // With a template for each letter nothing is reported, which shows that the problems below
        // come from what is left out.
        Assert.Empty(Find(letters, "template"));
        // Leaves out one letter at a time. Single makes sure that the other letters cause no
        // problem, and the number of the missing one must appear in the message as its id.
        Assert.All(
            letters, missing => Assert.Contains(
                $"the id \"{(int)missing}\"", Assert.Single(Find(letters.Where(letter => letter != missing), "template")).Message));
        // The right id isn't enough: a record of the type "news" doesn't serve as a template, so
        // each letter is reported.
        Assert.Equal(letters.Length, Find(letters, "news").Count);

        // Builds a mailing template with one record for each given letter and runs NameRules
        // alone, which isn't in the shared list of rules.
        static List<Problem> Find(IEnumerable<Letters> there, string type)
        {
            var records = there.Select(letter => $$"""  "{{letter}}": {"id": {{(int)letter}}, "type": "{{type}}"}""");
            // In this string, doubled braces write one brace and the inner pair holds the
            // expression, so the records end up in one JSON object, which is empty if there are
            // none.
            return Check(new() { ["mailing"] = $"{{{string.Join(',', records)}}}" }, NameRules.Check);
        }
    }

    /// <summary>
    /// A call with the files alone binds to this overload and not to the one with an empty list of
    /// rules, since C# prefers a method that needs no expansion of params. CheckProducts and
    /// CheckTutorial take a store or lessons in place of the storage, so lambdas fit them to the
    /// shape of the other rules. A rule added here is run on Sound and its altered copies.
    /// </summary>
    private static List<Problem> Check(Dictionary<string, string> files) => Check(
        files, BattleRules.Check, LeagueRules.Check, ConditionRules.Check, QuestRules.Check, EconomyRules.Check, RewardRules.Check,
        ShopRules.Check, static (_, report) => ShopRules.CheckProducts(Shop, report), PriceRules.Check,
        static (_, report) => QuestRules.CheckTutorial(Lessons, report));

    /// <summary>
    /// Returns only what the given rules report. The files pass from text to nodes, to a source,
    /// and through the compiler to a storage, so each step needs the one before. A test can pass
    /// just the templates that its rules need.
    /// </summary>
    internal static List<Problem> Check(Dictionary<string, string> files, params ReadOnlySpan<Action<Storage, RuleReport>> rules)
    {
        // The files may contain other faults, which the compiler reports. They are ignored, because only the rules are
        // tested here.
        var compiler = new ContentCompiler();
        // Faults of reading go to the compiler's own list, which isn't returned. A fault in the
        // JSON of a test may therefore show only as a missing or surprising problem from the
        // rules.
        var nodes = files.ToDictionary(file => file.Key, file => SourceReader.Read(file.Key, file.Value, compiler.Problems));
        var source = ContentSource.From(nodes, compiler.Problems);
        compiler.Compile(source);
        var problems = new Problems();
        // Load is given only a language and no source, so it depends on Compile having run on the
        // same compiler before.
        var storage = compiler.Load("en");
        var report = new RuleReport(new RecordTree(storage, source), source, problems);
        // The rules share one report, so their problems add up in one list, and a rule that
        // reports problems doesn't keep the next one from running. An exception from a rule ends
        // the test.
        foreach (var rule in rules)
        {
            rule(storage, report);
        }

        return problems.All;
    }
}
