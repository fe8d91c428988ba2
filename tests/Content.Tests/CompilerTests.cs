/*
 * Checks the compiler that turns authors' templates, written as JSON with comments, into the
 * game's records, and above all the problems that it reports. Many tests hand template texts to
 * the helper Compile, which reads them in memory and returns the compiler; they then look at
 * Problems, at the records from Load or at Packed. Others write files into a temporary folder,
 * because asset paths, missing files and the finished package depend on the disk. The fragments
 * Title, Card, Conf and Upgrade fill in what a record needs besides the value under test.
 */
using Kesh.Content.Compiler;
using Kesh.Content.Compiler.Packing;
using Kesh.Content.Compiler.Source;
using Kesh.Content.Records;

namespace Kesh.Content.Tests;

public class CompilerTests
{
    /// <summary>
    /// Texts for players need both languages, or the compiler reports the missing one. The raw
    /// string has no line break at its start or end, so inserting it leaves the line numbers of a
    /// case unchanged.
    /// </summary>
    private const string Title = """
        "title": {"en": "One", "ru": "Один"}
        """;

    private const string Card = """
        "prefab": "units/knight", "attackType": {"choice": "none"},
        "hp": 300, "subunitsNumber": 1, "attackCooldown": 1, "attackDistance": 1, "attackLines": 1, "technicalName": "knight",
        "lines": [{"line": "first"}, {"line": "second"}, {"line": "third"}, {"line": "fourth"}]
        """;

    private const string Conf = """
        "conf": {"trigger": {"choice": "onDeath"}}
        """;

    /// <summary>
    /// The braces are part of the text, unlike in the other fragments, because an upgrade is an
    /// element of a list. A list with this one element makes 1 the highest level, which is why a
    /// startLevel of 3 is a fault.
    /// </summary>
    private const string Upgrade = """
        {"cardCost": 2, "money": 20, "extraHp": 8, "extraDamage": 8}
        """;

