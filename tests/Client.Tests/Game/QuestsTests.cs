/*
 * Drives the quests window with simulated clicks, keys and swipes, then compares what it shows
 * with the player's data. Tests usually start the game at home, open the window, change some
 * progress and wait until the client knows about it. Content changes come before the start, so
 * ArrangeCareer is called first, either by a test or through OpenStageWithCompletedTask. Rows
 * finds the visible quests or tasks afresh at each call, because claims and changes of tab rebuild
 * the lists. IsKept restarts the game and compares the balances, which shows whether the rewards
 * were recorded.
 */
using System.Numerics;
using Kesh.Client.DevTools;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Platform.Phone;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Quests;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Net.Connection;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>Uses the quests window with its buttons. The server must record everything that the player gets.</summary>
public sealed class QuestsTests : GameFixture
{
    /// <summary>Amount of gold for some tasks of the career.</summary>
    private const int Gold = 50;

    /// <summary>
    /// After_a_claim_the_next_task_is_visible sets another rate before it starts the game, so that
    /// the whole session runs with it. The other tests keep 60.
    /// </summary>
    private int _framesPerSecond = 60;

    protected override int FramesPerSecond => _framesPerSecond;

    /// <summary>
    /// Looks for a completed quest at each access and throws if there is none. After a claim the
    /// same quest no longer matches, so a test must keep the result in a variable before it clicks.
    /// </summary>
    private QuestInfo Done => User.GetQuests(QuestInfo.QuestTypeE.Daily).First(static quest => quest.Status == QuestInfo.QuestStatus.Complete);

    [Fact]
    public void The_Escape_key_closes_an_explanation_before_the_window_behind_it()
    {
        StartAtHome();
        ScreenType.Quests.Open();
        Press(ScreenType.Quests, ButtonRole.Info);
        WaitFor(ScreenType.InfoBubble);
        Strike(Key.Escape);
        // Both states are compared together: the first Escape must close the bubble, and it must
        // not reach the window behind it.
        Assert.Equal((false, true), (ScreenType.InfoBubble.IsOpened(), ScreenType.Quests.IsOpened()));
        Strike(Key.Escape);
        WaitFor(ScreenType.Home);
    }

    [Fact]
    public void The_quests_of_a_tab_count_as_new_until_the_player_has_left_it()
    {
        StartAtHome();
        ScreenType.Quests.Open();
        WaitFor(ScreenType.Quests);

        // The quests are random. If one of them is a video, the tab shows a sign instead of the number.
        var season = User.HasAdQuestAvailable(QuestInfo.QuestTypeE.Season) ? null : $"{User.GetQuests(QuestInfo.QuestTypeE.Season).Count}";
        Assert.Equal((season, "1"), (News(InnerRefRole.Seasonal), News(InnerRefRole.Challenge)));
        // Every visible row of the tab that opens first must carry the mark for new quests.
        Assert.Equal(Rows(ContainerRole.Items).Count, CountMarks());
        // Closing the window counts as leaving the daily tab. When it opens again, the daily marks
        // are gone, but the two tabs that the player hasn't visited keep their numbers.
        Press(ScreenType.Quests, ButtonRole.Exit);
        ScreenType.Quests.Open();
        Assert.Equal(0, CountMarks());
        Assert.Equal((null, season, "1"), (News(InnerRefRole.Daily), News(InnerRefRole.Seasonal), News(InnerRefRole.Challenge)));
        Press(ScreenType.Quests, ButtonRole.Seasonal);
        Press(ScreenType.Quests, ButtonRole.Challenge);
        // The challenge tab counts as new for as long as it is open, so the player must go on to
        // another tab before all three badges can be empty.
        Press(ScreenType.Quests, ButtonRole.Daily);
        Assert.Equal((null, null, null), (News(InnerRefRole.Daily), News(InnerRefRole.Seasonal), News(InnerRefRole.Challenge)));

        int CountMarks() => Rows(ContainerRole.Items).Sum(row =>
        {
            return FindLabels(row.Node).Count(text => text.Text == User.Storage.GetPhrase("Quests_new"));
        });

        string? News(InnerRefRole tab)
        {
            var badge = Window.GetWindow(ScreenType.Quests)!.GetInnerRef(tab)!.GetInnerRef(InnerRefRole.Notification)!;
            var number = badge.GetText(TextRole.Notification)!;
            // Null means that no number is visible. That is the case for a tab without news, but
            // also for one that shows the video sign, which is why the expected season value can
            // be null too.
            return number.Text.Node.IsActive ? number.Value : null;
        }
    }

