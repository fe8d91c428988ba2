using Kesh.Client.Battle.Match;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Meta.Features.Adventure;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Adventure;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Net.Commands;
using Kesh.Net.Connection;
using Kesh.Server;
using Kesh.Simulation.Units;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests the tasks and rewards of an event, which lasts several days.</summary>
public sealed class EventTests : GameFixture
{
    private const int SetOut = 1;

    private AdventureData Event => User.AdventureCollection[0];

    private AdventureGoalData Task => Event.StageCollection[0].GoalCollection.Find(static goal => goal.Id == SetOut)!;

    [Fact]
    public void An_event_gives_each_reward_once_and_is_followed_by_the_next_event()
    {
        StartAtHome();
        Assert.Empty(User.AdventureCollection);
        RunCommands("set_rating 900");
        Until(() => User.AdventureCollection.Count == 1, "the event");
        Assert.Equal((1, 1, 7), (Event.Id, Event.CurrentStage!.Id, Event.StageCollection.Count));
        ScreenType.EventQuest.Open();
        WaitFor(ScreenType.InfoBubble).CloseSelf();

        // The player does the first two steps of a task and collects the points for each. With these points, they can
        // take the first reward.
        foreach (var (runs, points) in ((int, int)[])[(1, 10), (2, 30)])
        {
            for (var run = 0; run < runs; run++)
            {
                new AdventureStartCommand(0).Send();
                new FightStartedCommand(1, FightMode.Adventure, 0, new FightParticipant(1, Team.Red, 0, 0, 0, IsBot: true, 101), []).Send();
            }

            Until(() => Task.Status == 2, $"the end of step {points}");
            PressItem(ScreenType.EventQuest, ContainerRole.Items);
            Until(() => User.EventPoints.Value == points, $"{points} points");
        }

        var gold = User.Gold.Value;
        Until(() => WaitFor(ScreenType.EventQuest).GetText(TextRole.ScoreCount)!.Text.Text == "30", "the points that fly in");
        AssertAskedOnce();
        Until(() => User.Gold.Value == gold + 150, "the reward");
        PressReward();
        ScreenType.InfoBubble.Close();
        Assert.Equal([20], Event.ClaimedRewards);

        EndGame();
        StartAtHome();
        Assert.Equal((30, gold + 150, 3), (User.EventPoints.Value, User.Gold.Value, Task.Stage));
        Assert.Equal([20], Event.ClaimedRewards);

        ScreenType.EventQuest.Open();
        WaitFor(ScreenType.EventQuest);
        Pass(Event.Proto.StageDuration);
        Until(() => Event.CurrentStage?.Id == 2, "the second day");
        Pass(Event.Proto.Duration);
        Until(() => Event.Id == 2, "the next event");
        WaitFor(ScreenType.Home);
        Assert.Equal(0, User.EventPoints.Value);

        EndGame();
        StartAtHome();
        Assert.Equal((2, 1), (Event.Id, Event.CurrentStage!.Id));
        Assert.Empty(Errors);
    }

    [Fact]
    public void After_a_won_duel_the_player_sees_the_progress_in_the_events_tasks()
    {
        StartAtHome();
        RunCommands("set_rating 900");
        Until(() => User.AdventureCollection.Count == 1, "the event");
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 2);
        Until(() => ScreenType.HudNew.IsOpened() && Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation, "the duel");
        Streams.Raise(DebugEvent.WinFight);
        Press(ScreenType.FightFinishDuel, ButtonRole.Ok);
        var window = WaitFor(ScreenType.FightRewardsDuel);
        var page = window.GetInnerRef(InnerRefRole.Quests)!;
        var pages = new HashSet<string>();
        while (pages.Add(string.Join(' ', Read(TextRole.Description), Read(TextRole.BubbleText), Read(TextRole.Progress))))
        {
            window.GetButton(ButtonRole.Right)!.Button.Click();
        }

        Assert.Contains("Win duels +1 1/3", pages);

