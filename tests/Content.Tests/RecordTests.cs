/*
 * Covers the reading of records from JSON data: defaults, texts, enumerations, lists, unions and
 * references, and the hit points calculated from rarities. Most tests build a record directly over
 * a storage and read its properties; references find their targets in that storage, so a test adds
 * the files they need with AddFileBinary. The last test walks the schemas of all templates instead
 * of any data.
 */
using Kesh.Content.App;
using Kesh.Content.Battle;
using Kesh.Content.Battle.Buffs;
using Kesh.Content.Battle.Talents;
using Kesh.Content.Battle.Targeting;
using Kesh.Content.Records;
using Kesh.Testing;

namespace Kesh.Content.Tests;

/// <summary>Tests how records are read and what they calculate.</summary>
public class RecordTests
{
    private readonly Storage _storage = new();

    [Fact]
    public void Missing_keys_give_defaults_and_nested_records_still_exist()
    {
        var card = new Cards(_storage, Data.Of("{}"));

        // Texts default to empty strings and not to null, so callers can use them without a check.
        // The nested ViewOptions exists as well, while a union without a tag gives null.
        Assert.Equal((0, "", "", 0f), (card.Id, card.Title, card.Description, card.Speed));
        Assert.False(card.ViewOptions.HideHp);
        Assert.Empty(card.Lines);
        Assert.Empty(card.Talents);
        Assert.True(card.AttackTypeIsNone);
        Assert.Null(card.AttackTypeAsNone);
        Assert.Equal(0, card.Damage);
    }

    [Fact]
    public void Line_breaks_are_decoded_in_texts_but_not_in_codes()
    {
        // In a raw string the JSON escape \\n yields a backslash and the letter n, two characters.
        // The title turns them into a line break; the rarity code must keep them, or it would no
        // longer match this record.
        _storage.AddFileBinary("cardRarity", Data.Of("""{"a": {"id": 1, "rarity": "a\\nb"}}"""));
        var card = new Cards(_storage, Data.Of("""{"title": "one\\ntwo", "rarity": "a\\nb"}"""));

        Assert.Equal("one\ntwo", card.Title);
        Assert.Equal(1, card.Rarity?.Id);
    }

    /// <summary>
    /// Names are case-sensitive, so "First" is unknown and falls back to None, as the empty text
    /// does.
    /// </summary>
    [Theory]
    [InlineData("first", Cards.LineData.LineInfoE.first)]
    [InlineData("First", Cards.LineData.LineInfoE.None)]
    [InlineData("3", Cards.LineData.LineInfoE.third)]
    [InlineData("", Cards.LineData.LineInfoE.None)]
    public void Enumerations_are_read_by_exact_name_or_number(string text, Cards.LineData.LineInfoE expected) =>
        Assert.Equal(expected, new Cards.LineData(_storage, Data.Of($$"""{"line": "{{text}}"}""")).Line);

    /// <summary>
    /// The default value of a C# enumeration is the member with number 0, which need not be None,
    /// so None has to be chosen explicitly for a missing key.
    /// </summary>
    [Fact]
    public void A_missing_enumeration_value_reads_as_none_even_if_that_is_the_last_member()
    {
        Assert.Equal(PushNotifications.TypeE.None, new PushNotifications(_storage, Data.Of("{}")).Type);
        Assert.Equal(PushNotifications.TypeE.dailyBonus, new PushNotifications(_storage, Data.Of("""{"type": "dailyBonus"}""")).Type);
    }

    /// <summary>
    /// A null in an array is skipped and leaves no gap. A map keeps the order in which it is
    /// written: key 7 comes before key 3, so the result is 1, 2 and not 2, 1.
    /// </summary>
    [Theory]
    [InlineData("""{"buffs": [{"x": 1}, null, {"x": 2}]}""")]
    [InlineData("""{"buffs": {"7": {"x": 1}, "3": {"x": 2}}}""")]
    public void A_list_can_be_written_as_an_array_or_as_a_map(string json) =>
        Assert.Equal([1, 2], new Cards(_storage, Data.Of(json)).Buffs.Select(buff => buff.X));

    [Fact]
    public void A_list_of_references_written_as_a_map_fails_and_the_log_names_the_record()
    {
        using var log = new CapturedLog();
        var lines = log.Lines;

        // The exception already leaves AddFileBinary, not a later read of the talents, so the
        // wrong file shows up when it is loaded.
        Assert.Throws<InvalidCastException>(() => _storage.AddFileBinary("cards", Data.Of("""{"a": {"id": 9, "talents": {"1": 5}}}""")));
        Assert.Contains(lines, line => line.StartsWith("Storage.CreateObject exception [file: cards, entityId: 9]"));
    }

    [Fact]
    public void A_union_has_only_the_record_of_its_tag()
    {
        var melee = new Cards(_storage, Data.Of("""{"attackType": {"choice": "melee", "damage": 12}}"""));
        Assert.Equal((true, 12, 12), (melee.AttackTypeIsMelee, melee.AttackTypeAsMelee?.Damage, melee.Damage));

        // Tags are case-sensitive too. An unknown one keeps its text in the choice property, but
        // the union has no record and counts as none.
        var unknown = new Cards(_storage, Data.Of("""{"attackType": {"choice": "Melee", "damage": 12}}"""));
        Assert.Equal(("Melee", null, true), (unknown.AttackTypeChoiceChoice, unknown.AttackType, unknown.AttackTypeIsNone));
    }