    /// <summary>The simulated time is Monday noon. Some quests change every night, the others on Mondays.</summary>
    [Fact]
    public void Each_list_of_quests_says_when_it_gets_new_ones()
    {
        ChangeContent("en/questTypes.amf", static types =>
        {
            foreach (var type in types.Content.Values)
            {
                // These values produce the schedule of the summary: daily quests change every
                // night, and the others only on Mondays.
                type["resetDays"] = type.GetBool("isDaily") ? 127 : 1;
            }
        });
        // Puts the change at midnight, from which the expected times below are counted.
        ChangeContent("all/questSettings.amf", static settings => settings["resetMinutes"] = 0);
        StartAtHome();
        ScreenType.Quests.Open();
        // From Monday noon, midnight is 12 hours away and the next Monday 6 days and 12 hours. A
        // little time has passed since the start, so the window shows 11h 59m and 6d 11h. The
        // space after "6d 11h" belongs to the expected text.
        foreach (var (tab, left) in new[] { (ButtonRole.Seasonal, "6d 11h "), (ButtonRole.Daily, "11h 59m") })
        {
            Press(ScreenType.Quests, tab);
            Assert.Equal(User.Storage.GetPhrase("Quests_tmp_02").Replace("{0}", left), WaitFor(ScreenType.Quests).GetText(TextRole.Timer)!.Value);
        }
    }

    /// <summary>Wide windows have other texts than high ones, because quests are cards there.</summary>
    [Fact]
    public void Each_quest_has_a_title_and_says_what_to_do()
    {
        StartAtHome();
        ScreenType.Quests.Open();
        WaitFor(ScreenType.Quests);
        // The present size comes first, and then the window becomes wide while it is open, so the
        // change of layout is tested as well.
        foreach (var size in (Vector2[])[Stage.Size, new Vector2(1600f, 900f)])
        {
            Stage.Size = size;
            // Gives the window two frames to arrange itself for the new size before its rows are
            // read.
            Step(2);
            var quests = User.GetQuests(QuestInfo.QuestTypeE.Daily);
            Assert.NotEmpty(quests);
            // Pairs quests and rows by their position, so the rows must be in the same order as
            // the list of quests.
            foreach (var (quest, row) in quests.Zip(Rows(ContainerRole.Items)))
            {
                var texts = FindLabels(row.Node);
                // FindLabels can also return hidden labels. Only active ones count, because a text
                // that the player can't see doesn't explain the quest.
                var shown = texts.Where(static text => text.Node.IsActive).Select(static text => text.Text).ToList();
                Assert.Contains(quest.QuestStatic!.Title, shown);
                Assert.Contains(quest.QuestStatic.Description, shown);
            }
        }
    }

    [Fact]
    public void A_completed_quest_is_the_first_of_its_list()
    {
        StartAtHome();
        // Takes the last quest, so that it must move to pass the test. Its status changes before
        // the window opens, because the order is checked on the first list that appears.
        var quest = User.GetQuests(QuestInfo.QuestTypeE.Daily)[^1];
        quest.Status = QuestInfo.QuestStatus.Complete;
        ScreenType.Quests.Open();
        WaitFor(ScreenType.Quests);
        var texts = FindLabels(Rows(ContainerRole.Items)[0].Node);
        Assert.Contains(texts, text => text.Text == quest.QuestStatic!.Description);
    }