    /// <summary>Each case has a template, its faulty text, the line of the fault and a part of the message.</summary>
    public static TheoryData<string, string, int, string> Faults => new()
    {
        { "cards", "{\n \"knight\": {\"id\": 1,\n \"speeed\": 2}}", 3, "Cards has no key \"speeed\" (did you mean \"speed\"?)" },
        { "cards", "{\"knight\": {\"id\": 1,\n \"hp\": \"many\"}}", 2, "\"hp\" is a whole number, not \"many\"" },
        { "cards", "{\"knight\": {\"id\": 1, \"hp\": 1.5}}", 1, "is a whole number, not 1.5" },
        { "cards", "{\"knight\": {\"hp\": 1},\n \"old\": {\"id\": 7}}", 1, "needs an \"id\", a whole number from 1: 8 is free" },
        { "cards", "{\"a\": {\"id\": 1},\n \"b\": {\"id\": 1}}", 2, "The id 1 belongs to \"a\" already: 2 is free" },
        { "cards", "{\"a\": {\"id\": 1, \"talents\": {\"1\": 2}}}", 1, "\"talents\" is a list" },
        { "cards", "{\"a\": {\"id\": 1, \"talents\": [7]}}", 1, "There is no 7 in cardTalents" },
        { "cards", "{\"a\": {\"id\": 1, \"rarity\": \"Rare\"}}", 1, "No record of cardRarity has the rarity \"Rare\"" },
        { "baseSkills", "{\"skills\": {\n\"LUCK\": 1}}", 2, "No record of skills has the code \"LUCK\"" },
        { "cards", "{\"a\": {\"id\": 1, \"title\": \"Knight\"}}", 1, "Players read \"title\"" },
        { "cards", "{\"a\": {\"id\": 1, \"title\": {\"en\": \"Knight\"}}}", 1, "lacks the language \"ru\"" },
        { "cards", "{\"a\": {\"id\": 1, \"attackType\": {\"choice\": \"mele\"}}}", 1, "no kind \"mele\" (did you mean \"melee\"?)" },
        { "cards", "{\"a\": {\"id\": 1, \"attackType\": {\"damage\": 3}}}", 1, "\"choice\" must say which kind" },
        { "cards", "{\"a\": {\"id\": 1, \"attackType\": {\"choice\": \"melee\", \"cardBullet\": 3}}}", 1, "has no key \"cardBullet\"" },
        { "cards", "{\"a\": {\"id\": 1, \"lines\": [{\"line\": \"First\"}]}}", 1, "(did you mean \"first\"?)" },
        { "cards", "{\n\"a\": {\"id\": 1,, }}", 2, "no valid JSON" },
        { "cards", "{\n\"a\": {\"id\": 1, " + Card + ", \"attackType\": {\"choice\": \"bullet\"}, \"attackLines\": 0}}", 4, "stands here twice" },
        { "cards", "{\n\"a\": {\"id\": 1, " + Title + ", " + Card.Replace("first", "second") + "}}", 2, "\"lines\" must name 4 different rows" },
        { "cardz", "{}", 1, "no template \"cardz\" (did you mean \"cards\"?)" },
        { "cardBuff", "{\"a\": {\"id\": 1, \"conf\": {\"effects\": []}}}", 1, "needs \"deactivation\"" },
        { "cardBuff", Buff("{\"choice\": \"speedModifier\"}"), 1, "needs \"modifier\"" },
        { "cardBuff", Buff("{\"choice\": \"setAttackSpeed\"}"), 1, "needs \"attackCooldown\"" },
        { "cardBuff", Buff("{\"choice\": \"paramValuesModifier\", \"items\": [{\"paramType\": 77}]}"), 1, "\"paramType\" is one of" },
        { "cardBuff", Buff("{\"choice\": \"disableChannel\", \"channels\": [{\"channel\": \"77\"}]}"), 1, "\"channel\" is one of" },
        { "offers", "{\"gift\": {\"id\": 1}}", 1, "Offers needs \"price\"" },
        { "cardBuff", Buff("{\"choice\": \"damageImpact\"}"), 1, "sums up to 0 kills" },
        { "cardBuff", Buff("{\"choice\": \"damageImpact\", \"levelMod\": 5}"), 1, "sums up to 0 kills" },
        { "cardBuff", Buff("{\"choice\": \"teleportImpact\", \"selectType\": {\"choice\": \"Absolute\"}}"), 1, "needs \"cells\"" },
        { "cardBuff", Buff("{\"choice\": \"resurrectOnDeath\"}"), 1, "needs \"hpPercent\"" },
        { "cardTalents", "{\"a\": {\"id\": 1, \"castApplyDelay\": 2, \"castDuration\": 1, " + Title + ", " + Conf + "}}", 1, "would never be cast" },
        { "cardTalents", "{\"a\": {\"id\": 1, \"conf\": {\"targetFilter\": {\"choice\": \"Near\"}}}}", 1, "needs \"distance\"" },
        { "cardTalents",
            "{\"a\": {\"id\": 1, \"description\": \"{0}\", " + Title + ", " + Conf + ", \"formuls\": [{\"name\": \"0\", \"formula\": \"hp / 8\"}]}}",
            1, "whole numbers only" },
        { "cardStats", "{\"a\": {\"id\": 1, \"icon\": \"i\", \"formula\": \"hp + cards.7.hp\"}}", 1, "cards.7.hp leads to nothing" },
        { "cardStats", "{\"a\": {\"id\": 1, \"icon\": \"i\", \"formula\": \"hp + (\"}}", 1, "can't be calculated" },
        { "adventureModifiers",
            "{\"a\": {\"id\": 1, " + Title + ", \"icon\": \"i\", \"ranks\": [{\"rank\": 1, \"talents\": []}]}}",
            1, "\"talents\" must not be empty" },

        // The content of the next cases wouldn't work in the game or would never be seen by a player.
        { "cards",
            "{\n\"a\": {\"id\": 1, " + Title + ", " + Card.Replace("\"none\"", "\"melee\", \"damage\": 5") + ", \"attackDelay\": 1.1}}",
            2, "the next blow begins before any hits" },
        { "cards",
            "{\n\"a\": {\"id\": 1, " + Title + ", " + Card.Replace("\"subunitsNumber\": 1", "\"subunitsNumber\": 3") + "}}",
            2, "each number of figures, from 1 to 3" },
        { "cards", "{\"a\": {\"id\": 1, \"attackType\": {\"choice\": \"melee\"}}}", 1, "needs \"damage\"" },
        { "cardTalents", "{\n\"a\": {\"id\": 1, \"description\": \"{0}\", " + Title + ", " + Conf + "}}", 2, "missing: {0}" },
        { "adventures", "{\"a\": {\"id\": 1, \"stages\": [{\"num\": 1,\n \"tasks\": [3, 3]}]}}", 2, "3 stands in \"tasks\" twice" },
        { "cardTalents", "{\n\"a\": {\"id\": 1, " + Title + ", " + Conf + "}}", 2, "Nobody would ever meet this: a card among its \"talents\"" },

        // In the next cases, values are missing, outside their range or in the wrong form.
        { "cards", "{\"a\": {\"id\": 1}}", 1, "Cards needs \"title\"" },
        { "cards", "{\"a\": {\"id\": 1}}", 1, "Cards needs \"prefab\"" },
        { "cards", "{\"a\": {\"id\": 1}}", 1, "Cards needs \"hp\"" },
        { "cards", "{\"a\": {\"id\": 1,\n \"hp\": 0}}", 2, "\"hp\" is above 0, not 0" },
        { "cards", "{\"a\": {\"id\": 1,\n \"buffFactor\": 20}}", 2, "\"buffFactor\" is 0 at least and 1 at most, not 20" },
        { "cards", "{\"a\": {\"id\": 1,\n \"attackType\": {\"choice\": \"bullet\", \"damage\": 4}}}", 2, "needs \"cardBullet\"" },
        { "lootboxes", "{\"a\": {\"id\": 1, \"dropCards\": [{\"cards\": [\n{\"chance\": 30}]}]}}", 2, "\"chance\" is above 0 and 1 at most, not 30" },
        { "mobileBankItems", "{\"a\": {\"id\": 1,\n \"price\": {\"choice\": \"inGame\", \"money\": 40}}}", 2, "needs \"moneyType\"" },
        { "seasonSettings", "{\"schedule\": [{\n\"dateTime\": \"2026-03-01 12:00\"}]}", 2, "of the form dd-MM HH:mm:ss, such as \"31-03 12:00:00\"" },
        { "gameSettings", "{\n\"rollWeightDivider\": 0}", 2, "\"rollWeightDivider\" is 1 at least, not 0" },
        { "gameSettings", "{}", 1, "needs \"battleCollapseLimit\"" },
        { "cards",
            "{\"a\": {\"id\": 1, \"title\": {\"en\": \"{0} of {1}\",\n \"ru\": \"{0}\"}}}",
            2, "The \"ru\" text has the places {0}, the \"en\" one {0}, {1}" },
        { "cards", "{\"a\": {\"id\": 1, \"title\": {\"en\": \"{0}\",\n \"ru\": \"{0\"}}}", 2, "A brace stands alone" },
        { "cards", "{\"a\": {\"id\": 1, \"title\":\n {\"en\": \" \", \"ru\": \"A\"}}}", 2, "lacks the language \"en\"" },
        { "cards", "{\"a\": {\"id\": 1, \"title\": {\"en\": \"3 pans\",\n \"ru\": \"5 сковород\"}}}", 2, "The \"ru\" text says 5, the \"en\" one 3" },
        { "cards", "{\"a\": {\"id\": 1, \"title\": {\"en\": \"Pan\",\n \"ru\": \"Pan\"}}}", 2, "translate it" },
        { "cards", "{\n\"\": {\"id\": 1}}", 2, "A key must not be empty" },
        { "bonuses", "{\"a\": {\"id\": 1,\n \"elements\": []}}", 2, "\"elements\" must not be empty" },
        { "questTypes", "{\"a\": {\"id\": 1,\n \"resetDays\": 128}}", 2, "127 at most" },
        { "questTypes", "{\"a\": {\"id\": 1, \"slotMax\": {\n\"1\": 0}}}", 2, "\"slotMax\" is 1 at least, not 0" },
        { "quests", "{\"a\": {\"id\": 1}}", 1, "Quest needs \"description\"" },
        { "mailing", "{\"a\": {\"id\": 1}}", 1, "Mailing needs \"ttl\"" },
        { "questSettings", "{\n\"resetMinutes\": 1440}", 2, "1439 at most" },
        { "settings", "{\n\"accountDeletionTime\": -5}", 2, "\"accountDeletionTime\" is 1 at least, not -5" },
        { "offersSettings", "{\n\"resetAdCooldown\": -1}", 2, "\"resetAdCooldown\" is 0 at least, not -1" },
        { "avatars", "{\"a\": {\"id\": 1,\n \"duration\": -1}}", 2, "\"duration\" is 0 at least, not -1" },
        { "baseSkills", "{\"skills\": {\n\"BATLLE_PASS_PREMIUM\": -1}}", 2, "\"skills\" is 0 at least, not -1" },
        { "adventureSettings", "{\n\"startDeckCount\": 4}", 2, "\"startDeckCount\" is 1 at least and 3 at most, not 4" },
        { "adventureSettings", "{\n\"startDeckCardsCount\": 9}", 2, "\"startDeckCardsCount\" is 1 at least and 8 at most, not 9" },
        { "adventureSettings", "{\n\"modifiersCount\": 4}", 2, "\"modifiersCount\" is 1 at least and 3 at most, not 4" },
        { "adventureSettings", "{\n\"countLifes\": 5}", 2, "\"countLifes\" is 1 at least and 4 at most, not 5" },
        { "gameSettings", "{\n\"winRoundsCount\": 5}", 2, "\"winRoundsCount\" is 1 at least and 4 at most, not 5" },
        { "gameSettings", "{\n\"cardInfoLongTapDelay\": 0}", 2, "\"cardInfoLongTapDelay\" is above 0, not 0" },
        { "gameSettings", "{\n\"rttTreshold\": 0}", 2, "\"rttTreshold\" is above 0, not 0" },
        { "uiSettings", "{\n\"maxSwipeHorizontalOffset\": 0}", 2, "\"maxSwipeHorizontalOffset\" is above 0, not 0" },
        { "cardRarity",
            "{\n\"a\": {\"id\": 1, \"rarity\": \"Rare\", \"startLevel\": 3, \"upgrades\": [" + Upgrade + "], " + Title + "}}",
            2, "above the highest level, 1" },
        { "cardRarity", "{\"a\": {\"id\": 1, \"upgrades\": [\n{\"cardCost\": 2, \"money\": 0}]}}", 2, "\"money\" is 1 at least, not 0" },
        { "cardRarity", "{\"a\": {\"id\": 1, \"upgrades\": [\n{\"cardCost\": 0, \"money\": 5}]}}", 2, "\"cardCost\" is 1 at least, not 0" },
        { "moneyTypes", "{\"a\": {\"id\": 1, \"iconPile\": \"\",\n \"bubbleIcon\": \"\"}}", 2, "\"bubbleIcon\" must not be empty" },
        { "moneyTypes", "{\"a\": {\"id\": 1}}", 1, "needs \"iconPile\"" },
        { "cardStats", "{\"a\": {\"id\": 1}}", 1, "needs \"icon\"" },
        { "seasonRewards", "{\"a\": {\"id\": 1, \"ratingRewards\": [\n{\"placeMin\": 1}]}}", 2, "needs \"chest\"" },
        { "quests", "{\"a\": {\"id\": 1,\n \"target\": {\"statisticId\": \"ADVENTURE_MODIFIERS\", \"value\": 1}}}", 2, "needs \"objectId\"" },
        { "quests", "{\"a\": {\"id\": 1,\n \"target\": {\"statisticId\": \"BREAK_LINES\", \"value\": 1}}}", 2, "needs \"objectId\"" },
    };

