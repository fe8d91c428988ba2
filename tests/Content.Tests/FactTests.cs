/*
 * Checks how JSON facts become typed objects and how these behave afterwards. DB.Read chooses the
 * type by the file name and returns the filled object, which DB.Add then makes available to
 * lookups by kind and id. Mistakes in the text surface as a JsonException that carries the place
 * of the faulty token. One test uses FactReader directly, to plug in a parser for a type written
 * as text, and the last ones build objects in code to check their own logic. The tests share no
 * state.
 */
using System.Text.Json;
using Kesh.Content.Facts;

namespace Kesh.Content.Tests;

public class FactTests
{
    [Fact]
    public void Facts_are_found_by_kind_and_id_and_have_their_defaults()
    {
        var facts = new DB();
        // Only the part of the file name before the first dot names the type, so "01-first" is
        // free text that can tell several facts of one kind apart.
        facts.Add(DB.Read("TutorialPhaseConf.01-first.json", """
            {"id": 7, "rounds": [{"fightTimer": 12, "playerSummonSequence": [{"cardId": 3, "cell": {"col": 2, "row": 0}}]}],
             "dialogs": [{"showTrigger": {"type": "RoundFightBegin", "roundIndex": 1}}]}
            """)!);

        var phase = facts.GetById<TutorialPhaseConf>(7)!;
        // The JSON has no castle health, so 1000 is the default of the type.
        Assert.Equal((12f, 1000), (phase.Rounds[0].FightTimer, phase.Rounds[0].PlayerCastleHp));
        Assert.Equal(3, phase.GetSummonSequence(isBlue: true, coopOrder: 0, roundIndex: 0)[0].CardId);
        // The dialog has no "properties" in the JSON, yet the object exists with its defaults, so
        // callers needn't check for null.
        Assert.True(phase.Dialogs[0].Properties.PlayHandAnimation);
        // No BattleSettings were added: GetFirst still returns an object with default values.
        Assert.Equal((8, 5), (facts.GetFirst<BattleSettings>().GetFightModeInfo(FightMode.Coop).Rows, new FightModeInfo().Cols));
        // A file name that belongs to no kind of fact gives null instead of an exception, hence
        // the "!" after the other reads.
        Assert.Null(DB.Read("animations.json", "{}"));
        Assert.Throws<JsonException>(() => DB.Read("BattleSettings.json", """{"fxMony": ""}"""));
        // The id 7 already belongs to the tutorial phase. Ids must be unique across kinds, not
        // just within one.
        Assert.Throws<InvalidDataException>(() => facts.Add(new BuildSettings { Id = 7 }));
    }

    [Fact]
    public void Everything_that_authors_may_write_is_read()
    {
        var phase = (TutorialPhaseConf)DB.Read("TutorialPhaseConf.json", """
            // a comment
            {
              "phaseType": "base", "fightMode": 1, "finishCondition": "4",
              "botCards": { "Teammate": [5, 6,], },
              "dialogSequence": [{
                "hideTrigger": { "buttonSelector": { "screen": "Home", "role": "Play" } },
                "properties": { "from": { "col": 1, "row": 2 }, "maskScreenButtonSelector": null },
              }],
              "mobs": [{ "cell": null }, { "cell": { "row": 3 } }], /* another */
            }
            """)!;

        // An enum value may be its name in any case, a number, or a number inside a text: "4"
        // becomes DialogsComplete.
        Assert.Equal((PhaseType.Base, (FightMode)1, FinishCondition.DialogsComplete), (phase.PhaseType, phase.FightMode, phase.FinishCondition));
        Assert.Equal([5, 6], phase.BotCards[BotType.Teammate]);
        // A null cell stays null, while a cell with only a row is a real one whose column is 0.
        Assert.Equal([null, new Cell(0, 3)], phase.Mobs.Select(mob => mob.Cell));
        var dialog = phase.DialogSequence[0];
        Assert.Equal(new ButtonName("Home", "Play"), dialog.HideTrigger.ButtonSelector);
        Assert.Equal((new Cell(1, 2), null), (dialog.Properties.From, dialog.Properties.MaskScreenButtonSelector));
        var icons = (EmitterSettings)DB.Read("EmitterToAnchorSettings.json", """{"startScattering": {"start": 1.5, "length": 2}}""")!;
        Assert.Equal((new RangeFloat(1.5f, 2), 4), (icons.StartScattering, icons.Count));
    }

