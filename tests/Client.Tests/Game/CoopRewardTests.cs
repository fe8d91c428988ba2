/*
 * Plays one co-op battle against the real server and checks that watching a video doubles the gold
 * won, also after a restart. Debug events win a round and then the fight, so the result doesn't
 * depend on how the units fight.
 */
using Kesh.Client.Battle.Match;
using Kesh.Client.Foundation;
using Kesh.Client.Ui.Roles;
using Kesh.Content;
using Kesh.Core.Events;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests the rewards of a co-op battle with the real server.</summary>
public sealed class CoopRewardTests : GameFixture
{
    private bool IsPreparation => Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation;

    [Fact]
    public void A_video_doubles_the_gold_of_a_coop_battle_permanently()
    {
        StartAtHome();
        // With three wins needed, the battle goes on after the one round that the test wins.
        User.Storage.GameSettings.WinRoundsCount = 3;
        Until(() => Project.AppContext.IsAdAvail.Value, "a video");
        var before = User.Gold.Value;
        Streams.Raise(UiEvent.StartBotFight, FightMode.Coop);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle && IsPreparation, "the fight");
        StepSeconds(1f);

        // The player gets gold only for rounds that they have won, so the test wins one.
        Streams.Raise(DebugEvent.WindRound);
        // The end of the preparation has to be seen first, or the next wait would be satisfied at
        // once by the first round.
        Until(() => !IsPreparation, "the end of the round");
        Until(() => IsPreparation, "the second round");
        StepSeconds(1f);
        Streams.Raise(DebugEvent.WinFight);
        Press(ScreenType.FightFinish, ButtonRole.Ok);
        WaitFor(ScreenType.FightRewardsCoop);
        var won = User.Gold.Value - before;
        Assert.True(won > 0);
        Press(ScreenType.FightRewardsCoop, ButtonRole.WatchAd);
        // The video adds the same amount again: with 100 gold before and 50 won, the total goes
        // from 150 to 200.
        Until(() => User.Gold.Value == before + (2 * won), "twice the coins");
        Press(ScreenType.FightRewardsCoop, ButtonRole.Continue);
        WaitFor(ScreenType.Home);
        EndGame();
        // The new game has to get the gold from the server, which shows that the bonus was stored
        // there.
        StartAtHome();
        Assert.Equal(before + (2 * won), User.Gold.Value);
        Assert.Empty(Errors);
    }
}