    /// <summary>
    /// Some faults come from two values together: Card has an attackCooldown of 1, so an
    /// attackDelay of 1.1 lasts beyond it, and a castApplyDelay of 2 exceeds a castDuration of 1.
    /// The id that a message proposes follows the highest one in use: beside a record with the id
    /// 7, it names 8 as free, not 1.
    /// </summary>
    [Theory, MemberData(nameof(Faults))]
    public void A_fault_is_reported_with_its_line(string template, string text, int line, string message)
    {
        var compiler = Compile(new() { [template] = text });
        // Other problems are allowed beside the expected one, because many texts leave out more
        // than one key. The card with nothing but the id 1 stands in three cases, for the reports
        // on "title", "prefab" and "hp".
        Assert.Contains(compiler.Problems.All, problem => problem.Line == line && problem.Message.Contains(message));
    }

    [Fact]
    public void A_reference_to_a_new_record_without_an_id_is_not_reported_as_wrong()
    {
        // The group "blow" exists but has no id yet, which is a problem of its own. The talent's
        // reference to it must not add a second, misleading one.
        var compiler = Compile(new()
        {
            ["cardTalents"] = """{"a": {"id": 1, "group": "blow"}}""",
            ["talentGroup"] = """{"blow": {}}""",
        });
        Assert.DoesNotContain(compiler.Problems.All, static problem => problem.Message.Contains("There is no blow"));
    }