    /// <summary>
    /// Each case gives the second line of the text, the column where the error must point, counted
    /// from 1, and a part of the message. For a wrong key it is the key's start, for a wrong value
    /// the value's: after two spaces and the six characters of "id" with its quotes, colon and
    /// space, the value stands in column 9. Keys must match in case, so "Rounds" is refused.
    /// </summary>
    [Theory]
    [InlineData("\"roundz\": []", 3, "TutorialPhaseConf has no \"roundz\"")]
    [InlineData("\"Rounds\": []", 3, "TutorialPhaseConf has no \"Rounds\"")]
    [InlineData("\"id\": \"5\"", 9, "\"5\" isn't a whole number")]
    [InlineData("\"id\": 5.5", 9, "5.5 isn't a whole number")]
    [InlineData("\"id\": 3000000000", 9, "3000000000 isn't a whole number of 32 bits")]
    [InlineData("\"id\": null", 9, "null isn't a whole number")]
    [InlineData("\"rounds\": [{ \"fightTimer\": true }]", 30, "true isn't a number")]
    [InlineData("\"skipIntro\": 1", 16, "1 isn't true or false")]
    [InlineData("\"technicalName\": 1", 20, "1 isn't a text")]
    [InlineData("\"phaseType\": \"Figth\"", 16, "\"Figth\" isn't one of Fight, Base")]
    [InlineData("\"phaseType\": true", 16, "true isn't the name of a value")]
    [InlineData("\"botCards\": { \"Nobody\": [] }", 17, "\"Nobody\" isn't one of FirstEnemy, SecondEnemy, Teammate")]
    [InlineData("\"botCards\": { \"Teammate\": [1, null] }", 33, "null isn't a whole number")]
    [InlineData("\"botCards\": []", 15, "A list isn't an object")]
    [InlineData("\"rounds\": {}", 13, "An object isn't a list")]
    [InlineData("\"mobs\": [{ \"cell\": 4 }]", 22, "4 isn't an object")]
    [InlineData("\"technicalName\": \"\\ud83c\"", 20, "surrogate")]
    [InlineData("\"id\": 5,, ", 11, "','")]
    [InlineData("\"id\": 5 } }", 13, "'}'")]
    public void Mistakes_in_a_fact_are_reported_with_their_place(string line, int column, string message)
    {
        // The comment puts two-byte letters on the first line. They must not shift the place
        // reported for the second, whose bytes are counted from its own start.
        var error = Assert.Throws<JsonException>(() => DB.Read("TutorialPhaseConf.json", $"{{ // ёж\n  {line}\n}}"));
        // JsonException counts lines and bytes from 0, the cases from 1.
        Assert.Equal((2, column), (error.LineNumber + 1, error.BytePositionInLine + 1));
        Assert.Contains(message, error.Message);
        // System.Text.Json adds the path and position to the messages of its own errors; that
        // ending must be gone, as the position is in the properties.
        Assert.DoesNotContain("LineNumber", error.Message);
    }

    [Fact]
    public void Other_types_can_be_written_as_texts()
    {
        // The function returns a parser for a type that is written as text, or null for the types
        // to be read as usual. This parser takes one digit, skips the comma and reads the rest, so
        // "2,1" is column 2, row 1.
        var reader = new FactReader(static type => type == typeof(Cell) ? static text => new Cell(int.Parse(text[..1]), int.Parse(text[2..])) : null);
        Assert.Equal(new Cell(2, 1), ((PlaceCardInfo)reader.Read("""{"cell": "2,1"}""", typeof(PlaceCardInfo))!).Cell);
        // Null doesn't reach the parser: a cell that may be missing just stays null.
        Assert.Null(((PlaceCardInfo)reader.Read("""{"cell": null}""", typeof(PlaceCardInfo))!).Cell);
        // With a parser in place, a number or an object is refused, and the parser's own
        // FormatException for "2,x" must become a JsonException too. All three point to the value,
        // which starts after nine bytes.
        foreach (var wrong in (string[])["5", "{}", "\"2,x\""])
        {
            Assert.Equal(9, Assert.Throws<JsonException>(() => reader.Read($"{{\"cell\": {wrong}}}", typeof(PlaceCardInfo))).BytePositionInLine);
        }
    }

    /// <summary>
    /// FindFaults returns the faults instead of throwing. The defaults alone must pass, and the
    /// last case has a valid count, so its single fault comes from the negative time.
    /// </summary>
    [Theory]
    [InlineData("{}", 0)]
    [InlineData("""{"count": 0}""", 1)] // without icons, the panel with the counters would stay open
    [InlineData("""{"count": 1, "flightTime": -1}""", 1)]
    public void Impossible_settings_for_flying_reward_icons_are_reported(string json, int faults) =>
        Assert.Equal(faults, ((EmitterSettings)DB.Read("EmitterToAnchorSettings.json", json)!).FindFaults().Count());

    [Theory]
    [InlineData(false, 2, 3)]
    [InlineData(true, 2, 0)]
    public void A_place_counts_its_row_from_the_top_of_its_half(bool isOpponentField, int col, int row)
    {
        var place = new PlaceCardInfo { Cell = new Cell(2, 0), IsOpponentField = isOpponentField };
        // The place is in row 0 of its half. On the default field the opponent's half begins at
        // row 0 and the player's own at row 3; the column doesn't change.
        Assert.Equal(new Cell(col, row), place.GetCoords(new FightModeInfo()));
        Assert.Null(new PlaceCardInfo().GetCoords(new FightModeInfo()));
    }

    [Fact]
    public void Triggers_compare_only_the_values_that_the_event_has()
    {
        var trigger = new BattleHideTriggerInfo { Type = BattleHideTriggerInfo.TriggerType.UnitMovedToCoords, Coords = new Cell(2, 1), RoundIndex = 3 };
        // The event brings neither round nor coordinates, so those of the trigger are ignored and
        // the type alone decides.
        Assert.True(trigger.Match(BattleHideTriggerInfo.TriggerType.UnitMovedToCoords, default));
        // Without a type, the round and the coordinates decide, and each value that is given must
        // be equal. The next check swaps column and row and therefore fails.
        Assert.True(trigger.Match(null, new BattleTriggerQuery(Round: 3, Coords: new Cell(2, 1))));
        Assert.False(trigger.Match(null, new BattleTriggerQuery(Coords: new Cell(1, 2))));
        Assert.False(trigger.Match(BattleHideTriggerInfo.TriggerType.ScreenTap, default));
    }
}