    [Fact]
    public void A_quests_reward_can_be_taken_once_and_watching_a_video_replaces_a_quest()
    {
        Tweaks.Instance.AutoPlay = true;
        StartAtHome();
        CompleteErrand();
        ScreenType.Quests.Open();
        // CountRewards still includes the quest that is about to be claimed, hence the
        // subtraction. Completed quests are at the top, so this number is later also the index of
        // the first row without a reward. With two completed quests, it is 1: row 0 still has a
        // reward, and row 1 can be replaced.
        var (done, left) = (Done, CountRewards() - 1);
        var before = Balances();
        var row = Rows(ContainerRole.Items)[0];
        var take = row.GetButton(ButtonRole.Take)!;
        StepSeconds(0.5f);
        Click(take, ButtonRole.Take);
        // The new status may appear on the quest object from before the click or on the one that
        // the player's data holds now, so either of them ends the wait.
        Until(() => done.Status == QuestInfo.QuestStatus.Finished || User.Quests[done.Id].Status == QuestInfo.QuestStatus.Finished, "the reward");

        // The server sends the new state of the quests while the row of the finished quest is still disappearing. The
        // list must not be rebuilt before the row is gone.
        HearAll();
        Assert.Equal(StateRole.Disappear, row.LastState);
        // Gives the row time to disappear and the list time to be rebuilt. The rows can't be
        // counted sensibly before that.
        StepSeconds(2f);
        // The reward can be of different kinds, so the test only demands that one of the four
        // balances has changed.
        Assert.NotEqual(before, Balances());
        Assert.Equal(left, CountRewards());

        // The player opens another tab and comes back. The rows must have their buttons again.
        Press(ScreenType.Quests, ButtonRole.Challenge);
        Press(ScreenType.Quests, ButtonRole.Daily);
        StepSeconds(0.5f);
        // The row is looked up again, because the one from before the change of tab may no longer
        // be in the list.
        var open = Rows(ContainerRole.Items)[left];
        Assert.True(open.GetButton(ButtonRole.Refresh)!.Button.Node.IsActive);

        // The player watches a video to get another quest.
        var swapped = User.GetQuests(QuestInfo.QuestTypeE.Daily)[left];
        Click(open.GetButton(ButtonRole.Refresh)!, ButtonRole.Refresh);
        Press(ScreenType.PopupReplaceQuest, ButtonRole.Ok);
        WatchVideo();
        // Waits for both halves of the exchange: the old quest is gone, and one that counts as
        // rerolled is there.
        Until(() => !User.Quests.ContainsKey(swapped.Id) && User.Quests.Values.Any(static quest => quest.Rerolled != 0), "another quest");
        StepSeconds(1f);
        Assert.Equal(User.GetQuests(QuestInfo.QuestTypeE.Daily).Count, Rows(ContainerRole.Items).Count);
        IsKept();

        // Completed quests are the first ones of the list.
        int CountRewards() => Rows(ContainerRole.Items).Count(static view => view.GetButton(ButtonRole.Take)!.Button.Node.IsActive);
    }

