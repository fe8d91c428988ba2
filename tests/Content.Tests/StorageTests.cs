/*
 * Covers Storage, which holds the game's content as typed records: loading templates, looking
 * records up, and formatting phrases, times and numbers. Most tests feed small JSON snippets
 * through Data.Of into AddFileBinary and then read the records back by id, code or path. Two tests
 * set ConfigFile and AddTemplate instead, so that Storage itself asks for the files. Each test
 * gets its own Storage, as xUnit creates a new instance of the class for each one.
 */
using Kesh.Content.Store;
using Kesh.Core.Amf3;
using Kesh.Testing;

namespace Kesh.Content.Tests;

public class StorageTests
{
    private readonly Storage _storage = new();

    [Fact]
    public void All_templates_exist_under_their_fixed_numbers()
    {
        Assert.Equal(67, Storage.Templates.Count);
        Assert.Equal(46, Storage.Templates.Count(template => template.IsDictionary));
        Assert.Equal(["moneyTypes", "platforms"], Storage.Templates.Take(2).Select(template => template.Identifier));
        Assert.Equal("adventureSettings", Storage.Templates[^1].Identifier);
        // Code refers to templates by these numbers, so a changed number has to fail here even if
        // the names stay the same.
        Assert.Equal([-73593157, 949723079, 1468911211], [(int)Objects.MoneyTypes, (int)Objects.Cards, (int)Objects.Bonuses]);
    }

    [Fact]
    public void A_template_added_again_updates_its_records_in_place()
    {
        _storage.AddFileBinary("cards", Data.Of("""{"a": {"id": 1, "hp": 10}, "b": {"id": 2, "hp": 20}}"""));
        var card = _storage.Cards[1];
        // The second file uses the key "x" for the same id, so records are matched by id and not
        // by key. Card 2 is missing from it and keeps its 20 hit points.
        _storage.AddFileBinary("cards", Data.Of("""{"x": {"id": 1, "hp": 15}}"""));

        Assert.Same(card, _storage.Cards[1]);
        Assert.Equal((15, 20), (card.Hp, _storage.Cards[2].Hp));
    }

    [Fact]
    public void A_template_that_is_a_list_instead_of_a_map_fails_unless_it_is_empty()
    {
        // Records are keyed, so a filled list can't be cast to a map. An empty list passes as a
        // template without records, and an unknown template name is ignored.
        Assert.Throws<InvalidCastException>(() => _storage.AddFileBinary("cards", Data.Of("""[{"id": 1}]""")));
        _storage.AddFileBinary("test", Data.Of("[]"));
        Assert.Empty(_storage.Tests);
        _storage.AddFileBinary("nonsense", Data.Of("{}"));
    }

    [Fact]
    public void A_template_in_a_manifest_is_loaded_when_it_is_first_read()
    {
        var manifest = Amf.NewArray();
        // The query after "?" is not part of the path that the loader sees, and the file's name
        // without folder and extension selects the template.
        manifest["templates"] = Data.Of("""{"a/cards.amf?v=3": {"md5": "ab"}}""");
        _storage.ConfigFile = new ConfigFile(manifest.Encode(), FilePlace.Internal);
        var loaded = new List<string>();
        _storage.AddTemplate = (storage, file) =>
        {
            loaded.Add(file.Path);
            storage.AddFileBinary(file.Name, Data.Of("""{"a": {"id": 5}}"""));
        };

        // The second read must not call the loader again, which the single entry in the list
        // proves. Platforms isn't in the manifest, so reading it gives null and loads nothing.
        Assert.Equal(5, _storage.Cards[5].Id);
        Assert.Equal(5, _storage.Cards[5].Id);
        Assert.Null(_storage.Platforms);
        Assert.Equal(["a/cards.amf"], loaded);
    }

