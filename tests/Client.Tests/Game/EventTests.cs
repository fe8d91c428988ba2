/*
 * Plays events through the client against a test server, from the first task to the claimed
 * rewards and the change to the next event. Where a test needs a known task, PrepareEvents
 * rewrites the event content before StartAtHome and keeps the chosen task in _task. ReachEvent
 * follows the start, because the player has no event until their rating is raised, and Event can
 * be read only from then on. The tests then act through windows, commands and stream events, and
 * Until waits for the client's state to catch up.
 */
using Kesh.Client.Battle.Match;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Meta.Features.Adventure;
using Kesh.Client.Tests.Game.Online;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Adventure;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Content.Adventure;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Net.Commands;
using Kesh.Net.Connection;
using Kesh.Server;
using Kesh.Server.Accounts;
using Kesh.Simulation.Units;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests the tasks and rewards of an event, which lasts several days.</summary>
public sealed class EventTests : GameFixture
{
    /// <summary>Amount of gold in the first reward of each event.</summary>
    private const int Gold = 150;

    /// <summary>The only task in the first stage of each event.</summary>
    private AdventureTasks _task = null!;

    /// <summary>
    /// Looks the event up anew at each access, so after a restart or a change of event it gives the
    /// current one. It throws while the collection is empty.
    /// </summary>
    private AdventureData Event => User.AdventureCollection[0];

    /// <summary>
    /// Searches the first stage, whatever stage is current, and needs PrepareEvents to have set
    /// _task.
    /// </summary>
    private AdventureGoalData Task => Event.StageCollection[0].GoalCollection.Find(goal => goal.Id == _task.Id)!;

    [Fact]
    public void An_event_gives_each_reward_once_and_is_followed_by_the_next_event()
    {
        PrepareEvents(static target => target.DataIsADVENTURESTART);
        StartAtHome();
        Assert.Empty(User.AdventureCollection);
        ReachEvent();
        var first = Event.Id;
        Assert.Equal((1, Event.Proto.Stages.Count), (Event.CurrentStage!.Id, Event.StageCollection.Count));
        ScreenType.EventQuest.Open();
        WaitFor(ScreenType.InfoBubble).CloseSelf();

        // The player does the first two steps of a task and collects the points for each. With these points, they can
        // take the first reward.
        var (runs, points) = (0, 0);
        // Both counts run on across the steps, as targets count from the start of the task. With
        // targets of 1 and 3, the first step sends one run and the second only two more.
        foreach (var step in _task.Stages.Take(2))
        {
            points += step.Reward.Sum(static reward => reward.Sum(MoneyId.EventPoints));
            for (; runs < ((TargetQuests.StructFightType)step.Target.Data!).Value; runs++)
            {
                new AdventureStartCommand(0).Send();
                new FightStartedCommand(1, FightMode.Adventure, 0, new FightParticipant(1, Team.Red, 0, 0, 0, IsBot: true, 101), []).Send();
            }

            // Reaching the target does not credit the points yet. That takes the press on the
            // item, so the end of the step is awaited first.
            Until(() => Task.Status == 2, $"the end of step {points}");
            PressItem(ScreenType.EventQuest, ContainerRole.Items);
            Until(() => User.EventPoints.Value == points, $"{points} points");
        }

        var gold = User.Gold.Value;
        Until(() => WaitFor(ScreenType.EventQuest).GetText(TextRole.ScoreCount)!.Text.Text == $"{points}", "the points that fly in");
        AssertAskedOnce();
        Until(() => User.Gold.Value == gold + Gold, "the reward");
        // The reward is already claimed here. Another press must not add a second entry to
        // ClaimedRewards, which holds point thresholds and not positions.
        PressReward();
        ScreenType.InfoBubble.Close();
        Assert.Equal([Event.Proto.Progress[0].Points], Event.ClaimedRewards);

        // A new start shows that points, gold and progress outlast the session. Two finished steps
        // leave the task at stage 3, as stages count from 1.
        EndGame();
        StartAtHome();
        Assert.Equal((points, gold + Gold, 3), (User.EventPoints.Value, User.Gold.Value, Task.Stage));
        Assert.Equal([Event.Proto.Progress[0].Points], Event.ClaimedRewards);

        ScreenType.EventQuest.Open();
        WaitFor(ScreenType.EventQuest);
        // The first jump ends one stage. The second adds the full duration on top of it, which
        // leads past the end of the event.
        Pass(Event.Proto.StageDuration);
        Until(() => Event.CurrentStage?.Id == 2, "the second day");
        Pass(Event.Proto.Duration);
        Until(() => Event.Id != first, "the next event");
        var next = Event.Id;
        WaitFor(ScreenType.Home);
        Assert.Equal(0, User.EventPoints.Value);

        EndGame();
        StartAtHome();
        Assert.Equal((next, 1), (Event.Id, Event.CurrentStage!.Id));
        Assert.Empty(Errors);
    }

