/*
 * Sends many battle results while the player's clock stands still or moves by exact steps, and
 * counts how many of them are paid. Unpaid results bring no error, so CountPaid has to compare the
 * counter of fights and the gold before and after.
 */
using Kesh.Core.Amf3;

namespace Kesh.Server;

/// <summary>Tests what a manipulated game can gain by sending false results of battles.</summary>
public sealed class FightPayTests : IDisposable
{
    private readonly TestPlayer _player = new(SmallContent.Create());
    private int _results;

    public void Dispose() => _player.Dispose();

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void A_player_is_paid_for_only_as_many_fights_as_there_was_time_for(int battleResult)
    {
        // Up to 20 fights are paid at once. After that, each 30 seconds allow one more: none after
        // 29 seconds, one after 30. A whole day still allows only 20, so unused time doesn't add
        // up without limit.
        Assert.Equal(20, CountPaid(300));
        _player.Clock.Now += TimeSpan.FromSeconds(29);
        Assert.Equal(0, CountPaid(3));
        _player.Clock.Now += TimeSpan.FromSeconds(1);
        Assert.Equal(1, CountPaid(3));
        _player.Clock.Now += TimeSpan.FromDays(1);
        Assert.Equal(20, CountPaid(25));

        int CountPaid(int results)
        {
            var before = (Fights: Count("fightsCount"), Gold: _player.State["money"].GetInt("2"));
            for (var i = 0; i < results; i++)
            {
                Assert.False(Finish("duel", battleResult).ContainsKey("err"));
            }

            var paid = Count("fightsCount") - before.Fights;
            // Gold must rise exactly when at least one fight was counted.
            Assert.Equal(paid > 0, _player.State["money"].GetInt("2") > before.Gold);
            return paid;
        }
    }

    [Theory]
    [InlineData("nonsense", 1, "WRONG_FIGHT")]
    [InlineData("", 1, "WRONG_FIGHT")]
    [InlineData("duel", 3, "WRONG_RESULT")]
    [InlineData("duel", -1, "WRONG_RESULT")]
    public void An_impossible_fight_result_is_refused(string type, int battleResult, string error)
    {
        Assert.Equal(error, Finish(type, battleResult).GetString("err"));
        Assert.Equal((0, 0), (Count("fightsCount"), Count("winCount")));
    }

    private int Count(string counter) => _player.State.GetInt(counter);

    /// <summary>
    /// The growing duration makes each report different, so that none looks like a repeat of an
    /// earlier one.
    /// </summary>
    private Amf Finish(string type, int battleResult) =>
        _player.Ask("fightFinish", ("type", type), ("botId", 1), ("battleResult", battleResult), ("battleTotalDuration", ++_results));
}