    [Fact]
    public void Preloading_steps_through_all_templates_and_stops_at_a_failure()
    {
        var progress = _storage.Preload().ToList();
        // The first of the 67 steps reports 3/69. Steps of 1/69 then end at exactly 1, because 3 +
        // 66 = 69.
        Assert.Equal((67, 3 / 69f, 1f), (progress.Count, progress[0], progress[^1]));

        _storage.ConfigFile = new ConfigFile([], FilePlace.Internal);
        _storage.ConfigFile.Files.Add(new Store.FileInfo("platforms", "", "", "", FilePlace.Remote));
        _storage.AddTemplate = (_, _) => throw new IOException("gone");
        Exception? failure = null;
        // Preload runs only while it is enumerated, which Assert.Single does here. The template
        // moneyTypes comes first and has no file, so it yields the one step. The second,
        // platforms, throws; the callback gets the exception and the sequence ends without
        // rethrowing it.
        Assert.Single(_storage.Preload(error => failure = error));
        Assert.IsType<IOException>(failure);
    }

    [Fact]
    public void Phrases_are_found_by_code_even_after_they_were_reloaded()
    {
        // In a raw literal, the two backslashes are a JSON escape for one, so the title holds a
        // backslash and an "n", which GetPhrase turns into a line break. An unknown code comes
        // back between exclamation marks unless the caller gives a fallback.
        _storage.AddFileBinary("phrases", Data.Of("""{"a": {"id": 1, "code": "hi", "title": "Hello\\nthere"}}"""));
        Assert.Equal(["Hello\nthere", "!abc!", "other", "EMPTY_CODE"],
            [_storage.GetPhrase("hi"), _storage.GetPhrase("abc"), _storage.GetPhrase("abc", "other"), _storage.GetPhrase("")]);

        // The code was already looked up above, so a result remembered from the old file would
        // show up here.
        _storage.AddFileBinary("phrases", Data.Of("""{"a": {"id": 1, "code": "hi", "title": "Good day"}}"""));
        Assert.Equal("Good day", _storage.GetPhrase("hi"));
    }

    [Fact]
    public void Paths_lead_to_numbers_records_and_list_elements()
    {
        _storage.AddFileBinary("cardTypes", Data.Of("""{"a": {"id": 3, "title": "Beast"}}"""));
        _storage.AddFileBinary("gameSettings", Data.Of("""{"deckSize": 8}"""));
        _storage.AddFileBinary("cards", Data.Of("""
            {"a": {"id": 12, "hp": 300, "cardType2": 3, "buffs": [{"x": 1}, {"x": 4}], "showInDeck": true}}
            """));

        // A path is template, id and field, and ":1" picks the second element of a list, here the
        // buff with x = 4. Field names ignore case, and true counts as 1. A field that refers to
        // another record gives that record, so CardType2 leads to card type 3 and not to the
        // number.
        Assert.Equal(300f, _storage.ValueByPath("cards.12.hp", 0));
        Assert.Equal(4f, _storage.ValueByPath("cards.12.buffs:1.x", 0));
        Assert.Equal(1f, _storage.ValueByPath("cards.12.SHOWINDECK", 0));
        Assert.Same(_storage.Cards[12], _storage.ValueByPath("cards.12", 0));
        Assert.Same(_storage.CardTypes[3], _storage.ValueByPath("cards.12.CardType2", 0));
        Assert.Equal(300, _storage.IntValueByPath("cards.12.hp"));
        // Each of these paths breaks at a different point: no id, an id that isn't a number, a
        // missing record, a missing field, a template that isn't a map of records, and an unknown
        // template. The caller's fallback comes back instead of an exception.
        foreach (var nowhere in new[] { "cards", "cards.abc.hp", "cards.13.hp", "cards.12.nose", "gameSettings.0.deckSize", "x.1" })
        {
            Assert.Equal(7f, _storage.ValueByPath(nowhere, 7));
        }
    }