    [Fact]
    public void After_a_won_duel_the_player_sees_the_progress_in_the_events_tasks()
    {
        PrepareEvents(static target => target.DataIsFIGHTWIN);
        StartAtHome();
        ReachEvent();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => ScreenType.HudNew.IsOpened() && Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation, "the duel");
        Streams.Raise(DebugEvent.WinFight);
        Press(ScreenType.FightFinishDuel, ButtonRole.Ok);
        var window = WaitFor(ScreenType.FightRewardsDuel);
        var page = window.GetInnerRef(InnerRefRole.Quests)!;
        var pages = new HashSet<string>();
        // Add returns false for a page already seen, which ends the loop once the button leads
        // back. With pages A, B and C, three clicks return to A, and the set holds all three.
        while (pages.Add(string.Join(' ', Read(TextRole.Description), Read(TextRole.BubbleText), Read(TextRole.Progress))))
        {
            window.GetButton(ButtonRole.Right)!.Button.Click();
        }

        Assert.Contains($"{_task.Title} +1 1/{((TargetQuests.StructFightWin)_task.Stages[0].Target.Data!).Value}", pages);

        string Read(TextRole role) => page.GetText(role)!.Value;
    }

    [Fact]
    public void The_window_shows_only_as_many_rewards_as_the_event_has()
    {
        PrepareEvents(static target => target.DataIsFIGHTWIN);
        StartAtHome();
        ReachEvent();
        // Shortens the list that the client has already loaded, so it must happen before the
        // window opens. Of five rewards, RemoveRange(2, 3) would leave the first two.
        Event.Proto.Progress.RemoveRange(2, Event.Proto.Progress.Count - 2);
        ScreenType.EventQuest.Open();
        WaitFor(ScreenType.InfoBubble).CloseSelf();
        var window = WaitFor(ScreenType.EventQuest);
        Assert.True(window.GetInnerRef(InnerRefRole.SecondRewardItem)!.Node.ActiveSelf);
        Assert.False(window.GetInnerRef(InnerRefRole.ThirdRewardItem)!.Node.ActiveSelf);
    }

    /// <summary>The player closes the window before the server has answered.</summary>
    [Fact]
    public void The_contents_of_an_events_chest_are_shown_even_if_its_window_has_closed()
    {
        PrepareEvents(static target => target.DataIsFIGHTWIN);
        StartAtHome();
        ReachEvent();
        var points = Event.Proto.Progress[1].Points;
        RunCommands($"set_money {(int)MoneyId.EventPoints} {points}");
        Until(() => User.EventPoints.Value == points, "the points");
        ScreenType.EventQuest.Open();
        WaitFor(ScreenType.InfoBubble).CloseSelf();
        StepSeconds(0.5f);
        // With the connection cut before the click, no answer can arrive while the window is open.
        // Reconnecting comes only after it has closed.
        Get<EsrvManager>().Disconnect();
        Click(WaitFor(ScreenType.EventQuest).GetInnerRef(InnerRefRole.SecondRewardItem)!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
        ScreenType.EventQuest.Close();
        Streams.Raise(SyncEvent.Reconnect);
        LookAtRewards();
        Assert.Equal([points], Event.ClaimedRewards);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Each_task_of_an_event_has_its_own_title_and_picture_and_shows_its_reward()
    {
        // Without PrepareEvents, the tasks are those of the unchanged content, and _task stays
        // null, so Task can't be used here.
        StartAtHome();
        ReachEvent();
        ScreenType.EventQuest.Open();
        WaitFor(ScreenType.InfoBubble).CloseSelf();
        var rows = WaitFor(ScreenType.EventQuest).GetContainer(ContainerRole.Items)!.Instances
            .Where(static item => item.IsActive).Select(static item => item.Get<ReferenceView>()!);
        // The order of the rows doesn't matter, but each title must come with its own picture, and
        // no row may be missing or left over.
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
        ReachEvent();
        // A number of four digits is needed to show the separator: 1150 is expected as "1,150" in
        // both the player's total and the last reward's threshold.
        Event.Proto.Progress[^1].Points = 1150;
        RunCommands($"set_money {(int)MoneyId.EventPoints} 1150");
        Until(() => User.EventPoints.Value == 1150, "the points");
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

    /// <summary>
    /// Lets all events begin with one task of this kind. Their first reward is gold, and the second one is a chest.
    /// Players of the first league have no events.
    /// </summary>
    private void PrepareEvents(Func<TargetQuests, bool> isWanted)
    {
        var content = ServerContent.Load(ContentFolder, "en");
        // Only the first step is tested for its kind, and First throws if no task matches.
        _task = content.AdventureTasks.Values.First(task => isWanted(task.Stages[0].Target));
        ChangeContent("en/adventures.amf", events =>
        {
            // The first stage's tasks are replaced by the single chosen one, while later stages
            // keep theirs. A threshold of 1 puts the first reward within reach of the first points
            // collected.
            foreach (var record in events.Content.Values)
            {
                (record["stages"].ToList()[0]["tasks"] = Amf.NewArray()).Add(_task.Id);
                var rewards = record["progress"].ToList();
                rewards[0]["points"] = 1;
                rewards[0]["reward"] = new Amf { ["choice"] = "money", ["money"] = Gold, ["moneyType"] = (int)MoneyId.Gold };
                rewards[1]["reward"] = new Amf { ["choice"] = "lootbox", ["lootboxId"] = content.VideoSettings.WinnerChestId!.Id };
                record["conditions"] = ChangedContent.IsFromLeague(2);
            }
        });
    }

    /// <summary>Gives the player a rating for which there is an event.</summary>
    private void ReachEvent()
    {
        // The rating is read from the loaded leagues, so it follows the content. It has to satisfy
        // the league condition that PrepareEvents gives the events.
        RunCommands($"set_rating {User.Storage.SortedLeagues[^2].Rating}");
        Until(() => User.AdventureCollection.Count == 1, "the event");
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
        // Indexing works only because a touch sends its command at once. The simulated failure
        // leaves the request unanswered, and further touches must not send another.
        asked[0].OnTransportError("no answer yet");
        // Drops the errors reported up to here, since the calling test requires an empty list at
        // its end.
        Errors.Clear();
        Touch();
        ScreenType.EventQuest.Close();
        ScreenType.EventQuest.Open();
        Touch();
        Assert.Single(asked);

        // Looks the window up each time, because it is closed and reopened between touches.
        static void Touch() => Window.GetWindow(ScreenType.EventQuest)!.GetInnerRef(InnerRefRole.FirstRewardItem)!.GetButton(ButtonRole.Select)!.Button.Click();
    }

    private void PressReward()
    {
        var button = WaitFor(ScreenType.EventQuest).GetInnerRef(InnerRefRole.FirstRewardItem)!.GetButton(ButtonRole.Select)!;
        StepSeconds(0.5f);
        Click(button, ButtonRole.Select);
    }
}