    /// <summary>
    /// The second argument is the end of the expected message, or null for a trigger that is
    /// allowed. For "byCooldown" the whole message is: Units never cast attached talents with the
    /// trigger "byCooldown".
    /// </summary>
    [Theory]
    [InlineData("{\"choice\": \"byCooldown\", \"delay\": 1}", "\"byCooldown\"")]
    [InlineData("{\"choice\": \"onCollision\", \"radius\": 1}", "\"onCollision\", unless their own card has a talent with this trigger, too")]
    [InlineData("{\"choice\": \"onDeath\"}", null)]
    public void Attached_talents_that_units_would_never_cast_are_reported(string trigger, string? ending)
    {
        var compiler = Compile(new()
        {
            ["cardTalents"] = "{\"a\": {\"id\": 1, " + Title + ", \"conf\": {\"trigger\": " + trigger + "}}}",
            ["cardBuff"] = Buff("{\"choice\": \"attachTalents\", \"talents\": [\"a\"]}"),
        });
        // Messages on other subjects are filtered out first. The comparison of lists then demands
        // exactly one message, or none if the trigger is allowed.
        Assert.Equal(
            ending == null ? [] : [$"Units never cast attached talents with the trigger {ending}"],
            compiler.Problems.All.Select(static problem => problem.Message).Where(static message => message.Contains("attached talents")));
    }