    [Fact]
    public void A_stage_of_the_career_gives_rewards_for_each_task_and_for_the_whole_stage()
    {
        StartAtHome();
        var skip = CommandLine.Run(["skip_stage_to 2"]);
        // The command counts stages from 1, but the collection from 0, so stage 2 has the index 1.
        var stage = User.ChallengeCollectionData.ChallengeCollection[0].StageCollection[1];
        // The command's end alone isn't enough. The client must also have learned that the first
        // stage is complete.
        Until(() => skip.IsCompleted && stage.PrevStage!.IsCompleted, "the second stage");
        ScreenType.Quests.Open();
        Press(ScreenType.Quests, ButtonRole.Challenge);
        for (var task = 0; task < stage.TaskCollection.Count; task++)
        {
            RunCommands("complete_career_quest");
            Until(() => stage.TaskCollection[task].IsCompleted, "the task's end");
            StepSeconds(0.5f);
            var gold = User.Gold.Value;
            // Claimed tasks leave the list, so the task to claim is in the first row in each
            // round.
            Click(Rows(ContainerRole.ChallengeItems)[0].GetButton(ButtonRole.Take)!, ButtonRole.Take);
            if (task == 1)
            {
                // The player closes the window at once, usually before the server has given the reward. They must get
                // it anyway.
                ScreenType.Quests.Close();
                ScreenType.Quests.Open();
                // The window has been opened anew, so the career's tab must be chosen again before
                // the next rows can be read.
                Press(ScreenType.Quests, ButtonRole.Challenge);
            }

            Until(() => stage.TaskCollection[task].IsFinished, "the task's reward");
            // Is 0 for rewards other than gold, so the check below then demands that the gold
            // stays the same. For example, 200 gold must become 230 after a reward of 30 gold, but
            // remain 200 after cards.
            var paid = stage.TaskCollection[task].Proto.Reward.Data is Bonus.BonusMoney { MoneyType.Code: (int)MoneyId.Gold } money ? money.Money : 0;

            // The last task also gives the reward for the whole stage, so the gold is checked only for the others.
            if (task + 1 < stage.TaskCollection.Count)
            {
                Assert.Equal(gold + paid, User.Gold.Value);
            }

            StepSeconds(1.5f);
            // Cards open a window that would cover the next row. After the last task, the rewards
            // are looked at behind the loop, together with those of the stage.
            if (stage.TaskCollection[task].Proto.Reward.Data is Bonus.BonusCard && task + 1 < stage.TaskCollection.Count)
            {
                LookAtRewards();
            }
        }

        LookAtRewards();
        Until(() => stage.IsCompleted && !ScreenType.Reward.IsOpened(), "the stage's end");
        StepSeconds(2f);
        // The window must have moved on to the third stage, which has the index 2, and show all of
        // its tasks.
        Assert.Equal(stage.ChallengeData.StageCollection[2].TaskCollection.Count, Rows(ContainerRole.ChallengeItems).Count);
        Assert.Equal(StateRole.Challenge, WaitFor(ScreenType.Quests).LastState);
        IsKept();
    }

    /// <summary>
    /// The row of the next task is the one that has just left with the finished task. It must be back in its place.
    /// </summary>
    [Theory]
    [InlineData(60)]
    [InlineData(75)]
    [InlineData(144)]
    public void After_a_claim_the_next_task_is_visible(int framesPerSecond)
    {
        // Must be set before the game starts in the next line.
        _framesPerSecond = framesPerSecond;
        var stage = OpenStageWithCompletedTask();
        // ArrangeCareer makes sure that the stage has at least five tasks, so at least two rows
        // remain after the third claim.
        for (var task = 0; task < 3; task++)
        {
            StepSeconds(0.5f);
            Click(Rows(ContainerRole.ChallengeItems)[0].GetButton(ButtonRole.Take)!, ButtonRole.Take);
            Until(() => stage.TaskCollection[task].IsFinished, "the task's reward");
            StepSeconds(1.5f);
            if (stage.TaskCollection[task].Proto.Reward.Data is Bonus.BonusCard)
            {
                LookAtRewards();
            }

            StepSeconds(0.5f);
            // With five tasks, 4, 3 and 2 rows remain after the three claims.
            Assert.Equal(stage.TaskCollection.Count - task - 1, Rows(ContainerRole.ChallengeItems).Count);
            Assert.All(Rows(ContainerRole.ChallengeItems), CheckVisible);

            // The player can work on one task at a time.
            Assert.Equal(StateRole.Active, Rows(ContainerRole.ChallengeItems)[0].LastState);
            Assert.All(Rows(ContainerRole.ChallengeItems).Skip(1), static row => Assert.Equal(StateRole.Locked, row.LastState));
            // Prepares the next round, which needs a completed task in the first row.
            RunCommands("complete_career_quest");
        }

        // A row can be active and yet invisible, because it is outside of the screen or still
        // faded out. This checks the title's horizontal place, and then the opacity of each node
        // from the title up to the row, without the row itself. Nodes that have no AlphaGroup
        // count as opaque.
        void CheckVisible(ReferenceView row)
        {
            var title = row.GetText(TextRole.Description)!.Text.Node;
            Assert.InRange(title.Rect!.WorldBox.Center.X, 0f, Stage.Size.X);
            for (var node = title; node != row.Node; node = node.Parent!)
            {
                Assert.Equal(1f, node.Get<AlphaGroup>()?.Alpha ?? 1f);
            }
        }
    }

