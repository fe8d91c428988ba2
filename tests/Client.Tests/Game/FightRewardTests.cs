/*
 * Opens the windows that follow a battle in the simulated game and reads their labels, rows and
 * buttons the way a player would see them. Tests that need a window first call StartBattle, which
 * leaves a bot duel standing in its preparation. They then usually pass a hand-made
 * FightRewardsContext to Show, so the numbers on screen are known in advance; a few reach the
 * window by winning or leaving the duel instead. Presses go through the fixture, which runs frames
 * until the window is on top. Where closing matters, the context's callback sets _isClosed and the
 * test waits for it.
 */
using Kesh.Client.App.Scenes;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Battle.Screens;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Quests;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Engine.Demos;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Tests the windows after a battle: the result, the rewards, and the extra rewards for videos.
/// </summary>
public sealed class FightRewardTests : GameFixture
{
    /// <summary>
    /// Twenty gold, the smallest useful content for a rewards window. The list is shared by the
    /// tests, so they must not change it; those that need more rewards build a new list around it.
    /// One test expects the text "20" from it.
    /// </summary>
    private static readonly List<RewardInfo> Rewards = [new(RewardType.Money, new MoneyInfo(MoneyId.Gold, 20), 20)];

    /// <summary>
    /// Set by the callback that a context receives for its end. xUnit creates a new instance for
    /// each test case, so it begins as false, but a test that waits for a second closing must reset
    /// it first.
    /// </summary>
    private bool _isClosed;