    [Fact]
    public void A_union_that_makes_up_the_whole_record_is_read_from_its_object()
    {
        // The tag stands beside the fields of its variant here, without an outer key such as
        // "attackType".
        var filter = new TargetFilters(_storage, Data.Of("""{"choice": "Near", "distance": 1.5, "forward": true}"""));
        Assert.Equal((TargetFilters.TargetFilterE.Near, 1.5f, true),
            (filter.TargetFilterType, filter.DataAsNear!.Distance, filter.DataAsNear.Forward));

        var effect = new EffectsChoiceItem(_storage, Data.Of("""
            {"choice": "setAttackTargetImpact", "setTargetType": {"choice": "CasterToTarget"}}
            """)).EffectsAsSetAttackTargetImpact!;
        Assert.True(effect.SetTargetTypeIsCasterToTarget);
        // The As property of a tag that wasn't chosen is not null in this union, so only the Is
        // property tells which tag was given.
        Assert.NotNull(effect.SetTargetTypeAsTargetToCaster);
    }

    /// <summary>
    /// The condition HasUnits has predicates of its own, which hold conditions again, so reading
    /// must recurse. The inner predicate leaves out "checkType" and "invert".
    /// </summary>
    [Fact]
    public void Predicates_can_be_nested()
    {
        var predicate = new Predicate(_storage, Data.Of("""
            {"checkType": "Or", "conditions": [{"invert": true, "condition": {"choice": "HasUnits", "count": 2, "predicates":
              [{"conditions": [{"condition": {"choice": "Relative", "Value": "Ally"}}]}]}}]}
            """));

        var units = Assert.Single(predicate.Data.Conditions).ConditionAsHasUnits!;
        Assert.Equal(RelativeCondition.RelativeConditionValueE.Ally, units.Predicates[0].Conditions[0].ConditionAsRelative!.Value);
    }

    [Fact]
    public void References_are_looked_up_when_they_are_read_and_missing_ones_are_logged()
    {
        using var log = new CapturedLog();
        var lines = log.Lines;
        var talent = new CardTalents(_storage, Data.Of("""{"id": 4, "group": 17}"""));

        Assert.Null(talent.Group);
        Assert.Contains("Can't GetFrom Group with id 17 from CardTalents[4]", lines);
        // The group is added after the talent was created and after a failed read. The same talent
        // must find it now, so a failed lookup may not be remembered.
        _storage.AddFileBinary("talentGroup", Data.Of("""{"a": {"id": 17}}"""));
        Assert.Equal(17, talent.Group?.Id);

        lines.Clear();
        // A negative id gives null without a log line, unlike the missing id 17.
        Assert.Null(new CardTalents(_storage, Data.Of("""{"group": -5}""")).Group);
        Assert.Empty(lines);
    }

    [Fact]
    public void A_list_of_references_has_null_in_place_of_a_missing_record()
    {
        _storage.AddFileBinary("cardTalents", Data.Of("""{"a": {"id": 1}, "b": {"id": 3}}"""));
        var card = new Cards(_storage, Data.Of("""{"talents": [1, 2, 3]}"""));

        // The null keeps the positions: the third talent stays third even though the second has no
        // record.
        Assert.Equal([1, null, 3], card.Talents.Select(talent => talent?.Id));
    }

    /// <summary>
    /// Each level adds 10.5 percent and drops the fraction: 100 gives 110.5, so 110, and that gives
    /// 121.55, so 121. Rounding only at the end would give 122. Index 9 is beyond the two upgrades
    /// and stays at the result of the last one.
    /// </summary>
    [Theory]
    [InlineData(100, 0, 100)]
    [InlineData(100, 1, 110)]
    [InlineData(100, 2, 121)]
    [InlineData(100, 9, 121)]
    public void Hit_points_are_rounded_down_after_every_level(int hp, int levelIndex, int expected)
    {
        var rarity = new CardRarity(_storage, Data.Of("""{"rarity": "EPIC", "upgrades": [{"extraHp": 10.5}, {"extraHp": 10.5}]}"""));
        Assert.Equal(expected, rarity.GetCurrentHp(new Cards(_storage, Data.Of($$"""{"hp": {{hp}}}""")), levelIndex));
        Assert.Equal("#b73dcd", rarity.GetColor());
    }

    /// <summary>
    /// Exact arithmetic would give 105. The floating-point result falls just below it and is
    /// rounded down, so a change of number type or order of operations in the calculation can alter
    /// this value.
    /// </summary>
    [Fact]
    public void Adding_5_percent_to_100_hit_points_gives_104()
    {
        var rarity = new CardRarity(_storage, Data.Of("""{"upgrades": [{"extraHp": 5}]}"""));
        Assert.Equal(104, rarity.GetCurrentHp(new Cards(_storage, Data.Of("""{"hp": 100}""")), 1));
    }

    [Fact]
    public void Every_reference_in_a_templates_schema_names_its_target()
    {
        var seen = new HashSet<string>();
        foreach (var template in Storage.Templates)
        {
            Walk(template.Schema());
        }

        // Guards against a walk that finds almost nothing and would pass without checking much.
        Assert.True(seen.Count > 100);

        void Walk(RecordSchema schema)
        {
            // Schemas can contain themselves, as predicates do, so a visited one ends the
            // recursion. The field keys are part of the identity because different records may
            // share a name.
            if (!seen.Add(schema.Name + string.Join(',', schema.Fields.Select(field => field.Key))))
            {
                return;
            }

            foreach (var field in schema.Fields)
            {
                // The patterns bind tighter than &&: the field is a reference or a list of ids,
                // and its target is null or empty. The field's name is the message on failure.
                Assert.False(field.Kind is FieldKind.Reference or FieldKind.IdList && field.Target is null or "", field.Name);
                if (field.Record is { } nested)
                {
                    Walk(nested());
                }

                foreach (var variant in field.Variants)
                {
                    Walk(variant.Record());
                }
            }
        }
    }
}
