using System.Numerics;
using Kesh.Client.Meta.Features.BattlePass;
using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.BattlePass;
using Kesh.Content.Economy;
using Kesh.Core.Time;
using Kesh.Engine.Demos;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>Uses the battle pass with its buttons, during a season and after its end.</summary>
public sealed class PassTests : GameFixture
{
    private BattlePassSeason Season => User.Storage.SeasonSettings.GetCurrentSeason(Get<ServerTime>().UtcNow)!.BattlePassRewards!;

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Rewards_of_the_pass_are_taken_in_order_and_what_is_left_is_given_next_season(bool isWide)
    {
        IsWide = isWide;
        StartAtHome();
        const int Extra = 10;
        var price = User.Storage.BattlePassSettings.StageCost.Data.Money;
        ReachStages(2, Extra);
        Run($"add_hard {price}", () => User.Gems.Value >= price);
        ScreenType.BattlePass.Open();
        StepSeconds(6f);

        // Rewards must be taken in order. If the player touches the second one first, nothing changes.
        var before = Everything();
        Touch(2);
        Assert.Empty(User.CollectedBattlePassRewards);
        Assert.Equal(before, Everything());
        ScreenType.InfoBubble.Close();
        Take(1);
        Take(2);
        Assert.NotEqual(before, Everything());

        // The player takes a reward that they haven't reached yet. The game gives it at once, but the server refuses
        // it, so the game must take it back.
        var gold = User.Gold.Value;
        var far = Season.Stages.First(
            static stage => stage.Index > 5 && stage.Bonus!.Elements[0].Data?.Data is Bonus.BonusMoney { MoneyType.Code: (int)MoneyId.Gold });
        using (var stage = new BpStageData(far, User, null, User.Storage.BattlePassSettings.StageCost))
        {
            BattlePassWindow.CollectReward(stage.FreeRewardData, User, shower: null, static _ => { });
            Assert.NotEqual(gold, User.Gold.Value);
            Until(() => User.Gold.Value == gold && !User.CollectedBattlePassRewards.Contains(far.Points), "the true state");
        }

        var gems = User.Gems.Value;
        Click(Row(3).GetButton(ButtonRole.Pay)!, ButtonRole.Pay);
        Press(ScreenType.BpLevelBuy, ButtonRole.Ok);

        // The points that the player already had for the third stage count for the fourth.
        Until(() => User.BattlePassScores.Value == Season.Stages[2].Points + Extra, "the next stage");
        Assert.Equal(gems - price, User.Gems.Value);
        before = Everything();

        EndGame();
        StartAtHome();
        Assert.Equal(before, Everything());

        // The next season has begun. The player gets 50 gold for the reward that they had left in the previous season.
        Pass(GetTimeToNextSeason());
        Until(() => User.BattlePassScores.Value == 0 && User.HasLastBattlePassSeasonReward(), "the next season");
        gold = User.Gold.Value;
        ScreenType.BattlePass.Open();
        Press(ScreenType.BattlePassPremiumPopup, ButtonRole.Ok);
        LookAtRewards();
        Until(() => User.Gold.Value == gold + 50, "what was left");
        Assert.False(User.HasLastBattlePassSeasonReward());
        Assert.Empty(Errors);
    }

    /// <summary>
    /// When the pass opens for the first time, it slowly scrolls to the first reward that the player can take.
    /// Meanwhile, the window changes its shape, and the reward is then in a different place.
    /// </summary>
    [Fact]
    public void The_track_shows_the_next_reward_even_if_the_window_changes_its_shape_while_it_scrolls()
    {
        StartAtHome();
        ReachStages(7);
        ScreenType.BattlePass.Open();
        var list = WaitFor(ScreenType.BattlePass).GetScroller(ScrollerRole.Items)!.Scroller;
        StepSeconds(2f);
        Stage.Size = new Vector2(1600f, 900f);
        StepSeconds(4f);
        Assert.True(list.IsHorizontal);
        Assert.Equal(1, Row(1).Node.Get<BpRewardCellView>()!.Data!.Index);

        // The player has scrolled to row 12 by hand. It must stay in sight when the window changes its shape again.
        list.JumpToDataIndex(12);
        Stage.Size = new Vector2(750f, 1334f);
        StepSeconds(0.1f);
        Assert.False(list.IsHorizontal);
        Assert.Equal(12, list.ShownCells[0].DataIndex);
        Assert.Equal(list.Area.Content!.Size.X, list.ShownCells[1].Node.Rect!.Size.X, 1f);
    }

