/*
 * Checks how a fight changes a player's rating, with one league whose win and defeat rewards share
 * a rating stake of 30. Against an equal opponent half of the stake is won or lost: 1000 becomes
 * 1015 or 985. A bot rated 3000 counts like an equal one, while a player with that rating brings
 * 27.
 */
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Content.Tests;

public class LeagueRatingTests
{
    [Theory]
    [InlineData(FightResultType.Victory, 1000, false, 1015)]
    [InlineData(FightResultType.Defeat, 1000, false, 985)]
    [InlineData(FightResultType.Nobody, 1000, false, 1000)]
    [InlineData(FightResultType.Victory, 3000, false, 1027)]
    [InlineData(FightResultType.Victory, 3000, true, 1015)]
    public void The_change_of_a_rating_depends_on_the_opponents_rating_unless_it_is_a_bot(FightResultType result, int opponent, bool isBot, int expected)
    {
        var reward = new Amf { ["rating"] = 30.0, ["money"] = new Amf { ["money"] = 5, ["moneyType"] = 2 } };
        var storage = new Storage();
        storage.AddFileBinary("leagues", new Amf
        {
            ["first"] = new Amf { ["id"] = 1, ["rating"] = 2000, ["winReward"] = reward, ["defeatReward"] = reward },
        });
        // The id and the code differ on purpose: the reward's "moneyType" 2 must find this record
        // by its code, and the last assertion then sees id 7.
        storage.AddFileBinary("moneyTypes", new Amf { ["gold"] = new Amf { ["id"] = 7, ["code"] = 2 } });

        Assert.Equal(expected, LeagueRating.CalcNewRating(storage, 1000, result, opponent, isBot));
        Assert.Equal(7, storage.Leagues[1].WinReward.Money.Data.MoneyType!.Id);
    }
}