    [Theory]
    [InlineData(2, "There is no blow in talentGroup; there are group1, group2")]
    [InlineData(61, "There is no blow in talentGroup")]
    public void A_missing_record_is_reported_with_the_names_that_exist_unless_they_are_too_many(int count, string message)
    {
        // With two dollar signs, {{id}} is the inserted value and single braces are text, so that
        // 1 gives "group1": {"id": 1}. In the normal string below, {{ is one brace of the text,
        // and the third brace begins the inserted value.
        var groups = Enumerable.Range(1, count).Select(id => $$"""
            "group{{id}}": {"id": {{id}}}
            """);
        var compiler = Compile(new()
        {
            ["cardTalents"] = """{"a": {"id": 1, "group": "blow"}}""",
            ["talentGroup"] = $"{{{string.Join(",", groups)}}}",
        });
        // The whole message is compared, not a part. Otherwise the case with 61 groups would pass
        // even if their names followed.
        Assert.Contains(compiler.Problems.All, problem => problem.Message == message);
    }

    [Fact]
    public void Valid_content_is_compiled_into_records_in_each_language()
    {
        // This content must be free of problems as a whole, so its pieces depend on each other.
        // The card names both talents, because the compiler reports a talent that nobody would
        // meet. The attackDelay of 1 equals the attackCooldown in Card, which is still allowed. In
        // the descriptions, 1,000 and 1000 count as the same number, while different numbers in
        // the two languages would be a fault.
        var compiler = Compile(new()
        {
            ["cards"] = """
                {
                  // Names stand for ids.
                  "knight": { "id": 12, "title": { "en": "Knight", "ru": "Рыцарь" }, "talents": ["stun", 2], "rarity": "Rare",
                    "description": { "en": "Strikes 1,000 times", "ru": "Бьёт 1000 раз" }, "attackDelay": 1,
                """ + Card.Replace("\"none\"", "\"melee\", \"damage\": 5") + "}, }",
            ["emoji"] = """
                {"old": {"id": 1, "path": "emoji/laugh", "title": {"en": "OK <sprite name=key>", "ru": "OK <sprite name=key>"} } }
                """,
            ["cardTalents"] = $$"""
                {"stun": {"id": 5, {{Title}}, "conf": {"trigger": {"choice": "onDeath"}, "targetSort": {"choice": "Shuffle"}, "targetBuffs": ["rest"] } },
                    "heal": {"like": "stun", "id": 2} }
                """,
            // Random choices are allowed in a fight, because all players' games draw the same random numbers.
            ["cardBuff"] = Buff("{\"choice\": \"teleportImpact\", \"selectType\": {\"choice\": \"Random\"}}").Replace("\"a\"", "\"rest\""),
            ["cardRarity"] = $$"""
                {"common": {"id": 1, "rarity": "Common", {{Title}}, "upgrades": [{{Upgrade}}]},
                 "rare": {"id": 2, "rarity": "Rare", {{Title}}, "upgrades": [{{Upgrade}}]},
                 "epic": {"id": 3, "rarity": "Epic", {{Title}}, "upgrades": [{{Upgrade}}]},
                 "legend": {"id": 4, "rarity": "Legend", {{Title}}, "upgrades": [{{Upgrade}}] } }
                """,
        });

        Assert.Empty(compiler.Problems.All);
        var (english, russian) = (compiler.Load("en").Cards[12], compiler.Load("ru").Cards[12]);
        Assert.Equal(("Knight", "Рыцарь", 300), (english.Title, russian.Title, russian.Hp));
        // "stun" has become its id 5, and the number 2 leads to "heal", which copies "stun" but
        // has an id of its own. The order of the list is kept.
        Assert.Equal([5, 2], english.Talents.Select(talent => talent!.Id));
        Assert.Equal("Rare", english.Rarity?.Rarity);
        Assert.Equal("Бьёт 1\u00a0000 раз", russian.Description);
    }