    /// <summary>
    /// Players can't aim at a reward while the pass scrolls by itself. A bubble would then point at something else.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_double_click_on_the_scrolling_pass_only_brings_it_to_the_next_reward(bool isWide)
    {
        IsWide = isWide;
        StartAtHome();
        ReachStages(2);
        ScreenType.BattlePass.Open();
        var list = WaitFor(ScreenType.BattlePass).GetScroller(ScrollerRole.Items)!.Scroller;
        StepSeconds(2f);
        var (before, hand) = (Everything(), new ScriptedHand(Stage));
        var reward = list.ShownCells[1].Node.Get<BpRewardCellView>()!.RewardItemLeft.Node.Rect!.WorldBox.Center;
        for (var i = 0; i < 2; i++)
        {
            var click = hand.Click(reward);
            Until(() => click.IsCompleted, "a click");
            Step(2);

            // The next reward is the first one.
            Assert.Equal(0f, list.ScrollPosition);
        }

        StepSeconds(0.6f);
        Assert.True(ScreenType.BattlePass.IsTop());
        Assert.Equal(before, Everything());
        Take(1);
        Assert.Empty(Errors);
    }

    [Fact]
    public void An_explanation_of_a_reward_disappears_when_the_wheel_moves_the_list()
    {
        IsWide = true;
        StartAtHome();
        ScreenType.BattlePass.Open();
        StepSeconds(6f);
        var list = WaitFor(ScreenType.BattlePass).GetScroller(ScrollerRole.Items)!.Scroller;
        var stage = Season.Stages.First(static stage => stage.Bonus!.Elements[0].Data?.Data is Bonus.BonusMoney).Index;
        list.JumpToDataIndex(stage);
        Step(2);
        Touch(stage);
        WaitFor(ScreenType.InfoBubble);
        var turn = new ScriptedHand(Stage).TurnWheel(Row(stage).Node.Rect!.WorldBox.Center, -1);
        Until(() => turn.IsCompleted && !ScreenType.InfoBubble.IsOpened(), "the end of the explanation");
    }

    /// <summary>
    /// The list scrolls to the next reward after a claim. It must not do that while coins are still coming out.
    /// </summary>
    [Fact]
    public void Coins_come_out_of_the_claimed_reward_of_the_pass()
    {
        StartAtHome();
        ReachStages(Season.Stages.Count);
        ScreenType.BattlePass.Open();
        StepSeconds(6f);
        var stage = 1;
        while (RewardOf(stage).Bonus?.Data is not Bonus.BonusMoney)
        {
            Take(stage++);
        }

        var scrolled = Row(stage).Node.WorldPosition;
        Click(Row(stage).Node.Get<BpRewardCellView>()!.RewardItemLeft.Refs.GetButton(ButtonRole.Pick)!, ButtonRole.Pick);
        var coins = new HashSet<Node>();
        for (var end = Stage.Loop.Clock.RealTime + 1f; Stage.Loop.Clock.RealTime < end;)
        {
            var visible = GetInScene<RewardAnchors>().Root!.Node.Children
                .Where(static coin => coin is { IsActive: true } && coin.Get<AlphaGroup>()!.Alpha > 0f && coin.LocalScale.X < 1f);
            foreach (var coin in visible)
            {
                coins.Add(coin);
                Assert.True(Row(stage).Node.Rect!.WorldBox.Contains(coin.WorldPosition), $"coin {coins.Count} comes out of another reward");
            }

            Step();
        }

        Assert.Equal(4, coins.Count);
        Assert.NotEqual(scrolled, Row(stage).Node.WorldPosition);

        static BpRewardData RewardOf(int stage) => Row(stage).Node.Get<BpRewardCellView>()!.RewardItemLeft.Data!;
    }

