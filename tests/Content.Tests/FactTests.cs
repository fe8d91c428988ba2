using System.Text.Json;
using Kesh.Content.Facts;

namespace Kesh.Content.Tests;

public class FactTests
{
    [Fact]
    public void Facts_are_found_by_kind_and_id_and_have_their_defaults()
    {
        var facts = new DB();
        facts.Add(DB.Read("TutorialPhaseConf.01-first.json", """
            {"id": 7, "rounds": [{"fightTimer": 12, "playerSummonSequence": [{"cardId": 3, "cell": {"col": 2, "row": 0}}]}],
             "dialogs": [{"showTrigger": {"type": "RoundFightBegin", "roundIndex": 1}}]}
            """)!);

        var phase = facts.GetById<TutorialPhaseConf>(7)!;
        Assert.Equal((12f, 1000), (phase.Rounds[0].FightTimer, phase.Rounds[0].PlayerCastleHp));
        Assert.Equal(3, phase.GetSummonSequence(isBlue: true, coopOrder: 0, roundIndex: 0)[0].CardId);
        Assert.True(phase.Dialogs[0].Properties.PlayHandAnimation);
        Assert.Equal((8, 5), (facts.GetFirst<BattleSettings>().GetFightModeInfo(FightMode.Coop).Rows, new FightModeInfo().Cols));
        Assert.Null(DB.Read("animations.json", "{}"));
        Assert.Throws<JsonException>(() => DB.Read("BattleSettings.json", """{"fxMony": ""}"""));
        Assert.Throws<InvalidDataException>(() => facts.Add(new BuildSettings { Id = 7 }));
    }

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
        Assert.Equal(new Cell(col, row), place.GetCoords(new FightModeInfo()));
        Assert.Null(new PlaceCardInfo().GetCoords(new FightModeInfo()));
    }

    [Fact]
    public void Triggers_compare_only_the_values_that_the_event_has()
    {
        var trigger = new BattleHideTriggerInfo { Type = BattleHideTriggerInfo.TriggerType.UnitMovedToCoords, Coords = new Cell(2, 1), RoundIndex = 3 };
        Assert.True(trigger.Match(BattleHideTriggerInfo.TriggerType.UnitMovedToCoords, default));
        Assert.True(trigger.Match(null, new BattleTriggerQuery(Round: 3, Coords: new Cell(2, 1))));
        Assert.False(trigger.Match(null, new BattleTriggerQuery(Coords: new Cell(1, 2))));
        Assert.False(trigger.Match(BattleHideTriggerInfo.TriggerType.ScreenTap, default));
    }
}