    [Theory]
    [InlineData(0, 1)]
    [InlineData(100, 1)]
    [InlineData(101, 2)]
    [InlineData(5000, 3)]
    public void A_rating_belongs_to_the_first_league_that_reaches_it(int rating, int league)
    {
        // The leagues are out of order on purpose, so the result can't rest on their order in the
        // file. A league's rating is its inclusive upper end: 100 is still in league 1, 101 is in
        // league 2, and 5000, above them all, stays in the last one.
        _storage.AddFileBinary("leagues", Data.Of("""
            {"c": {"id": 3, "rating": 300}, "a": {"id": 1, "rating": 100, "cards": [7]}, "b": {"id": 2, "rating": 200, "cards": [8]}}
            """));
        Assert.Equal(league, _storage.FindLeagueByRating(rating)?.Id);
        Assert.Equal(2, _storage.FindLeagueByCardId(8)?.Id);
    }

    /// <summary>
    /// If the player's leagues have no card of the wanted rarity, the player gets cards of a lower one. Cards of later
    /// leagues are never given.
    /// </summary>
    [Theory]
    [InlineData(0, "Common", "1 2")]
    [InlineData(0, "Legend", "1 2")]
    [InlineData(100, "Rare", "1 2")]
    [InlineData(101, "Rare", "3")]
    [InlineData(101, "Legend", "3")]
    [InlineData(300, "Legend", "5")]
    [InlineData(300, "Common", "1 2")]
    [InlineData(101, null, "1 2 3")]
    [InlineData(101, "Legend", "5", 5)]
    [InlineData(0, "Rare", "1 2", 5)]
    [InlineData(0, null, "1 2 5", 5)]
    public void Random_cards_come_from_the_leagues_that_the_player_has_reached_and_from_their_own_cards(
        int rating, string? rarity, string expected, int owned = 0)
    {
        _storage.AddFileBinary("cardRarity", Data.Of("""
            {"a": {"id": 1, "rarity": "Common", "sortOrder": 1}, "b": {"id": 2, "rarity": "Rare", "sortOrder": 2},
             "c": {"id": 3, "rarity": "Legend", "sortOrder": 4}}
            """));
        // Card 4 lacks showInDeck and must never be drawn. That is why a rating of 101, which
        // reaches league 2 with cards 3 and 4, gives the Rare card 3 when a Legend is asked for.
        _storage.AddFileBinary("cards", Data.Of("""
            {"a": {"id": 1, "rarity": "Common", "showInDeck": true}, "b": {"id": 2, "rarity": "Common", "showInDeck": true},
             "c": {"id": 3, "rarity": "Rare", "showInDeck": true}, "d": {"id": 4, "rarity": "Legend"},
             "e": {"id": 5, "rarity": "Legend", "showInDeck": true}}
            """));
        _storage.AddFileBinary("leagues", Data.Of("""
            {"a": {"id": 1, "rating": 100, "cards": [1, 2]}, "b": {"id": 2, "rating": 200, "cards": [3, 4]},
             "c": {"id": 3, "rating": 300, "cards": [5]}}
            """));
        // A null rarity matches no record, so asked is null and cards of any rarity qualify.
        var asked = _storage.CardRaritys.Values.FirstOrDefault(known => known.Rarity == rarity);
        // An owned card counts even if its league is out of reach, but the rarity still limits it:
        // at rating 0, owning the Legend 5 doesn't help when a Rare is asked for. The default 0 is
        // the id of no card here.
        var player = new FakePlayer { RatingMax = rating, Cards = { owned } };
        Assert.Equal(expected, string.Join(' ', _storage.FindRandomCards(asked, player).Select(card => card.Id)));
    }

    /// <summary>
    /// The spans read days:hours:minutes:seconds. Minutes and seconds have two digits, hours and
    /// days don't, and the trailing space is part of the result in every form but the one with
    /// hours and minutes.
    /// </summary>
    [Theory]
    [InlineData("0:0:0:0", "00m 00s ")]
    [InlineData("0:0:7:5", "07m 05s ")]
    [InlineData("0:5:7:0", "5h 07m")]
    [InlineData("1:0:0:0", "1d 0h ")]
    [InlineData("2:5:9:1", "2d 5h ")]
    public void Times_show_their_two_largest_units(string span, string expected)
    {
        _storage.AddFileBinary("phrases", Data.Of("""
            {"1": {"id": 1, "code": "localized_time_d", "title": "d"}, "2": {"id": 2, "code": "localized_time_h", "title": "h"},
             "3": {"id": 3, "code": "localized_time_m", "title": "m"}, "4": {"id": 4, "code": "localized_time_s", "title": "s"}}
            """));
        Assert.Equal(expected, _storage.GetFormattedTime(TimeSpan.Parse(span)));
    }