    [Fact]
    public void Tasks_glide_to_their_new_places_after_a_claim()
    {
        var stage = OpenStageWithCompletedTask();
        var (first, place) = (PlaceOfNext(), PlaceOfNext());
        Click(Rows(ContainerRole.ChallengeItems)[0].GetButton(ButtonRole.Take)!, ButtonRole.Take);
        Watch();
        LookAtRewards();
        // The last place is still the one from before the reward window, so a jump that happened
        // behind that window is noticed too.
        Watch();
        // Without this, the test would also pass if the task never moved.
        Assert.True(Vector2.Distance(first, place) > 100f);

        void Watch()
        {
            for (var end = Stage.Loop.Clock.RealTime + 1.5f; Stage.Loop.Clock.RealTime < end;)
            {
                Step();
                var now = PlaceOfNext();
                // The limit is a speed, so it is multiplied by the length of a frame. At 60 frames
                // per second, the task may move by less than 40 units from one frame to the next.
                Assert.True(Vector2.Distance(place, now) < 2400f * FrameSeconds, $"The task jumps from {place} to {now}");
                place = now;
            }
        }

        // Finds the task by its title, because its index changes from 1 to 0 when the first task
        // leaves. It throws if no visible row has the title, so the task must be in the list
        // during the whole movement.
        Vector2 PlaceOfNext() => Rows(ContainerRole.ChallengeItems).Select(static row => row.GetText(TextRole.Description)!)
            .First(text => text.Value == stage.TaskCollection[1].Title).Text.Node.Rect!.WorldBox.Center;
    }

    /// <summary>
    /// If tasks changed their size after a claim, the player would have to find everything again. The shown amount must
    /// not stay, because it would seem to be the next task's reward.
    /// </summary>
    [Fact]
    public void Tasks_keep_their_size_after_a_claim_in_wide_windows()
    {
        IsWide = true;
        var stage = OpenStageWithCompletedTask();
        Click(Rows(ContainerRole.ChallengeItems)[0].GetButton(ButtonRole.Take)!, ButtonRole.Take);
        StepSeconds(1f);
        LookAtRewards();
        RunCommands("complete_career_quest");
        Until(() => stage.TaskCollection[1].IsCompleted, "the next task's end");
        StepSeconds(0.5f);
        // The size before the second claim is the measure for all frames after it.
        var size = Size();
        Click(Rows(ContainerRole.ChallengeItems)[0].GetButton(ButtonRole.Take)!, ButtonRole.Take);
        var amount = default(Node);
        // The label appears only after the click. Its node is kept, because FindAmount finds only
        // active labels and couldn't return it once it is hidden.
        Until(() => (amount = FindAmount()) != null, "the amount");
        // Two tasks have been claimed by now, so three of five rows remain.
        Until(() => Rows(ContainerRole.ChallengeItems).Count == stage.TaskCollection.Count - 2, "the new list");
        // Compares the size in every frame for a second, so that a short change during the
        // animation is found as well.
        for (var end = Stage.Loop.Clock.RealTime + 1f; Stage.Loop.Clock.RealTime < end;)
        {
            Assert.Equal(size.X, Size().X, 1f);
            Assert.Equal(size.Y, Size().Y, 1f);
            Step();
        }

        Assert.False(amount!.IsActive);
        Assert.Empty(Errors);

        // Measures the second row, which is a waiting task both before and after the claim. The
        // row is looked up each time, because the list is rebuilt in between.
        Vector2 Size() => Rows(ContainerRole.ChallengeItems)[1].Node.Rect!.Size;

        Node? FindAmount()
        {
            // Searches the whole stage and not only the quests window. The second task of the
            // arranged stage pays this amount, so the text is "+50".
            return FindLabels(Stage.Root).Find(static text => text.Node.IsActive && text.Text == $"+{Gold}")?.Node;
        }
    }