    /// <summary>
    /// An underscore in an expected text becomes a no-break space, which would be hard to tell from
    /// a normal one here. The third text must stay as it is: it has numbers in a place in braces,
    /// in a tag, joined to letters, behind a decimal point, with four digits after a comma and with
    /// zeros in front, and 999 is too short for a separator.
    /// </summary>
    [Theory]
    [InlineData("en", "Deal 200000 damage, then 1500.", "Deal 200,000 damage, then 1,500.")]
    [InlineData("ru", "Deal 200000 damage, then 1500.", "Deal 200_000 damage, then 1_500.")]
    [InlineData("en", "{0:1000} <size=2000>999 a1000 1000a 3.14159 1,0000 0012", "{0:1000} <size=2000>999 a1000 1000a 3.14159 1,0000 0012")]
    public void Numbers_in_texts_get_the_separators_of_their_language(string language, string text, string expected) =>
        Assert.Equal(expected.Replace('_', '\u00a0'), TextPlaces.GroupThousands(text, language));

    [Fact]
    public void A_record_can_be_like_another_with_changes()
    {
        // "b" copies "a" although "a" comes later in the text. An object in "b" is merged key by
        // key, so winReward keeps the rating 30 and gets the battleScore 5. For a list, the keys
        // are places that count from 1: "2" changes just the fightTimer of the second round. That
        // round of "a" is itself a copy of the first, with another startSummons.
        var compiler = Compile(new()
        {
            ["leagues"] = """
                {"b": {"like": "a", "id": 2, "rating": 20, "winReward": {"battleScore": 5}, "rounds": {"2": {"fightTimer": 9}}},
                 "a": {"id": 1, "rating": 10, "winReward": {"rating": 30, "battleScore": 4},
                  "rounds": [{"fightTimer": 40, "startSummons": 3}, {"like": 1, "startSummons": 1}]}}
                """,
        });

        var league = compiler.Load("en").Leagues[2];
        Assert.Equal((20, 30f, 5), (league.Rating, league.WinReward.Rating, league.WinReward.BattleScore));
        Assert.Equal([(40f, 3), (9f, 1)], league.Rounds.Select(round => (round.FightTimer, round.StartSummons)));
        // The change in "b" must not reach the record that it copies. The index 1 is the second
        // round here, which keeps the 40 from the first.
        Assert.Equal(40f, compiler.Load("en").Leagues[1].Rounds[1].FightTimer);
    }

    /// <summary>
    /// The cases are a circle of two records, a name that doesn't exist, a list element that names
    /// its own place 1 instead of one before it, and a place 2 in a list that has only one element.
    /// </summary>
    [Theory]
    [InlineData("""{"a": {"like": "b"}, "b": {"like": "a"}}""", "\"b\" would be like itself")]
    [InlineData("""{"first": {"like": "fist"}}""", "names another record of this file, not \"fist\" (did you mean \"first\"?)")]
    [InlineData("""{"a": {"rounds": [{"like": 1}]}}""", "the place of an element before")]
    [InlineData("""{"a": {"rounds": [{}]}, "b": {"like": "a", "rounds": {"2": {}}}}""", "has the places 1 to 1, not \"2\"")]
    public void A_like_that_refers_to_no_valid_record_is_reported(string leagues, string message) =>
        Assert.Contains(Compile(new() { ["leagues"] = leagues }).Problems.All, problem => problem.Message.Contains(message));

    [Fact]
    public void A_code_that_two_records_share_is_reported()
    {
        // "keys" has an id of its own but copies the code "CAP" along with the rest of "cap". The
        // two templates that refer to "CAP" could then mean either record.
        var compiler = Compile(new()
        {
            ["skills"] = "{\"cap\": {\"id\": 1, \"code\": \"CAP\"},\n \"keys\": {\"like\": \"cap\", \"id\": 2}}",
            ["baseSkills"] = "{\"skills\": {\"CAP\": 1}}",
            ["battlePassSettings"] = "{\"skillId\": \"CAP\"}",
        });
        Assert.Contains(compiler.Problems.All, problem => problem.Message.StartsWith("Another record has the code \"CAP\" already"));
    }

