/*
 * Starts from one lesson that breaks no rule and alters it by replacing a piece of its JSON, so
 * that each case has a single cause. Check reads the lesson and joins the findings of
 * TutorialRules.Check and TutorialRules.CheckCards. The sound lesson must give none, and an
 * altered one must give at least the expected message.
 */
using Kesh.Content.Compiler.Rules;
using Kesh.Content.Facts;
using Kesh.Core.Amf3;

namespace Kesh.Content.Tests;

/// <summary>Checks that a small tutorial lesson is valid, and that each careless change to it is reported.</summary>
public class TutorialRuleTests
{
    /// <summary>
    /// The parts depend on each other: the only round summons card 9, the second dialog waits until
    /// this card moves from column 2 to column 1, with a hand that shows the same move, and the
    /// third waits for the dialog named "move". Whoever edits one part has to keep the others in
    /// step, and the search texts below too.
    /// </summary>
    private const string Sound = """
        {"phaseType": "Fight", "finishCondition": "FightFinish",
         "rounds": [{"playerCastleHp": 500, "enemyCastleHp": 200, "playerSummonSequence": [{"cardId": 9, "cell": {"col": 2, "row": 3}}]}],
         "dialogs": [
           {"technicalName": "place", "hideDialog": true, "hideTrigger": {"type": "SummonEnds"},
            "properties": {"handType": "AnimateFromDeckToCell", "animateFromDeckToCellCoords": {"col": 2, "row": 0}}},
           {"technicalName": "move", "phraseCode": "Tutor_move", "hideTrigger": {"type": "UnitMovedToCoords", "cardId": 9, "coords": {"col": 1, "row": 0}},
            "properties": {"handType": "AnimateFromCellToCell", "from": {"col": 2, "row": 0}, "to": {"col": 1, "row": 0}}},
           {"technicalName": "bye", "hideDialog": true, "showTrigger": {"type": "DialogClosedByTap", "closedByTapDialogName": "move", "roundIndex": 0},
            "properties": {"cell1": {"col": 4, "row": 0}}}]}
        """;

    [Fact]
    public void A_sound_lesson_breaks_no_rule() => Assert.Empty(Check(Sound));

    /// <summary>
    /// A replacement changes each match. That matters for "col": 1, "row": 0, which occurs in the
    /// trigger and in the hand: both move to row 4 together, so they still agree and only the
    /// impossible move is left to report.
    /// </summary>
    [Theory]
    [InlineData("\"FightFinish\"", "\"DialogsComplete\"", "ends with \"FightFinish\"")]
    [InlineData("\"enemyCastleHp\": 200", "\"enemyCastleHp\": 0", "have hit points")]
    [InlineData("\"enemyCastleHp\": 200", "\"enemyCastleHp\": 200, \"fightTimer\": 0", "is above 0")]
    [InlineData("Tutor_move", "Tutor_mov", "no phrase \"Tutor_mov\"")]
    [InlineData("\"phraseCode\": \"Tutor_move\", ", "", "no phrase \"\"")]
    [InlineData("\"cardId\": 9, \"coords\"", "\"cardId\": 8, \"coords\"", "the card 8, which the player hasn't got by the round 0")]
    [InlineData("\"col\": 1, \"row\": 0", "\"col\": 1, \"row\": 4", "nobody can make")]
    [InlineData("\"to\": {\"col\": 1", "\"to\": {\"col\": 3", "its hand must show this move")]
    [InlineData("\"from\": {\"col\": 2", "\"from\": {\"col\": 3", "its hand must show this move")]
    [InlineData("CellCoords\": {\"col\": 2", "CellCoords\": {\"col\": 3", "its hand must show this move")]
    [InlineData("\"row\": 3}}]", "\"row\": 3}}, {\"cardId\": 9}]", "exactly one card")]
    [InlineData("\"roundIndex\": 0", "\"roundIndex\": 1", "from 0 to 0")]
    [InlineData("DialogName\": \"move\"", "DialogName\": \"mov\"", "isn't there: \"mov\"")]
    [InlineData("\"col\": 4", "\"col\": 5", "marks a cell beside")]
    [InlineData("\"cardId\": 9, \"cell\"", "\"cardId\": 7, \"cell\"", "There is no card 7")]
    public void A_careless_change_to_the_tutorial_is_reported(string before, string after, string message)
    {
        // Replace leaves the lesson as it is if the text isn't found, so a stale search text is
        // caught here with a clear reason.
        Assert.Contains(before, Sound);
        Assert.Contains(Check(Sound.Replace(before, after)), fault => fault.Contains(message));
    }

    private static IEnumerable<string> Check(string lesson)
    {
        var storage = new Storage();
        // Card 9 and the phrase "Tutor_move" are all that exists, so the cards 7 and 8 and the
        // phrase "Tutor_mov" are unknown.
        storage.AddFileBinary("cards", new Amf { ["goose"] = new Amf { ["id"] = 9 } }.Encode());
        storage.AddFileBinary("phrases", new Amf { ["move"] = new Amf { ["id"] = 1, ["code"] = "Tutor_move", ["title"] = "Move!" } }.Encode());
        // Five columns are numbered 0 to 4, so the marked cell in column 4 is the last valid one
        // and 5 lies outside.
        var (phase, grid) = ((TutorialPhaseConf)DB.Read("TutorialPhaseConf.json", lesson)!, new FightModeInfo { Rows = 8, Cols = 5 });
        return TutorialRules.Check(phase, grid, storage).Concat(TutorialRules.CheckCards(phase.Rounds, grid, storage));
    }
}