    /// <summary>The task's money flies for half a second, and then the stage's reward opens.</summary>
    [Fact]
    public void The_last_task_of_a_stage_stays_until_the_next_reward_opens()
    {
        ArrangeCareer();
        StartAtHome();
        var task = User.ChallengeCollectionData.ChallengeCollection[0].StageCollection[0].TaskCollection.Single();
        RunCommands("complete_career_quest");
        Until(() => task.IsCompleted, "the task's end");
        ScreenType.Quests.Open();
        Press(ScreenType.Quests, ButtonRole.Challenge);
        StepSeconds(1f);
        // This row is kept from before the claim, so that the wait below watches the finished task
        // itself and not a row that takes its place.
        var row = Rows(ContainerRole.ChallengeItems).Single();
        Click(row.GetButton(ButtonRole.Take)!, ButtonRole.Take);
        var empty = 0;
        Until(
            () =>
            {
                // Counts the checks at which the row is hidden or its content is fully
                // transparent. The player would see an empty list then.
                empty += row.Node.IsActive && row.Node.Find("panel/all")!.Get<AlphaGroup>()!.Alpha > 0f ? 0 : 1;
                return ScreenType.Reward.IsOpened();
            },
            "the stage's reward");
        // A short gap of up to three checks is tolerated while the reward opens.
        Assert.InRange(empty, 0, 3);
        LookAtRewards();
        Assert.Empty(Errors);
    }