    [Fact]
    public void Home_shows_the_way_to_the_next_stage_of_the_pass_as_soon_as_one_is_reached()
    {
        StartAtHome();
        var stages = Season.Stages;
        Run($"add_tokens {stages[1].Points}", () => User.BattlePassScores.Value == stages[1].Points);
        Run("collect_bp_rewards 2", () => User.CollectedBattlePassRewards.Count == 2);
        StepSeconds(0.5f);
        Assert.Equal($"0 / {stages[2].Points - stages[1].Points}", WaitFor(ScreenType.Home).GetText(TextRole.Progress)!.Value);
    }

    [Fact]
    public void Points_beyond_the_last_stage_of_the_pass_are_counted_from_there()
    {
        StartAtHome();
        var points = Season.Stages[^1].Points + (2 * Season.BonusLevelPoints);
        Run($"add_tokens {points}", () => User.BattlePassScores.Value == points);
        ScreenType.BattlePass.Open();
        StepSeconds(6f);
        var list = WaitFor(ScreenType.BattlePass).GetScroller(ScrollerRole.Items)!.Scroller;
        list.JumpToDataIndex(list.CellCount - 1);
        Step(2);
        var bonus = list.ShownCells.First(cell => cell.DataIndex == list.CellCount - 2).Node.Get<ReferenceView>()!;
        Assert.Equal($"{2 * Season.BonusLevelReward.Data.Money}", bonus.GetText(TextRole.Amount)!.Value);
    }

    [Fact]
    public void A_developer_command_collects_the_given_number_of_rewards_without_premium()
    {
        StartAtHome();
        ReachStages(2);
        Run("collect_bp_rewards 2", static () => true);
        Assert.Equal((2, 0), (User.CollectedBattlePassRewards.Count, User.CollectedBattlePassPremiumRewards.Count));
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_message_of_the_pass_isnt_repeated_when_the_window_opens_again()
    {
        StartAtHome();
        ScreenType.BattlePass.Open();
        var message = WaitFor(ScreenType.BattlePass).GetInnerRef(InnerRefRole.Self)!;
        var look = message.Node.Find("said")!.Get<AlphaGroup>()!;
        _ = message.SetState(StateRole.Locked);
        Until(() => look.Alpha == 1f, "the message");
        Strike(Key.Escape);
        WaitFor(ScreenType.Home);
        ScreenType.BattlePass.Open();
        for (var end = Stage.Loop.Clock.RealTime + 1f; Stage.Loop.Clock.RealTime < end;)
        {
            Step();
            Assert.Equal(0f, look.Alpha);
        }

        Assert.Empty(Errors);
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    private void Run(string command, Func<bool> done)
    {
        RunCommands(command);
        Until(done, command);
    }

    /// <summary>Gives the player the points for a number of stages, and some more.</summary>
    private void ReachStages(int count, int extra = 0)
    {
        var points = Season.Stages[count - 1].Points + extra;
        Run($"add_tokens {points}", () => User.BattlePassScores.Value == points);
    }

    /// <summary>Takes a reward. If no window opens, touches it a second time, which must not give it again.</summary>
    private void Take(int stage)
    {
        var taken = User.CollectedBattlePassRewards.Count;
        Touch(stage);
        if (ScreenType.BattlePass.IsTop())
        {
            Touch(stage);
        }

        Until(() => User.CollectedBattlePassRewards.Count == taken + 1, $"the reward of stage {stage}");
        StepSeconds(1f);
        if (ScreenType.Reward.IsOpened())
        {
            LookAtRewards();
        }

        StepSeconds(2f);
        ScreenType.InfoBubble.Close();
    }

    private void Touch(int stage)
    {
        Click(Row(stage).Node.Get<BpRewardCellView>()!.RewardItemLeft.Refs.GetButton(ButtonRole.Pick)!, ButtonRole.Pick);
        StepSeconds(0.2f);
    }

    private static ReferenceView Row(int stage) => Window.GetWindow(ScreenType.BattlePass)!.GetScroller(ScrollerRole.Items)!.Scroller.ShownCells
        .Select(static cell => cell.Node.Get<ReferenceView>()!)
        .First(view => view.Node.Get<BpRewardCellView>()?.Data?.Index == stage);
}