    /// <summary>
    /// The second value is the result whose chest must still be available after the chest of the
    /// first has been opened. The draw is paired with a victory, so a draw must not use up the
    /// winners' chest.
    /// </summary>
    [Theory]
    [InlineData(FightResultType.Victory, FightResultType.Defeat)]
    [InlineData(FightResultType.Nobody, FightResultType.Victory)]
    public void A_player_who_continues_can_get_a_chest_for_a_video(FightResultType result, FightResultType other)
    {
        StartBattle();
        // Adds up the copies, not the entries, because a chest may only give more copies of cards
        // that the player already owns.
        var cards = User.AvailCards.Sum(static card => card.Count);
        Show(ScreenType.FightRewardsDuel, new FightRewardsContext(result, () => _isClosed = true)
        {
            Rewards = Rewards, VideoChestAdAllowed = true,
        });
        // With a chest on offer, this button leads to the chest window and doesn't end the rewards
        // yet, so the callback hasn't run at this point.
        Press(ScreenType.FightRewardsDuel, ButtonRole.Continue);
        Press(ScreenType.Lootbox, ButtonRole.Video);
        WaitFor(ScreenType.Reward);
        // The condition runs frames itself: it lets a second pass, touches the reward window, and
        // repeats this until the callback has run. The window may already be gone after that
        // second, hence the null check.
        Until(
            () =>
            {
                StepSeconds(1f);
                Window.GetWindow(ScreenType.Reward)?.GetButton(ButtonRole.Overlay)!.Button.Click();
                return _isClosed;
            },
            "the way home");
        Assert.True(User.AvailCards.Sum(static card => card.Count) > cards);

        // After a chest, the player must wait for some time until a video gives the next one.
        _isClosed = false;
        Show(ScreenType.FightRewardsDuel, new FightRewardsContext(result, () => _isClosed = true)
        {
            Rewards = Rewards, VideoChestAdAllowed = true,
        });
        Press(ScreenType.FightRewardsDuel, ButtonRole.Continue);
        // If a chest were offered again, its window would open and wait for an answer. The
        // callback would then not run, and this wait would time out.
        Until(() => _isClosed, "the way home without a chest");

        // Winners and losers get different chests, and only one of them has been opened.
        User.PvpChestHelpCounter.Value = User.Storage.VideoSettings.HelpChestSteps[0];
        // _isClosed is still true from the round before, so this last part looks for the chest
        // window instead of the callback.
        Show(ScreenType.FightRewardsDuel, new FightRewardsContext(other, () => _isClosed = true)
        {
            Rewards = Rewards, VideoChestAdAllowed = true,
        });
        Press(ScreenType.FightRewardsDuel, ButtonRole.Continue);
        WaitFor(ScreenType.Lootbox);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_player_who_declines_the_video_continues_without_the_chest()
    {
        StartBattle();
        Show(ScreenType.FightRewardsDuel, new FightRewardsContext(FightResultType.Victory, () => _isClosed = true)
        {
            Rewards = Rewards, VideoChestAdAllowed = true,
        });
        Press(ScreenType.FightRewardsDuel, ButtonRole.Continue);
        var labels = FindLabels(WaitFor(ScreenType.Lootbox).Node);
        // Buttons with prices ignore clicks for the first half second after a window opens. This
        // test clicks without Press, which would otherwise wait for that.
        StepSeconds(0.6f);
        Assert.Single(labels, label => label.Text == User.Storage.GetPhrase("Bank_watch"));
        // The way to decline is found by its phrase, not by a button role. Single also fails if
        // the phrase appears twice or not at all.
        var click = new ScriptedHand(Stage).Click(labels.Single(label => label.Text == User.Storage.GetPhrase("Chest_no_video")).Node);
        Until(() => click.IsCompleted && _isClosed, "the way home");
        Assert.False(ScreenType.Lootbox.IsOpened());
    }

    [Fact]
    public void The_progress_of_errands_and_career_tasks_is_written_like_their_goals()
    {
        StartBattle();
        var errand = User.Quests.Values.First(static quest => quest.Status == QuestInfo.QuestStatus.Available);
        // The goal and the value have five digits so that the thousands separator shows up both in
        // "12,450/20,000" and in the gain "+12,450".
        User.UpdateQuests(new Amf { [$"{errand.Id}"] = new Amf { ["status"] = QuestInfo.Available, ["value"] = 12450, ["goal"] = 20000 } });

        // The task of the career is advanced by one.
        const int Task = 1;
        var career = User.ChallengeCollectionData.ChallengeCollection[0];
        // The update is sent twice, first with 0 and then with 1. The second one gives the
        // difference that the window must show as "+1".
        foreach (var beaten in (int[])[0, 1])
        {
            // Keys in the message count from one, but the collections count from zero. Task 1 is
            // therefore sent under "2", and stage "2" is read back below as StageCollection[1].
            var tasks = new Amf { [$"{Task + 1}"] = new Amf { ["status"] = QuestInfo.Available, ["value"] = beaten } };
            User.ChallengeCollectionData.UpdateChallengeCollection(
                new Amf { [$"{career.Id}"] = new Amf { ["stages"] = new Amf { ["1"] = new Amf { ["complete"] = 1 }, ["2"] = new Amf { ["tasks"] = tasks } } } },
                doDispatch: true);
        }

        Show(ScreenType.FightRewardsDuel, new FightRewardsContext(FightResultType.Victory, () => _isClosed = true) { Rewards = Rewards });
        var labels = FindLabels(WaitFor(ScreenType.FightRewardsDuel).Node);
        Assert.Contains(labels, static label => label.Text == "12,450/20,000");
        Assert.Contains(labels, static label => label.Text == "+12,450");

        // On a red badge, the progress would look like a button.
        var images = new List<Image>();
        // Collects the images while the page of the errand is shown, before the test turns to the
        // career task.
        Window.GetWindow(ScreenType.FightRewardsDuel)!.Node.GetAllInChildren(images);
        Assert.DoesNotContain(images, static image => image.Sprite?.Name == "ui/badge-count");

        Press(ScreenType.FightRewardsDuel, ButtonRole.Right);
        // The labels were gathered on the first page, but their texts are read only now. This
        // works as long as the window writes the next page into the same labels.
        Assert.Contains(labels, label => label.Text == $"1/{career.StageCollection[1].TaskCollection[Task].Proto.Goal}");
        Assert.Contains(labels, static label => label.Text == "+1");
    }

    /// <summary>Completed tasks come first. Among them, errands for the premium pass are in front.</summary>
    [Fact]
    public void The_result_of_a_battle_has_a_page_for_each_task_that_the_battle_has_advanced()
    {
        StartBattle();
        // Splits the quests by whether they need the premium pass. The first and the last ordinary
        // quest serve as two different errands, so the content must have at least two of them.
        var errands = User.Storage.Quests.Values.ToLookup(static quest => quest.IsPremium);
        (Quest begun, Quest done, Quest premium) = (errands[false].First(), errands[false].Last(), errands[true].First());
        User.Quests.Clear();
        // With a goal of 2, a value of 1 leaves the errand open and a value of 2 completes it. The
        // order here differs from the expected order of the pages, so the window has to sort them.
        foreach (var (quest, value) in new[] { (begun, 1), (done, 2), (premium, 2) })
        {
            User.Quests[quest.Id] = new QuestInfo(quest.Id, User.Storage)
            {
                Goal = 2, Value = value, Status = value == 2 ? QuestInfo.QuestStatus.Complete : QuestInfo.QuestStatus.Available,
            };
        }

        var adventure = User.Storage.Adventures.Values.First();
        // This is the task's key, not the task itself. It names the progress in the message below
        // and later finds the title in AdventureTasks.
        var duels = adventure.Stages[0].Tasks[0];
        var task = new Amf { ["value"] = 3, ["goal"] = 3, ["stage"] = 1, ["status"] = QuestInfo.Complete };
        User.UpdateAdventureCollection(new Amf
        {
            [$"{adventure.Id}"] = new Amf
            {
                ["startTime"] = Clock.GetUtcNow().ToUnixTimeSeconds(), ["stages"] = new Amf { ["1"] = new Amf { [$"{duels}"] = task } },
            },
        });
        // Sets the value from before the battle to 0, so that the 3 of 3 from the update counts as
        // progress made in this battle.
        User.AdventureCollection[0].StageCollection[0].GoalCollection[0].PrevValue = 0;
        Show(ScreenType.FightRewardsDuel, new FightRewardsContext(FightResultType.Victory, static () => { }) { Rewards = Rewards });
        var window = WaitFor(ScreenType.FightRewardsDuel);
        var pages = new List<string> { Read() };
        // The button to the right is hidden on the last page, which ends the loop.
        while (window.GetButton(ButtonRole.Right)!.Button.Node.IsActive)
        {
            Press(ScreenType.FightRewardsDuel, ButtonRole.Right);
            pages.Add(Read());
        }

        // The finished adventure task comes after both finished errands, but before the errand
        // that has only begun.
        Assert.Equal([premium.Description, done.Description, User.Storage.AdventureTasks[duels].Title, begun.Description], pages);

        string Read() => window.GetInnerRef(InnerRefRole.Quests)!.GetText(TextRole.Description)!.Value;
    }

    [Fact]
    public void All_rewards_of_a_won_duel_are_noted_for_the_home_screen()
    {
        StartBattle();
        (int Gold, int Keys, int Tokens) before = (User.Gold.Value, User.Keys.Value, User.Tokens.Value);
        // Ends the duel through the game itself, so the rewards come from the server and not from
        // a prepared context.
        Streams.Raise(DebugEvent.WinFight);
        Press(ScreenType.FightFinishDuel, ButtonRole.Ok);
        Press(ScreenType.FightRewardsDuel, ButtonRole.Continue);
        // ToDictionary throws if a currency was noted twice, so this also checks that there is one
        // entry for each type.
        var told = Get<FightRewardStorage>().Get().ToDictionary(static reward => reward.Type, static reward => reward.Count);
        Assert.Equal(
            (User.Gold.Value - before.Gold, User.Keys.Value - before.Keys, before.Tokens - User.Tokens.Value, User.Rating.Value),
            (told[CurrencyType.Gold], told[CurrencyType.Keys], told[CurrencyType.Token], told[CurrencyType.Rating]));
        // Without this, the comparison of the keys would also hold if the duel had given none.
        Assert.True(User.Keys.Value > before.Keys);
    }

    /// <summary>
    /// The rating also counts evenly to its new value. Doubled tokens count up to a number that is written like the
    /// others.
    /// </summary>
    [Theory, InlineData(false), InlineData(true)]
    public void The_fourth_reward_of_a_duel_begins_the_second_row(bool isWide)
    {
        // Must come before StartBattle, because the shape of the window is read when the game is
        // created.
        IsWide = isWide;
        StartBattle();
        // The new rating is 3000 with a difference of 1000, so the count begins at 2000. The
        // doubler of 1195 raises the 5 tokens of the context to 1200.
        var info = new FightResultInfo(
            new Amf
            {
                ["ev"] = new Amf
                {
                    ["0"] = new Amf
                    {
                        ["ec"] = "fightResult",
                        ["data"] = new Amf { ["rating"] = 3000, ["ratingMax"] = 3000, ["ratingDiff"] = 1000, ["bpScoreDoubler"] = 1195 },
                    },
                },
            },
            User.Storage);
        Show(ScreenType.FightRewardsDuel, new FightRewardsContext(FightResultType.Victory, static () => { })
        {
            Rewards =
            [
                new(RewardType.Rating, default, 1000), .. Rewards, new(RewardType.Money, new MoneyInfo(MoneyId.Keys, 2), 2),
                new(RewardType.Money, new MoneyInfo(MoneyId.Token, 5), 5),
            ],
            FightResultInfo = info,
        });
        var window = (FightRewardsDuelWindow)Window.GetWindow(ScreenType.FightRewardsDuel)!;
        // The context lists the keys before the tokens, but the window moves the tokens into the
        // first row and leaves the keys as the fourth reward.
        Assert.Equal(("1,000 20 5", "2"), (Read(ContainerRole.FirstItemsRow), Read(ContainerRole.SecondItemsRow)));

        var start = Loop.Clock.Time;
        StepSeconds(window.RatingAnimationDuration / 2f);
        // The share is measured, not assumed to be one half, because StepSeconds rounds up to
        // whole frames.
        var share = (Loop.Clock.Time - start) / window.RatingAnimationDuration;
        // Halfway, the label should read about 2,500. Without the comma and the initial 2000, 500
        // remain, which must lie between 450 and 550.
        Assert.InRange(int.Parse(window.GetText(TextRole.Rating)!.Value.Replace(",", "")) - 2000, (share * 1000) - 50, (share * 1000) + 50);
        StepSeconds(window.TokensAnimationDuration);
        Assert.Equal("1,000 20 1,200", Read(ContainerRole.FirstItemsRow));

        string Read(ContainerRole role) => string.Join(' ', window.GetContainer(role)!.Instances.Where(static item => item.IsActive)
            .Select(static item => item.Get<ReferenceView>()!.GetText(TextRole.Count)!.Value));
    }

    /// <summary>
    /// The zero in the middle gives no reward at all, while the negative 30 is kept with its sign.
    /// Only the calculation is tested, so no battle is started.
    /// </summary>
    [Fact]
    public void A_lost_duel_shows_how_many_spoons_the_player_has_lost() =>
        Assert.Equal([-30, 20], FightResultsManager.GetDuelRewards(-30, 0, 20).Select(static reward => reward.Count));

    [Theory, InlineData(false), InlineData(true)]
    public void Six_rewards_from_the_same_source_fit_into_its_row(bool isWide)
    {
        IsWide = isWide;
        StartBattle();
        var video = new Amf { ["choice"] = "money", ["money"] = 50, ["moneyType"] = (int)MoneyId.Gold };
        var data = new Amf { ["videoBonus"] = new Amf { ["0"] = video } };
        // Five currencies and the rating make six rewards. The amount of 1250 gives them long
        // texts, which makes the row hard to fill.
        MoneyId[] kinds = [MoneyId.Gold, MoneyId.Gems, MoneyId.Token, MoneyId.Keys, MoneyId.EventPoints];
        Show(ScreenType.FightRewardsDuel, new FightRewardsContext(FightResultType.Victory, static () => { })
        {
            Rewards = [new(RewardType.Rating, default, 36), .. kinds.Select(static kind => new RewardInfo(RewardType.Money, new MoneyInfo(kind, 1250), 1250))],
            FightResultInfo = new FightResultInfo(
                new Amf { ["ev"] = new Amf { ["0"] = new Amf { ["ec"] = "fightResult", ["data"] = data } } }, User.Storage),
        });
        StepSeconds(0.5f);
        var rows = Window.GetWindow(ScreenType.FightRewardsDuel)!.GetContainer(ContainerRole.Rewards)!.Instances.FindAll(static row => row.IsActive);
        Assert.Equal(2, rows.Count); // The battle and the video. There is no map that could give anything.
        var row = rows[0];
        var rewards = row.Get<ReferenceView>()!.GetContainer(ContainerRole.InnerRewards)!.Instances.FindAll(static reward => reward.IsActive);
        Assert.Equal(6, rewards.Count);
        // Compares the right edges in world coordinates, so the scale of the window is included on
        // both sides.
        Assert.All(rewards, reward => Assert.InRange(reward.Rect!.WorldBox.Max.X, row.Rect!.WorldBox.Min.X, row.Rect.WorldBox.Max.X));
    }

    [Fact]
    public void A_player_who_leaves_their_first_duel_sees_that_and_both_win_rates_but_no_advice()
    {
        StartBattle();
        ScreenType.FightEscape.Open();
        Press(ScreenType.FightEscape, ButtonRole.Ok);
        var result = WaitFor(ScreenType.FightFinishDuel);
        Assert.Equal((User.Storage.GetPhrase("Finish_left"), true), Read(result, TextRole.Title));
        Assert.Equal(("0%", true), Read(result, TextRole.PlayerWinRate));
        // The opponent's rate isn't known in advance, so only its visibility is checked. The
        // player's is 0% because the only duel was lost.
        Assert.True(Read(result, TextRole.OpponentWinRate).IsShown);
        // Both rounds show a defeat. Only HasLeft differs, and it alone must decide the title.
        foreach (var hasLeft in new[] { true, false })
        {
            Show(ScreenType.FightRewardsDuel, new FightRewardsContext(FightResultType.Defeat, () => { }) { Rewards = Rewards, HasLeft = hasLeft });
            var rewards = WaitFor(ScreenType.FightRewardsDuel);
            Assert.Equal((User.Storage.GetPhrase(hasLeft ? "Finish_left" : "Finish_defeat"), true), Read(rewards, TextRole.Title));
            Assert.Equal(("0%", true), Read(rewards, TextRole.PlayerWinRate));
            // The window must have no such text at all; a hidden one would fail here.
            Assert.Null(rewards.GetText(TextRole.Tip));
            Press(ScreenType.FightRewardsDuel, ButtonRole.Close);
        }

        static (string Text, bool IsShown) Read(Window window, TextRole role) =>
            (window.GetText(role)!.Value, window.GetText(role)!.Text.Node.IsActive);
    }

    [Fact]
    public void A_lost_heart_can_be_restored_once_in_an_adventure_run()
    {
        StartBattle();
        // The player manager belongs to the battle scene, so it is taken from the level of the
        // scene and not from the project's services.
        var (run, player) = (User.AdventureMode, Stage.Root.GetInChildren<SceneLevel>()!.Level!.Get<PlayerManager>());
        (run.Active, run.Lives, player.Lifes.Value) = (true, 1, 1);
        // Null means that OnResult hasn't been called, which differs from the answer false.
        var choice = (bool?)null;
        Show(ScreenType.FightRewardsDuel, new FightRewardsContext(FightResultType.Victory, () => _isClosed = true)
        {
            Rewards = Rewards, StageNumber = 1, StageMax = 12, HeartsResurrectAdAllowed = true, OnResult = goesOn => choice = goesOn,
        });
        var offer = WaitFor(ScreenType.FightRewardsDuel).GetInnerRef(InnerRefRole.Quests)!;
        StepSeconds(0.5f);
        // The button belongs to the inner reference and not to the window itself, so Press, which
        // asks the window for its buttons, isn't used.
        var click = new ScriptedHand(Stage).Click(offer.GetButton(ButtonRole.RestoreHeart)!.Button.Node);
        Until(() => click.IsCompleted && run.Lives == 2, "the heart");
        // The heart must arrive both in the run and in the running battle, and the run must count
        // that it was restored once.
        Assert.Equal((2, 1), (player.Lifes.Value, run.HeartsResurrectCount));
        WaitFor(ScreenType.FightRewardsDuel);
        Assert.False(offer.GetButton(ButtonRole.RestoreHeart)!.Button.Node.IsActive);

        // The game asks whether the player really wants to leave the run. They first say no, and then yes.
        Press(ScreenType.FightRewardsDuel, ButtonRole.Close);
        Press(ScreenType.PopupTwoOptions, ButtonRole.Right);
        Assert.Null(choice);
        Press(ScreenType.FightRewardsDuel, ButtonRole.Close);
        Press(ScreenType.PopupTwoOptions, ButtonRole.Left);
        Until(() => _isClosed, "the run's end");
        // For a nullable value, this also fails on null, so OnResult must really have been called
        // with false.
        Assert.False(choice);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Only_the_last_stage_of_a_run_says_that_all_opponents_are_defeated()
    {
        StartBattle();
        // Stages count from zero here: of 12 stages, 11 is the last, and 10 still has one after
        // it.
        foreach (var stage in (int[])[10, 11])
        {
            Show(ScreenType.FightRewardsDuel, new FightRewardsContext(FightResultType.Victory, static () => { })
            {
                Rewards = Rewards, StageNumber = stage, StageMax = 12,
            });
            var labels = FindLabels(WaitFor(ScreenType.FightRewardsDuel).Node);
            // The label must also be active, since the window may contain the phrase in a hidden
            // node.
            Assert.Equal(stage == 11, labels.Exists(label => label.Node.IsActive && label.Text == User.Storage.GetPhrase("FightRewards_last_stage")));
            Assert.Equal(stage == 10, labels.Exists(label => label.Node.IsActive && label.Text == User.Storage.GetPhrase("FightRewards_next_stage")));
            Press(ScreenType.FightRewardsDuel, ButtonRole.Continue);
        }
    }

    /// <summary>
    /// There was no co-op battle, so the server refuses to double the gold. The player may try again.
    /// </summary>
    [Fact]
    public void Rewards_arent_doubled_if_the_server_refuses()
    {
        StartBattle();
        var gold = User.Gold.Value;
        Show(ScreenType.FightRewardsCoop, new FightRewardsContext(FightResultType.Victory, static () => { }) { Rewards = Rewards });
        Press(ScreenType.FightRewardsCoop, ButtonRole.WatchAd);
        // The refusal is recognised by its code in the log. The frames after it give the window
        // time to react before its button is checked.
        Until(() => Array.Exists(Log, static line => line.Contains("NO_REWARD")), "the refusal");
        Step(5);
        Assert.Equal(gold, User.Gold.Value);
        Assert.True(WaitFor(ScreenType.FightRewardsCoop).GetButton(ButtonRole.WatchAd)!.Button.Node.IsActive);
    }

    /// <summary>
    /// Each side starts with as many hearts as the number of rounds needed to win. It loses one for each lost round,
    /// and also for each draw.
    /// </summary>
    [Fact]
    public void The_result_of_a_coop_battle_shows_the_hearts_that_are_left()
    {
        StartBattle();
        User.Storage.GameSettings.WinRoundsCount = 3;
        // Opens the window a second time to check that hearts lost in the first showing don't
        // carry over.
        for (var time = 0; time < 2; time++)
        {
            ScreenType.CoopFinish.Open(new CoopFinishContext(
                true, [WinnerType.Blue, WinnerType.Nobody, WinnerType.Blue], [new MoneyInfo(MoneyId.Gold, 45)], () => _isClosed = true));
            var window = WaitFor(ScreenType.CoopFinish);
            // Of three hearts, the player loses one for the draw and keeps 2. The opponent loses
            // one for the draw and two for Blue's victories, which leaves 0.
            Assert.Equal((2, 0), (CountHearts(window, ContainerRole.PlayerHearts), CountHearts(window, ContainerRole.OpponentHearts)));
            Press(ScreenType.CoopFinish, ButtonRole.Ok);
            Assert.True(_isClosed);
        }

        // Lost hearts stay visible in another state. The visible ones must therefore match the
        // rounds needed to win, and only those in the active state are counted as left.
        int CountHearts(Window window, ContainerRole role)
        {
            var hearts = window.GetContainer(role)!.Instances.FindAll(static heart => heart.IsActive);
            Assert.Equal(User.Storage.GameSettings.WinRoundsCount, hearts.Count);
            return hearts.Count(static heart => heart.Get<ReferenceView>()!.LastState == StateRole.Active);
        }
    }

    /// <summary>
    /// Only opens the window and runs no frame. Callers that need it on top, or need its animations
    /// to advance, must wait themselves.
    /// </summary>
    private static void Show(ScreenType screen, FightRewardsContext context) => screen.Open(context);

    /// <summary>Starts a duel, because the windows for a battle's result and rewards can't open at home.</summary>
    private void StartBattle()
    {
        // Keeps the duel in its preparation, so that no round begins behind the windows under
        // test. The setting is global; Dispose of the fixture turns it off again.
        Tweaks.Instance.InfinitePreparation = true;
        StartAtHome();
        // The offers of chests, hearts and doubled rewards depend on a video, so one must be
        // available before the windows open.
        Until(() => Project.AppContext.IsAdAvail.Value, "a video");
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        // The HUD is checked first because the scene has a battle context to ask only once the
        // battle is there.
        Until(
            () => ScreenType.HudNew.IsOpened()
                && Stage.Root.GetInChildren<SceneLevel>()!.Level!.Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation,
            "the battle");
        StepSeconds(1f);
    }
}