    /// <summary>The career consists of several challenges. The later ones begin in higher leagues.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Only_after_the_very_last_step_the_window_says_that_the_career_is_complete(bool isVeryLast)
    {
        IsWide = true;
        StartAtHome();
        var career = User.ChallengeCollectionData;
        var progress = new Amf();
        // Takes either all challenges or only the first one, whose end must not be announced as
        // the end of the career.
        foreach (var challenge in career.ChallengeCollection.Take(isVeryLast ? int.MaxValue : 1))
        {
            var stages = new Amf();
            foreach (var stage in challenge.StageCollection)
            {
                // Stage ids begin at 0, but the keys of the progress at 1, so the stage with the
                // id 0 is stored under "1". The challenge's id below is used unchanged.
                stages[$"{stage.Id + 1}"] = new Amf { ["complete"] = 1, ["tasks"] = Amf.NewArray() };
            }

            progress[$"{challenge.Id}"] = new Amf { ["stages"] = stages };
        }

        career.UpdateChallengeCollection(progress, doDispatch: true);
        ScreenType.Quests.Open();
        Press(ScreenType.Quests, ButtonRole.Challenge);
        StepSeconds(0.5f);
        var texts = FindLabels(WaitFor(ScreenType.Quests).Node);
        var phrase = User.Storage.GetPhrase(isVeryLast ? "Quests_career_done" : "Quests_stage_done");
        // Also fails if the phrase is visible twice. The label that it returns leads to the
        // picture beside it.
        var said = Assert.Single(texts, text => text.Node.IsActive && text.Text == phrase);

        // The picture above the text must not cover the step's card, although wide windows have little room.
        var picture = said.Node.Parent!.Find("picture")!.Rect!.WorldBox;
        var cards = WaitFor(ScreenType.Quests).GetScroller(ScrollerRole.Items)!.Scroller.Node.Rect!.WorldBox;
        // Compares only the vertical places: the whole picture must have smaller Y values than the
        // cards.
        Assert.True(picture.Max.Y < cards.Min.Y, $"The picture at {picture} covers the cards at {cards}");
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The window shows three stages, with the current one in the middle. The tasks of a stage appear when the previous
    /// stage is complete.
    /// </summary>
    [Fact]
    public void A_swipe_shows_the_next_stage_in_its_direction()
    {
        StartAtHome();
        RunCommands("skip_stage_to 3");
        Until(() => User.ChallengeCollectionData.ChallengeCollection[0].CurrentStage?.Id == 2, "the third stage");
        ScreenType.Quests.Open();
        Press(ScreenType.Quests, ButtonRole.Challenge);
        var list = WaitFor(ScreenType.Quests).GetScroller(ScrollerRole.Items)!.Scroller;
        var stages = new List<int>();
        // Is added only after the tab has opened, so the list holds the stages that the swipes
        // lead to.
        list.Snapped += stages.Add;
        // The list begins at index 2. A swipe to the right goes back and one to the left goes
        // forward, and 40 units are already enough. The five swipes therefore lead to 1, 0, 1, 2
        // and 3.
        foreach (var way in (float[])[40f, 150f, -40f, -150f, -150f])
        {
            var at = ScriptedHand.PlaceOf(list.Node);
            var swipe = new ScriptedHand(Stage).Drag(at, at + new Vector2(way, 0f));
            Until(() => swipe.IsCompleted, "the swipe");
            StepSeconds(1f);
        }

        Assert.Equal([1, 0, 1, 2, 3], stages);
        // The last swipe leads to the fourth stage. The third one isn't complete, so there are no
        // tasks to show yet.
        Assert.Empty(Rows(ContainerRole.ChallengeItems));
        Assert.Empty(Errors);
    }

    /// <summary>The connection is lost for a while. When the cards arrive, the player is already in a battle.</summary>
    [Fact]
    public void The_cards_of_a_career_task_are_shown_at_home_and_not_during_a_battle()
    {
        ArrangeCareer();
        StartAtHome();
        var task = User.ChallengeCollectionData.ChallengeCollection[0].StageCollection[1].TaskCollection[0];
        // Makes sure that the arranged reward really is cards, because the rest of the test would
        // prove nothing with gold.
        Assert.True(task.Proto.Reward.Data is Bonus.BonusCard);
        RunCommands("skip_stage_to 2", "complete_career_quest");
        Until(() => task.IsCompleted, "the task's end");
        ScreenType.Quests.Open();
        Press(ScreenType.Quests, ButtonRole.Challenge);
        StepSeconds(1.5f);
        var cards = CountCards();
        // The connection ends before the click, so the cards can't arrive before the battle has
        // begun.
        Get<EsrvManager>().Disconnect();
        Click(Rows(ContainerRole.ChallengeItems)[0].GetButton(ButtonRole.Take)!, ButtonRole.Take);
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        Streams.Raise(SyncEvent.Reconnect);
        Until(() => CountCards() > cards, "the task's reward");
        // Gives a reward window the time to open by mistake, before the next line checks that
        // there is none.
        StepSeconds(0.5f);
        Assert.False(ScreenType.Reward.IsOpened());
        Streams.Raise(UiEvent.FightModeReturnToBase);
        LookAtRewards();
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    /// <summary>When a stage with many tasks appears for the first time, its list scrolls up from the end.</summary>
    [Fact]
    public void The_career_begins_with_its_first_task_after_the_window_was_closed_while_the_list_scrolled()
    {
        ChangeContent("en/challenge.amf", static challenges =>
        {
            var tasks = challenges.Content.Values.First(static challenge => challenge.GetInt("id") == 1)["stages"].ToList()[0]["tasks"];
            // Repeats the first task until there are twelve, which makes the list too long for the
            // window.
            for (var count = tasks.ToList().Count; count < 12; count++)
            {
                tasks.Add(tasks.ToList()[0]);
            }
        });
        StartAtHome();
        ScreenType.Quests.Open();
        // The same object is used after the window has been closed and opened again, so a scroll
        // position left over from the first time would be seen.
        var list = WaitFor(ScreenType.Quests).GetObject(ObjectRole.Container)!.Get<ScrollArea>()!;
        Press(ScreenType.Quests, ButtonRole.Challenge);
        // Proves that the list is still on its way when Escape closes the window. Otherwise the
        // test wouldn't interrupt anything.
        Assert.True(list.Offset.Y > 100f, "The list doesn't scroll");
        Strike(Key.Escape);
        WaitFor(ScreenType.Home);
        ScreenType.Quests.Open();
        Press(ScreenType.Quests, ButtonRole.Challenge);
        Assert.Equal(0f, list.Offset.Y, 1f);
        StepSeconds(2f);
        // Checks again after two seconds, because the interrupted movement could continue later
        // and carry the list away from its first task.
        Assert.Equal(0f, list.Offset.Y, 1f);
        Assert.Empty(Errors);
    }

    /// <summary>Skips the windows after a battle, so that the game returns home by itself.</summary>
    protected override GameOptions ChangeGame(GameOptions options) => options with { IsUnwatched = true };

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    /// <summary>Shows the second stage of the career in the quests window. Its first task is completed.</summary>
    private ChallengeStageData OpenStageWithCompletedTask()
    {
        ArrangeCareer();
        StartAtHome();
        RunCommands("skip_stage_to 2", "complete_career_quest");
        var stage = User.ChallengeCollectionData.ChallengeCollection[0].StageCollection[1];
        Until(() => stage.TaskCollection[0].IsCompleted, "the task's end");
        ScreenType.Quests.Open();
        Press(ScreenType.Quests, ButtonRole.Challenge);
        StepSeconds(1f);
        return stage;
    }

    /// <summary>
    /// Lets the career begin with a stage that has one task, for gold. The first task of the second stage gives cards,
    /// and the next one gives gold.
    /// </summary>
    private void ArrangeCareer() => ChangeContent("en/challenge.amf", static challenges =>
    {
        var stages = challenges.Content.Values.First(static challenge => challenge.GetInt("id") == 1)["stages"].ToList();
        var (gold, tasks) = (new Amf { ["choice"] = "money", ["money"] = Gold, ["moneyType"] = (int)MoneyId.Gold }, stages[1]["tasks"].ToList());
        // Must be read before the next line replaces the array that contains it.
        var only = stages[0]["tasks"].ToList()[0];
        (stages[0]["tasks"] = Amf.NewArray()).Add(only);
        // Fills the second stage up to five tasks with its first one. If it has two, three are
        // added.
        for (var count = tasks.Count; count < 5; count++)
        {
            stages[1]["tasks"].Add(tasks[0]);
        }

        // Needs a second stage with at least two tasks of its own, because the second one gets the
        // gold.
        only["reward"] = tasks[1]["reward"] = gold;
        tasks[0]["reward"] = new Amf { ["choice"] = "card", ["rarity"] = "Common", ["count"] = 6 };
    });

    /// <summary>
    /// Leaves out inactive instances, which the container can still hold. The result is a snapshot
    /// in the container's order, so call this again after a claim or a change of tab. The quests
    /// window must be open.
    /// </summary>
    private static List<ReferenceView> Rows(ContainerRole role) =>
        [
            .. Window.GetWindow(ScreenType.Quests)!.GetContainer(role)!.Instances.Where(static item => item.IsActive)
                .Select(static item => item.Get<ReferenceView>()!)
        ];

    /// <summary>
    /// Tuples are compared by value, so one assertion covers all four amounts.
    /// </summary>
    private (int Tokens, int Points, int Gold, int Gems) Balances() =>
        (User.DoubleTokens.Value, User.BattlePassScores.Value, User.Gold.Value, User.Gems.Value);

    private void WatchVideo()
    {
        WaitFor(ScreenType.VideoStub);
        // Waits slightly longer than the video lasts, so that the player doesn't leave before its
        // end.
        StepSeconds(VideoStubWindow.Seconds + 0.2f);
        Press(ScreenType.VideoStub, ButtonRole.Exit);
    }

    /// <summary>
    /// The client's memory is gone after the restart, so equal balances must come from what was
    /// recorded outside of it. Call this only after the expected rewards have arrived.
    /// </summary>
    private void IsKept()
    {
        var before = Balances();
        EndGame();
        StartAtHome();
        Assert.Equal(before, Balances());
        Assert.Empty(Errors);
    }
}
