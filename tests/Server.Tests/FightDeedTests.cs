/*
 * Checks how far one fixed battle report moves the goal of a quest. Each case gives a goal as JSON
 * and the amount expected for it. The test builds a small player whose id and deck fit the report,
 * wraps both in a FightDeed and lets it advance the goal from an earlier value. Several cases
 * differ in a single condition, so that one counts and the other doesn't.
 */
using System.Text.Json.Nodes;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Net.Commands;
using Kesh.Server.Accounts;
using Kesh.Server.Quests;

namespace Kesh.Server;

/// <summary>Tests how much a single battle counts for different quests.</summary>
public class FightDeedTests
{
    /// <summary>
    /// Report of a battle with three rounds. The player won the first and the third one, and lost no unit in the third.
    /// </summary>
    private const string Fight = """
        {
          "type": "duel", "battleResult": 1, "roundsCount": 3, "winRoundCount": 2, "stunnedBuffCount": 4, "heals": [10, 5],
          "roundInfo": [
            { "winner": 1000, "enemyLeftCastleHp": 0 }, { "winner": 5, "enemyLeftCastleHp": 9 },
            { "winner": 1000, "enemyLeftCastleHp": 7 }
          ],
          "lastSquad": [
            { "unitId": 1, "self": true, "buffCount": 1, "summonRoundIndex": 0 },
            { "unitId": 1, "self": true, "buffCount": 0, "summonRoundIndex": 0 },
            { "unitId": 2, "self": false, "buffCount": 1, "summonRoundIndex": 0 }
          ],
          "squadDamage": [
            { "unitId": 1, "damagedCastle": true, "roundIndex": 0, "damage": 50, "col": 2 },
            { "unitId": 2, "damagedCastle": true, "roundIndex": 0, "damage": 30, "col": 3 },
            { "unitId": 1, "damagedCastle": false, "roundIndex": 0, "damage": 7, "isMelee": true, "killedUnitId": 4 },
            { "unitId": 1, "damagedCastle": false, "roundIndex": 2, "damage": 9, "isMelee": false, "taken": 5 },
            { "unitId": 4, "damagedCastle": false, "roundIndex": 0, "damage": 9, "isMelee": true, "dead": true }
          ]
        }
        """;

    /// <summary>
    /// Some amounts are sums over the report: healing is 10 + 5 = 15, and damage to the castle is
    /// 50 + 30 = 80. Unit 1 deals 7 + 9 to enemies, and without the 5 in "taken" this makes 11.
    /// Others depend on a condition: with 2 of 3 rounds won, one is lost, which "loseRounds" 1
    /// allows and 0 doesn't. Card 3 counts because it is in the deck, although no unit 3 appears in
    /// the report, and 4 common cards can't be in a deck of three.
    /// </summary>
    [Theory]
    [InlineData("""{ "statisticId": "FIGHT_START", "objectId": "any" }""", 1)]
    [InlineData("""{ "statisticId": "FIGHT_START", "objectId": "coop" }""", 0)]
    [InlineData("""{ "statisticId": "FIGHT_WIN", "objectId": "duel", "loseRounds": "1" }""", 1)]
    [InlineData("""{ "statisticId": "FIGHT_WIN", "objectId": "duel", "loseRounds": "0" }""", 0)]
    [InlineData("""{ "statisticId": "FIGHT_WIN_WITH_CARD_ID", "cardId": 3 }""", 1)]
    [InlineData("""{ "statisticId": "FIGHT_WIN_WITH_CARD_ID", "cardId": 4 }""", 0)]
    [InlineData("""{ "statisticId": "FIGHT_WIN_WITH_CARD_ID", "cardRarity": "Common", "quantity": 4 }""", 0)]
    [InlineData("""{ "statisticId": "FIGHT_CARD_BUFF" }""", 1)]
    [InlineData("""{ "statisticId": "FIGHT_USE_CARD_FOR_ROUND", "count": 2 }""", 1)]
    [InlineData("""{ "statisticId": "TAKE_CARD", "cardId": 1 }""", 2)]
    [InlineData("""{ "statisticId": "STUNNED_ENEMY" }""", 4)]
    [InlineData("""{ "statisticId": "HEAL_UNIT_VALUE" }""", 15)]
    [InlineData("""{ "statisticId": "KILL_MELEE_ATTACK", "objectId": "any" }""", 1)]
    [InlineData("""{ "statisticId": "KILL_RANGED_ATTACK", "objectId": "any" }""", 0)]
    [InlineData("""{ "statisticId": "LOST_CARDS" }""", 1)]
    [InlineData("""{ "statisticId": "FLAWLESS_ROUND" }""", 1)]
    [InlineData("""{ "statisticId": "BREAK_LINES", "objectId": 2 }""", 1)]
    [InlineData("""{ "statisticId": "BREAK_LINES", "objectId": 3 }""", 0)]
    [InlineData("""{ "statisticId": "ENEMY_DAMAGE", "cardId": 1 }""", 11)]
    [InlineData("""{ "statisticId": "CASTLE_DAMAGE" }""", 80)]
    [InlineData("""{ "statisticId": "CASTLE_DESTROYED" }""", 1)]
    [InlineData("""{ "statisticId": "SPEND_GOLD" }""", 0)]
    public void A_fight_advances_each_kind_of_quest_by_the_right_amount(string target, int count)
    {
        // The uid must be 1000, the winner of two rounds in the report, and the deck must be the
        // one that "deckIndex" selects.
        var storage = SmallContent.Create();
        var player = new Player(new Amf { ["uid"] = 1000, ["deckIndex"] = 1 }, storage);
        player.SetDeck(1, [1, 2, 3]);
        var deed = new FightDeed(FromJson(Fight), player, storage);
        // Starts from 10 instead of 0, to show that earlier progress is kept. For the damage of
        // card 1, the result must be 10 + 11 = 21.
        Assert.Equal(10 + count, deed.Advance(new TargetQuests(storage, FromJson(target)), 10));
    }

    /// <summary>
    /// Both the report and the goals are written as JSON, but FightDeed and TargetQuests take Amf.
    /// </summary>
    private static Amf FromJson(string text) => AmfJson.FromJson(JsonNode.Parse(text));
}