    /// <summary>
    /// The separator follows from the decimal point: a comma for ".", and a no-break space for ",".
    /// At most one decimal is shown, so 1250.26 rounds to 1250.3, and 2 has none.
    /// </summary>
    [Theory]
    [InlineData(".", 1.5f, "1.5")]
    [InlineData(",", 1.5f, "1,5")]
    [InlineData(",", 2f, "2")]
    [InlineData(".", 1250.26f, "1,250.3")]
    [InlineData(",", 1250.26f, "1\u00a0250,3")]
    public void Numbers_use_the_decimal_point_and_the_thousands_separator_of_the_language(string point, float number, string expected)
    {
        // The space between the last braces is needed, since two in a row would be read as the end
        // of an interpolation in a $$ literal.
        _storage.AddFileBinary("phrases", Data.Of($$"""{"1": {"id": 1, "code": "localized_decimal_point", "title": "{{point}}"} }"""));
        Assert.Equal(expected, _storage.GetFormattedNumber(number));
    }

    [Fact]
    public void The_numbers_of_adventure_rules_use_the_decimal_point_of_the_language()
    {
        _storage.AddFileBinary("phrases", Data.Of("""{"1": {"id": 1, "code": "localized_decimal_point", "title": ","} }"""));
        // The parameters are texts, so "1.5" has to be recognised as a number before its point can
        // change; "20" stays as it is.
        _storage.AddFileBinary("adventureModifiers", Data.Of("""
            {"1": {"id": 1, "description": "{0} из {1}", "ranks": [{"rank": 0, "params": ["1.5", "20"]}]} }
            """));
        Assert.Equal("1,5 из 20", _storage.AdventureModifiers[1].GetDescription(0));
    }

    [Fact]
    public void Reading_records_and_phrases_allocates_nothing()
    {
        _storage.AddFileBinary("phrases", Data.Of("""{"a": {"id": 1, "code": "hi", "title": "Hello"}}"""));
        _storage.AddFileBinary("cardRarity", Data.Of("""{"a": {"id": 1, "rarity": "Rare"}}"""));
        _storage.AddFileBinary("cardTalents", Data.Of("""{"a": {"id": 1}, "b": {"id": 3}}"""));
        _storage.AddFileBinary("cards", Data.Of("""{"a": {"id": 1, "rarity": "Rare", "talents": [1, 3]}}"""));
        Assert.Equal(0, Allocations.OfSteady(LookUp));

        // Follows references from the card to its rarity and talents as well as plain lookups.
        // Anything that allocates in here, such as LINQ or string building, would count against
        // Storage.
        void LookUp()
        {
            var card = _storage.Cards[1];
            var found = card.Rarity != null && _storage.GetPhrase("hi") == "Hello";
            foreach (var talent in card.Talents)
            {
                found &= talent != null;
            }

            // A lookup that finds nothing might also allocate nothing, so the test must prove that
            // the records were really there.
            Assert.True(found);
        }
    }

    [Fact]
    public void The_text_form_of_a_record_looks_like_its_file()
    {
        _storage.AddFileBinary("cards", Data.Of("""{"a": {"id": 1, "cardType2": 3, "attackType": {"choice": "melee", "damage": 5}}}"""));
        var text = RecordText.Of(_storage.Cards[1]);
        // A reference is written as the number from the file, even though no card type 3 is
        // loaded. Fields that the file doesn't set, like talents, are left out.
        Assert.Contains("\"cardType2\": 3", text);
        Assert.Contains("\"attackType\": { \"choice\": \"melee\", \"damage\": 5 }", text);
        Assert.DoesNotContain("talents", text);
    }
}