    /// <summary>
    /// A path has neither the top folder nor the ending, so art/portraits/knight.svg is
    /// "portraits/knight". If the path leads to an asset of another kind, the message names that
    /// kind; for a misspelt path it proposes a similar one. The animation "talent" is accepted
    /// although the dummy lacks it, since one fighter that has it is enough.
    /// </summary>
    [Theory]
    [InlineData(AssetKind.Fighter, "units/knight", null)]
    [InlineData(AssetKind.Fighter, "units/dummy", "\"units/dummy\" lacks the animation \"atack\", which every fighter needs")]
    [InlineData(AssetKind.Fighter, "portraits/knight", "There is no fighter \"portraits/knight\": it is a picture")]
    [InlineData(AssetKind.Picture, "voices/knight", "There is no picture \"voices/knight\": it is a sound")]
    [InlineData(AssetKind.Sound, "voices/night", "There is no sound \"voices/night\" (did you mean \"voices/knight\"?)")]
    [InlineData(AssetKind.Sound, "voices/recorded", null)]
    [InlineData(AssetKind.Animation, "talent", null)]
    [InlineData(AssetKind.Animation, "tallent", "No fighter has the animation \"tallent\" (did you mean \"talent\"?)")]
    public void A_path_must_lead_to_an_asset_of_the_right_kind(AssetKind kind, string path, string? message)
    {
        var folder = Directory.CreateTempSubdirectory("kesh").FullName;
        try
        {
            foreach (var file in new[] { "art/portraits/knight.svg", "art/units/knight/front.skel.json", "art/units/dummy/front.skel.json",
                "sounds/voices/knight.json", "sounds/voices/recorded.wav", "facts/animations.json" })
            {
                Directory.CreateDirectory(Path.GetDirectoryName(Path.Combine(folder, file))!);
                // All files get the same text, which lists the animations of each fighter. The
                // case of the dummy relies on it, because "atack" is missing there; this spelling
                // has to match the name that the compiler looks for.
                File.WriteAllText(Path.Combine(folder, file), """
                    {"units/knight": {"idle": 1, "walk": 1, "run": 1, "atack": 1, "talent": 1}, "units/dummy": {"idle": 1, "walk": 1, "run": 1}}
                    """);
            }

            var (assets, problems) = (new AssetList(), new Problems());
            assets.Add(kind, new SourceNode(SourceKind.Text, "cards", 3, 1) { Text = path });
            assets.Check(folder, problems);
            // Null means that there is no problem at all. SingleOrDefault throws if there are two
            // or more, so an unexpected second problem fails the test as well.
            Assert.Equal(message, problems.All.SingleOrDefault()?.Message);
        }
        finally
        {
            Directory.Delete(folder, true);
        }
    }

    [Fact]
    public void A_missing_template_and_an_invalid_path_in_the_facts_are_reported()
    {
        var folder = Directory.CreateTempSubdirectory("kesh").FullName;
        try
        {
            // There is no folder with templates, so none can be read. The facts must still be
            // checked in the same run, which is why the picture's path is reported beside the
            // missing file.
            Directory.CreateDirectory(Path.Combine(folder, "facts"));
            File.WriteAllText(Path.Combine(folder, "facts", "BattleSettings.json"), "{\n\"cellBuffIndicator\": \"icons/coin\"}");
            var compiler = new ContentCompiler();

            Assert.False(compiler.Compile(folder));
            Assert.Contains(compiler.Problems.All, problem => problem.File.EndsWith("gameSettings.jsonc") && problem.Message.Contains("is missing"));
            Assert.Contains(compiler.Problems.All, problem => problem.Line == 2 && problem.Message.Contains("no picture \"icons/coin\""));
        }
        finally
        {
            Directory.Delete(folder, true);
        }
    }

    /// <summary>Otherwise each name of a record in that file would be reported as wrong.</summary>
    [Fact]
    public void A_missing_comma_in_a_template_is_reported_alone()
    {
        var folder = Directory.CreateTempSubdirectory("kesh").FullName;
        try
        {
            Directory.CreateDirectory(Path.Combine(folder, "templates"));
            Directory.CreateDirectory(Path.Combine(folder, "facts"));
            File.WriteAllText(Path.Combine(folder, "templates", "cards.jsonc"), "{\n\"pan\": {\"id\": 1}\n\"goose\": {\"id\": 2}}");
            File.WriteAllText(Path.Combine(folder, "facts", "CardShows.json"), "{\"cards\": {\"pan\": {}, \"goose\": {}}}");
            var compiler = new ContentCompiler();

            Assert.False(compiler.Compile(folder));
            // The facts name "pan" and "goose", and the folder holds no other template, yet none
            // of this may be reported. While a template can't be parsed, such messages would only
            // hide the cause.
            var problem = Assert.Single(compiler.Problems.All);
            Assert.Equal(("cards.jsonc", 3), (Path.GetFileName(problem.File), problem.Line));
        }
        finally
        {
            Directory.Delete(folder, true);
        }
    }