        string Read(TextRole role) => page.GetText(role)!.Value;
    }

    /// <summary>The player closes the window before the server has answered.</summary>
    [Fact]
    public void The_contents_of_an_events_chest_are_shown_even_if_its_window_has_closed()
    {
        StartAtHome();
        RunCommands("set_rating 900", $"set_money {(int)MoneyId.EventPoints} 60");
        Until(() => User.AdventureCollection.Count == 1 && User.EventPoints.Value == 60, "the event");
        ScreenType.EventQuest.Open();
        WaitFor(ScreenType.InfoBubble).CloseSelf();
        StepSeconds(0.5f);
        Get<EsrvManager>().Disconnect();
        Click(WaitFor(ScreenType.EventQuest).GetInnerRef(InnerRefRole.SecondRewardItem)!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
        ScreenType.EventQuest.Close();
        Streams.Raise(SyncEvent.Reconnect);
        LookAtRewards();
        Assert.Equal([50], Event.ClaimedRewards);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Each_task_of_an_event_has_its_own_title_and_picture_and_shows_its_reward()
    {
        StartAtHome();
        RunCommands("set_rating 900");
        Until(() => User.AdventureCollection.Count == 1, "the event");
        ScreenType.EventQuest.Open();
        WaitFor(ScreenType.InfoBubble).CloseSelf();
        var rows = WaitFor(ScreenType.EventQuest).GetContainer(ContainerRole.Items)!.Instances
            .Where(static item => item.IsActive).Select(static item => item.Get<ReferenceView>()!);
        Assert.Equivalent(
            Event.CurrentStage!.GoalCollection.Select(goal => User.Storage.AdventureTasks[goal.Id])
                .Select(static task => (task.Title, ResourceManagerExt.LoadResource<Sprite>(task.Icon)!.Name)),
            rows.Select(static row => (row.GetText(TextRole.Description)!.Value, row.GetImage(ImageRole.Icon)!.Sprite!.Name)),
            strict: true);
        Assert.All(rows, static row => Assert.StartsWith("x", row.GetInnerRef(InnerRefRole.SecondRewardItem)!.GetText(TextRole.Count)!.Value));
    }

    [Fact]
    public void Event_points_and_the_price_of_other_decks_have_spaces_between_thousands()
    {
        StartAtHome();
        RunCommands("set_rating 900", $"set_money {(int)MoneyId.EventPoints} 1150");
        Until(() => User.AdventureCollection.Count == 1 && User.EventPoints.Value == 1150, "the event");
        ScreenType.EventQuest.Open();
        WaitFor(ScreenType.InfoBubble).CloseSelf();
        var window = WaitFor(ScreenType.EventQuest);
        Assert.Equal("1,150", window.GetText(TextRole.ScoreCount)!.Value);
        Assert.Equal("1,150", window.GetInnerRef(InnerRefRole.LastRewardItem)!.GetText(TextRole.ScoreCount)!.Value);

        User.Storage.AdventureSettings.RerollCost.Data.Money = 1200;
        ScreenType.PveSelection.Open(new PveSelectionWindow.DecksContext(() => [.. User.Decks], null, static _ => { }, static () => { }));
        Assert.Equal("1,200", WaitFor(ScreenType.PveSelection).GetText(TextRole.Price)!.Value);
        Assert.Empty(Errors);
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    /// <summary>
    /// Touches a reward several times before the server answers, and also closes and opens the window in between.
    /// Checks that only one request is sent.
    /// </summary>
    private void AssertAskedOnce()
    {
        var asked = new List<AdventureCollectRewardCommand>();
        using var sent = Streams.Subscribe<CommandBase>(
            SyncEvent.SendEsrvCommand,
            command => asked.AddRange(new[] { command }.OfType<AdventureCollectRewardCommand>()));
        Touch();
        asked[0].OnTransportError("no answer yet");
        Errors.Clear();
        Touch();
        ScreenType.EventQuest.Close();
        ScreenType.EventQuest.Open();
        Touch();
        Assert.Single(asked);

        static void Touch() => Window.GetWindow(ScreenType.EventQuest)!.GetInnerRef(InnerRefRole.FirstRewardItem)!.GetButton(ButtonRole.Select)!.Button.Click();
    }

    private void PressReward()
    {
        var button = WaitFor(ScreenType.EventQuest).GetInnerRef(InnerRefRole.FirstRewardItem)!.GetButton(ButtonRole.Select)!;
        StepSeconds(0.5f);
        Click(button, ButtonRole.Select);
    }
}
