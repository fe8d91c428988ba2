/*
 * Plays through the first stages of a battle pass season and checks which reward can be taken
 * after each change of points, premium state or collected rewards. The stages are chained: each
 * one gets its predecessor, which lets the order of rewards reach across stages. Rewards are taken
 * by raising the same UI event with the reward's data, and Collectable turns the state of all four
 * stages into a short text to compare.
 */
using Kesh.Client.Tests.User;
using Kesh.Client.User;
using Kesh.Client.User.BattlePass;
using Kesh.Client.User.Changes;
using Kesh.Core.Events;

namespace Kesh.Client.Tests.Meta.Features;

public sealed class BattlePassTests : IDisposable
{
    private readonly OnlinePlayer _online = new();

    private UserInfo User => _online.User;

    public void Dispose() => _online.Dispose();

    /// <summary>
    /// When the window opens again, the stages of the pass are created again. Their rewards must still be taken in
    /// order.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Only_the_next_reward_of_the_battle_pass_can_be_taken(bool isMadeAnew)
    {
        var stages = Make();
        if (isMadeAnew)
        {
            // Disposes the stages out of order, since the new chain must work however the old one
            // was taken down.
            foreach (var at in new[] { 2, 0, 3, 1 })
            {
                stages[at].Dispose();
            }

            stages = Make();
        }

        // One point below the threshold of stage 2, this stage alone offers to buy the level. The
        // next point reaches it.
        User.BattlePassScores.Value = stages[2].Stage.Points - 1;
        Assert.Equal([2], stages.Where(stage => stage.LockedCanBuyLevel.Value).Select(stage => stages.IndexOf(stage)));
        Assert.Equal("0f", Collectable());
        User.BattlePassScores.Value++;
        Assert.DoesNotContain(stages.Take(3), stage => stage.LockedCellPointsNotEnough.Value);

        Streams.Raise(UiEvent.ClientHandlerGetBattlePassReward, new DataClickInfo(stages[0].FreeRewardData));
        Assert.Equal("1f", Collectable());
        User.HasPremium.Value = 1;
        // The order runs free, then premium, within a stage before the next stage begins. Buying
        // premium therefore withdraws 1f until 0p is taken.
        Assert.Equal("0p", Collectable());
        Streams.Raise(UiEvent.ClientHandlerGetBattlePassReward, new DataClickInfo(stages[0].PremiumRewardData));
        Assert.Equal("1f", Collectable());
        Assert.True(stages[1].UnlockedCollectable.Value);

        User.CollectedBattlePassRewards.Clear();
        User.CollectedBattlePassPremiumRewards.Clear();
        User.BattlePassScores.Value = 0;
        // With no points, a first stage that costs 0 points is still reached, so the expected text
        // depends on the season's content.
        Assert.Equal(stages[0].Stage.Points == 0 ? "0f" : "", Collectable());

        string Collectable() => string.Join(" ", stages.SelectMany((stage, i) => new[]
        {
            stage.FreeRewardData.Collectable.Value ? $"{i}f" : null, stage.PremiumRewardData.Collectable.Value ? $"{i}p" : null,
        }).Where(text => text != null));
    }

    private List<BpStageData> Make()
    {
        var stages = new List<BpStageData>();
        var season = _online.Storage.SeasonSettings.GetBattlePassSeason(_online.Time.UtcNow)!;
        foreach (var stage in season.Stages.Take(4))
        {
            // LastOrDefault is evaluated before Add, so the first stage gets null and each later
            // one gets the stage before it.
            stages.Add(new BpStageData(stage, User, stages.LastOrDefault(), _online.Storage.BattlePassSettings.StageCost));
        }

        return stages;
    }
}