    [Fact]
    public void Phrases_keep_their_ids_when_their_order_changes()
    {
        var problems = new Problems();
        var before = Phrases.ToTemplate([SourceReader.Read("a", """{"hi": {"en": "Hi", "ru": "Привет"}}""", problems)], problems);
        // This time "new" stands in front of "hi", and a second file has "hi" again. An id that
        // came from the position would differ from the one before.
        var after = Phrases.ToTemplate(
            [SourceReader.Read("a", """{"new": {}, "hi": {}}""", problems), SourceReader.Read("b", """{"hi": {}}""", problems)], problems);

        Assert.Equal(before["hi"]!["id"]!.Number, after["hi"]!["id"]!.Number);
        // "a(1)" is the file and the line where the key stood first. This must be the only
        // problem, so phrases without texts, such as "new", are accepted at this step.
        Assert.Contains("\"hi\" stands in a(1) already", Assert.Single(problems.All).Message);
    }

    /// <summary>
    /// A term is found whatever the case of its letters and also with some endings, as in COINS or
    /// Visiting. It isn't found in the middle of a word, as in Scoins, nor in longer words that
    /// only begin like it, such as coincidence, visitor or tapestry. The Russian message quotes the
    /// term, the English one the word from the text.
    /// </summary>
    [Theory]
    [InlineData("Pay with COINS", "Платите", "\"COINS\" goes by another name: \"pennies\"")]
    [InlineData("Pay", "Платите монетами", "\"монет\" goes by another name: \"котелки\"")]
    [InlineData("Scoins", "Домонетный век", null)]
    [InlineData("Visiting", "Платите", "\"Visiting\" goes by another name")]
    [InlineData("By coincidence, a visitor taped a tapestry", "Платите", null)]
    [InlineData("Pay with pennies", "Платите котелками", null)]
    public void Texts_for_players_must_not_use_forbidden_terms(string english, string russian, string? message)
    {
        var problems = new Problems();
        var terms = SourceReader.Read("terms", """{"gold": {"en": "pennies", "ru": "котелки", "not": ["coin", "visit", "tap", "монет"]}}""", problems)!;
        // The key "coin" and its value "coin" are no texts for players, so they must not be
        // reported. The title lies within a list, which the check has to search, too.
        var cards = SourceReader.Read("cards", $$"""{"a": {"coin": "coin", "lines": [{"title": {"en": "{{english}}", "ru": "{{russian}}"} }] } }""", problems);
        Terms.Check(terms, [null, cards], problems);
        // With a message, the test wants a problem that contains it. Without one, the condition
        // holds for whatever problem there is, so the list must be empty.
        Assert.Equal(message != null, problems.All.Exists(problem => problem.Message.Contains(message ?? "")));
    }

    [Fact]
    public void The_package_loads_by_its_manifest_and_stores_templates_without_text_only_once()
    {
        var compiler = Compile(new() { ["cardTypes"] = """{"a": {"id": 1, "title": {"en": "Beast", "ru": "Зверь"}}}""" });
        var folder = Directory.CreateTempSubdirectory("kesh").FullName;
        try
        {
            // Write must remove a package file that was in the folder before. If it stayed, the
            // count at the end would be 76 instead of 75.
            File.WriteAllText(Path.Combine(folder, "old.amf"), "");
            PackageWriter.Write(folder, compiler.Packed);
            var storage = new Storage();
            storage.UseFolder(folder, "config_ru.amf");

            Assert.Equal(67, storage.ConfigFile!.Files.Count);
            Assert.Equal("Зверь", storage.CardTypes[1].Title);
            // The source has no cards here. Such a template is still packed, without records, so
            // the game finds an empty list rather than a missing file.
            Assert.Empty(storage.Cards);

            // The 70 files are the 67 templates, one of them in two languages, and a manifest for each language. The
            // other 5 files are needed before the game has reached a server: phrases and loading texts in both
            // languages, and the list of languages.
            Assert.Equal(70 + 5, Directory.EnumerateFiles(folder, "*.amf", SearchOption.AllDirectories).Count());
        }
        finally
        {
            Directory.Delete(folder, true);
        }
    }

    private static string Buff(string effect) =>
        "{\"a\": {\"id\": 1, \"conf\": {\"deactivation\": {\"choice\": \"never\"}, \"effects\": [" + effect + "]}}}";

    /// <summary>
    /// Returns the compiler whether it found faults or not, so that the caller can inspect them.
    /// The reader and From are given the compiler's own Problems; with a separate list, their
    /// reports would be missing from the one that the tests look at.
    /// </summary>
    private static ContentCompiler Compile(Dictionary<string, string> files)
    {
        var compiler = new ContentCompiler();
        var nodes = files.ToDictionary(file => file.Key, file => SourceReader.Read(file.Key, file.Value, compiler.Problems));
        compiler.Compile(ContentSource.From(nodes, compiler.Problems));
        return compiler;
    }
}
