/*
 * Brings the player's data into a certain state and checks what the home screen, the top bar and
 * the windows with news and chests make of it. Each test starts with StartAtHome. Then it either
 * sends console commands and waits for their result, or it sets the user's values directly and
 * raises the matching event where one is needed. Frames pass only in calls such as Step, Until and
 * WaitFor, so a check that directly follows a change expects the screen to react at once. The last
 * test measures what the screen costs while nothing happens.
 */
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Meta.Home;
using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Platform.Phone;
using Kesh.Client.Records;
using Kesh.Client.Tests.Game;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Quests;
using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Server;
using Kesh.Testing;

namespace Kesh.Client.Tests.Meta.Home;

/// <summary>Tests the news and rewards that the home screen shows.</summary>
public sealed class HomeNewsTests : GameFixture
{
    [Fact]
    public void A_new_league_is_announced_once()
    {
        Tweaks.Instance.SkipPopupsOnStart = true;
        StartAtHome();
        var league = User.Storage.SortedLeagues[3];
        var rating = league.GetRatingToAchieve();
        RunCommands($"set_rating {rating}");
        // The result of the command takes some frames to arrive. The app must not be reloaded
        // before that, or it would start with the old rating.
        Until(() => User.RatingMax.Value == rating, "the rating");
        Streams.Raise(SyncEvent.ReloadApp);
        var greeting = WaitFor(ScreenType.NewLeague);
        Assert.Equal(league.Title, greeting.GetText(TextRole.League)!.Value);
        Press(ScreenType.NewLeague, ButtonRole.Ok);
        WaitFor(ScreenType.Home);
        Streams.Raise(SyncEvent.ReloadApp);
        // Gives the reload time to begin. Otherwise, the next line could still find the old home
        // screen and return at once.
        Step(2);
        WaitFor(ScreenType.Home);
        // An announcement might also come a little later than the home screen, so the test waits
        // before it says that there is none.
        StepSeconds(1);
        Assert.False(ScreenType.NewLeague.IsOpened());
        Assert.Empty(Errors);
    }

    /// <summary>The player has got the card from a chest and has already upgraded it.</summary>
    [Fact]
    public void A_new_league_shows_its_cards_at_the_levels_that_they_have()
    {
        StartAtHome();
        // The player must not have any card of this league yet, or the next line would add it a
        // second time.
        var league = User.Storage.SortedLeagues.First(league => league.Cards.Count > 0 && !league.Cards.Exists(User.HasCard));
        // The last argument is the index of the level, which starts at 0. So 3 is shown as level
        // 4.
        league.Cards.ForEach(id => User.AvailCards.Add(new CardInfo(User.Storage.Cards[id], id, 3)));
        ScreenType.NewLeague.Open(league);
        PressItem(ScreenType.NewLeague, ContainerRole.Cards);
        Assert.Equal("4", WaitFor(ScreenType.CardPopup).GetInnerRef(InnerRefRole.Self)!.GetText(TextRole.Level)!.Value);
    }

    /// <summary>
    /// The bar has only seven marks, so the last rewards of a league may have none. The next reward has a bubble
    /// instead of a mark. It is the first one that the player hasn't taken, even if they have already reached higher
    /// ones.
    /// </summary>
    [Fact]
    public void The_marks_and_the_bubble_on_the_leagues_bar_are_where_its_rewards_are()
    {
        StartAtHome();
        var home = Window.GetWindow(ScreenType.Home)!;
        var marks = home.GetContainer(ContainerRole.Separators)!;
        // The marks are spread over the width of their container, so its box serves as the measure
        // for all places.
        var (bar, rewards) = (marks.Rect!.WorldBox, User.Storage.SortedLeagues[0].RatingRewards.ConvertAll(static reward => reward.Rating));
        AssertPlaces(next: 1);
        // The rating is now beyond the third reward, but none has been taken. So the bubble must
        // stay at the first.
        User.RatingMax.Value = rewards[2] + 1;
        AssertPlaces(next: 1);
        User.CollectedRatingRewards.Add(rewards[0]);
        User.CollectedRatingRewards.Add(rewards[1]);
        // The event is raised after both rewards are noted, so the bubble moves from the first
        // straight to the third.
        Streams.Raise(SyncEvent.CollectedRatingRewardsUpdated);
        AssertPlaces(next: 3);
        User.CollectedRatingRewards.Add(rewards[2]);
        Streams.Raise(SyncEvent.CollectedRatingRewardsUpdated);
        AssertPlaces(next: 4);

        // Compares the places with the numbers of the rewards. The bubble comes first.
        void AssertPlaces(int next)
        {
            Step();
            // With 9 rewards, of which the third is next, the expected numbers are 3 for the
            // bubble and then 1, 2, 4, 5, 6, 7 and 8 for the marks. The rewards divide the bar
            // into 10 equal parts, so the bubble's centre is at 0.3 of the width, and 0.3 × 10
            // gives "3.0". Rounding to one decimal allows for small differences in the layout.
            Assert.Equal(
                Enumerable.Range(1, rewards.Count).Where(number => number != next).Take(7).Prepend(next).Select(static number => $"{number}.0"),
                marks.Instances.Select(static mark => mark.GetInChildren<Image>()!.Node).Prepend(home.GetObject(ObjectRole.Bubble)!)
                    .Select(node => $"{(node.Rect!.WorldBox.Center.X - bar.Min.X) / bar.Size.X * (rewards.Count + 1):0.0}"));
        }
    }

    /// <summary>Some players can't tell a green badge from a red one, or a pale button from a usual one.</summary>
    [Fact]
    public void Locks_and_ticks_say_without_colours_what_is_closed_and_which_badges_count_rewards()
    {
        StartAtHome();
        var home = Window.GetWindow(ScreenType.Home)!;
        var (adventure, errands) = (home.GetButton(ButtonRole.Coop)!.Button.Node, home.GetInnerRef(InnerRefRole.Quests)!.Node);
        Assert.Equal((true, false), (Shows(adventure, "ui/badge-lock"), Shows(errands, "ui/badge-done")));
        RunCommands("complete_career_quest", "all_cards");
        // The screen shows the results of the commands some frames later. Both changes last, so it
        // doesn't matter which of them comes first.
        Until(() => !Shows(adventure, "ui/badge-lock"), "the way into adventures");
        Until(() => Shows(errands, "ui/badge-done"), "the tick");
    }

    [Fact]
    public void Home_says_when_the_tokens_are_used_up_or_complete_and_when_the_next_ones_count_double()
    {
        StartAtHome();
        var (home, cap) = (Window.GetWindow(ScreenType.Home)!, User.BattlePassScoresCap.Value);
        var jar = home.GetText(TextRole.Storage)!;
        User.MoneyRegeneration[(int)MoneyId.Token].NextAppendValue.Value = 5;
        // Each case has the number of tokens, whether the jar counts as empty and whether the
        // countdown is shown. The full jar comes second, so the countdown must first disappear and
        // then come back.
        foreach (var (tokens, isEmpty, isCounting) in ((int, bool, bool)[])[(cap - 1, false, true), (cap, false, false), (1, false, true), (0, true, true)])
        {
            User.Tokens.Value = tokens;
            Assert.Equal($"{tokens}/{cap}", jar.Value);
            // The text and the picture must agree in each case, and both must be gone while there
            // is at least one token.
            Assert.Equal((isEmpty, isEmpty), (Says(home, "Home_storage_empty"), Shows(jar.Text.Node.Parent!, "ui/badge-alert")));
            Assert.Equal(isCounting, home.GetObject(ObjectRole.Countdown)!.IsActive);
        }

        var doubled = home.GetText(TextRole.BonusTokenCount)!;
        // There are no double tokens yet, so the number must be hidden instead of showing 0.
        Assert.False(doubled.Text.Node.IsActive);
        User.DoubleTokens.Value = 1;
        Assert.Equal(("1", true), (doubled.Value, doubled.Text.Node.IsActive));
    }

    [Fact]
    public void Home_shows_how_many_points_the_next_reward_of_the_pass_needs_or_that_it_can_be_taken()
    {
        StartAtHome();
        var home = Window.GetWindow(ScreenType.Home)!;
        // The season depends on the date, so it is taken by the test's own clock.
        var season = User.Storage.SeasonSettings.GetCurrentSeason(Clock.GetUtcNow().UtcDateTime)!.BattlePassRewards!;
        var progress = home.GetText(TextRole.Progress)!;
        var (first, second, last) = (season.Stages[0].Points, season.Stages[1].Points, season.Stages[^1].Points);
        // If the first two stages need 10 and 25 points, 9 points show "9 / 10", and 10 show the
        // reward. Once it is taken, "0 / 15" counts from that stage to the next. After the last
        // stage, the count goes on towards the bonus level. Some neighbouring cases have the same
        // points and differ only in what has been taken, so the screen must react to that as well.
        foreach (var (points, collected, expected) in ((int, int, string)[])
        [
            (first - 1, 0, $"{first - 1} / {first}"), (first, 0, "reward"), (first, first, $"0 / {second - first}"),
            (last, season.Stages[^2].Points, "reward"), (last, last, $"0 / {season.BonusLevelPoints}"),
        ])
        {
            // A stage is known by its points. The collection grows from case to case, so stages
            // from earlier ones are passed over.
            season.Stages.FindAll(stage => stage.Points <= collected && !User.CollectedBattlePassRewards.Contains(stage.Points))
                .ForEach(stage => User.CollectedBattlePassRewards.Add(stage.Points));
            User.BattlePassScores.Value = points;
            // If neither the numbers nor the phrase are shown, the result is an empty text, which
            // doesn't match any case.
            Assert.Equal(expected, progress.Text.Node.IsActive ? progress.Value : Says(home, "Home_pass_reward") ? "reward" : "");
        }
    }

    [Fact]
    public void A_video_before_a_duel_promises_the_gold_that_it_gives_and_is_offered_a_few_times_a_day()
    {
        ChangeContent("all/videoSettings.amf", static videos =>
        {
            // The variable and the content refer to the same array, so the rewards added below
            // become part of the settings. Two sums of gold show that the offer adds them up: 50 +
            // 20 = 70.
            var rewards = videos["pvpVideoRewards"] = Amf.NewArray();
            rewards.Add(new Amf { ["choice"] = "money", ["money"] = 50, ["moneyType"] = (int)MoneyId.Gold });
            rewards.Add(new Amf { ["choice"] = "money", ["money"] = 20, ["moneyType"] = (int)MoneyId.Gold });
        });
        StartAtHome();
        var videos = User.Storage.VideoSettings;
        // The offer appears only after a certain number of fights, so the test jumps to it.
        User.FightsCount.Value = videos.FightsCountForAdv;
        var offer = Window.GetWindow(ScreenType.Home)!.GetInnerRef(InnerRefRole.WidgetDuel)!;
        Until(() => offer.Node.IsActive, "the offer");
        Assert.Equal("+70", offer.GetText(TextRole.MoneyCount)?.Value);

        // One video below the limit, the offer must still be there. At the limit, it must be gone.
        Watch(videos.PvpVideoDailyLimit - 1);
        Assert.True(offer.Node.IsActive);
        Watch(videos.PvpVideoDailyLimit);
        Assert.False(offer.Node.IsActive);
        Pass(TimeSpan.FromDays(1));
        // The offer is checked right after this change, which gives the screen a reason to look at
        // the new day. The test itself doesn't reset the count of videos.
        User.FightsCount.Value++;
        Assert.True(offer.Node.IsActive);

        // Sets the number of videos watched so far and doesn't add to it. It is read from data in
        // the form in which Parse expects it, without playing a video.
        void Watch(int count) => User.DuelVideoBonus.Parse(new Amf { ["pvpVideoCounter"] = count });
    }

    [Fact]
    public void A_completed_errand_for_the_premium_pass_is_a_reward_only_for_players_who_have_the_pass()
    {
        StartAtHome();
        var errand = new QuestInfo(User.Storage.Quests.Values.First(static quest => quest.IsPremium)) { Status = QuestInfo.QuestStatus.Complete };
        // Any other completed errand would also bring the tick, so the one for the pass must be
        // alone.
        User.Quests.Clear();
        User.Quests[errand.Id] = errand;
        foreach (var hasPass in (bool[])[false, true])
        {
            User.HasPremium.Value = hasPass ? 1 : 0;
            // The errand stays the same in both rounds. The event makes the screen decide again,
            // now with or without the pass.
            Streams.Raise(UiEvent.QuestsNotificationUpdated);
            Assert.Equal(hasPass, Shows(Window.GetWindow(ScreenType.Home)!.GetInnerRef(InnerRefRole.Quests)!.Node, "ui/badge-done"));
        }
    }

    [Fact]
    public void The_event_has_a_mark_as_soon_as_the_player_has_enough_points_for_a_reward()
    {
        StartAtHome();
        RunCommands($"set_rating {User.Storage.SortedLeagues[^1].GetRatingToAchieve()}");
        Until(() => User.AdventureCollection.Count == 1, "the event");
        var needed = User.Storage.Adventures[User.AdventureCollection[0].Id].Progress[0].Points;
        // One point below the first reward and exactly at it, since the mark must appear as soon
        // as the number is reached.
        foreach (var points in (int[])[needed - 1, needed])
        {
            User.EventPoints.Value = points;
            var views = new List<ReferenceView>();
            Window.GetWindow(ScreenType.Home)!.Node.GetAllInChildren(views);
            // The view is found by its id among all views of the home screen. Single throws if
            // there are none or several.
            Assert.Equal(
                points == needed ? StateRole.ShowNotificationBadge : StateRole.HideNotificationBadge,
                views.Single(static view => view.RefId == "event").LastState);
        }
    }

    [Fact]
    public void A_video_beside_the_button_for_adventures_isnt_used_up_by_duels()
    {
        StartAtHome();
        RunCommands("all_cards");
        HearAll();
        WaitFor(ScreenType.Home);
        User.FightsCount.Value = User.Storage.VideoSettings.FightsCountForAdv;
        var home = Window.GetWindow(ScreenType.Home)!;
        var (duel, adventure) = (home.GetInnerRef(InnerRefRole.WidgetDuel)!, home.GetInnerRef(InnerRefRole.WidgetCoop)!);
        // Both offers must be there before the video. Otherwise, the check at the end could
        // succeed with an offer that was never shown.
        Until(() => duel.LastState == StateRole.Active && adventure.LastState == StateRole.Active, "the offers");
        WaitFor(ScreenType.Home);
        StepSeconds(1f);
        Click(adventure.GetButton(ButtonRole.Select)!, ButtonRole.Select);
        WaitFor(ScreenType.VideoStub);
        StepSeconds(VideoStubWindow.Seconds + 0.2f);
        Press(ScreenType.VideoStub, ButtonRole.Exit);
        HearAll();
        // Only the offer that the player used may be gone. The one for duels must still be active.
        Assert.Equal((StateRole.Active, StateRole.Inactive), (duel.LastState, adventure.LastState));
    }

    [Fact]
    public void New_levels_of_the_castle_are_shown_one_after_the_other()
    {
        StartAtHome();
        var level = User.CastleLevel.Value;
        User.CastleLevel.Value = level + 1;
        var window = WaitFor(ScreenType.NewCastleLevel);
        // The second level is reached while the window still shows the first. The number must not
        // change under the player's eyes, but wait for the click on OK.
        User.CastleLevel.Value = level + 2;
        StepSeconds(2);
        Assert.Equal($"{level + 1}", window.GetText(TextRole.Level)!.Value);
        Press(ScreenType.NewCastleLevel, ButtonRole.Ok);
        StepSeconds(2);
        // It is the same window as before, now with the level that had to wait.
        Assert.Equal($"{level + 2}", window.GetText(TextRole.Level)!.Value);
        Press(ScreenType.NewCastleLevel, ButtonRole.Ok);
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    /// <summary>The number changes in the middle of an animation. The player clicks on OK before that.</summary>
    /// <param name="isInRow">Whether the castle reaches the next level before the click.</param>
    [Theory, InlineData(false), InlineData(true)]
    public void A_hasty_player_also_sees_how_the_number_of_the_castles_next_level_changes(bool isInRow)
    {
        StartAtHome();
        var level = User.CastleLevel.Value;
        User.CastleLevel.Value = level + 1;
        var window = WaitFor(ScreenType.NewCastleLevel);
        // If the levels don't come in a row, this assigns the value that is already there and
        // changes nothing. The next level is then reached only after the click.
        User.CastleLevel.Value = level + (isInRow ? 2 : 1);
        // Short enough to click before the number has changed.
        StepSeconds(0.2f);
        Click(window.GetButton(ButtonRole.Ok)!, ButtonRole.Ok);
        User.CastleLevel.Value = level + 2;
        WaitFor(ScreenType.NewCastleLevel);
        Step(3);
        // The window for the next level starts with the old number and changes it during the
        // animation. After three frames, the old one must still be visible, even though the player
        // cut the first animation short.
        Assert.Equal($"{level + 1}", window.GetText(TextRole.Level)!.Value);
        StepSeconds(1f);
        Assert.Equal($"{level + 2}", window.GetText(TextRole.Level)!.Value);
    }

    [Fact]
    public void Flying_rewards_raise_the_counter_when_they_arrive()
    {
        StartAtHome();
        var shown = Stage.Root.GetInChildren<TopPanelWindow>()!;
        // A new player has 500 gold.
        Assert.Equal("500", shown.GetText(TextRole.Gold)!.Value);
        // The player owns the gold from this moment, but the top bar must go on showing the old
        // amount until the coins arrive.
        User.Gold.Value += 40;
        Window.GetWindow(ScreenType.Home)!.Refs.RunEmitter(CurrencyType.Gold, 40);
        StepSeconds(0.5f);
        Assert.Equal("500", shown.GetText(TextRole.Gold)!.Value);
        // The 40 gold don't arrive at once. The first coin brings 10, and the counter ends at 540.
        Until(() => shown.GetText(TextRole.Gold)!.Value == "510", "the first coin");
        Until(() => shown.GetText(TextRole.Gold)!.Value == "540", "the last coin");
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_icon_of_each_amount_jumps_when_a_reward_lands_on_it()
    {
        StartAtHome();
        foreach (var type in (AnchorType[])
            [AnchorType.Gems, AnchorType.Gold, AnchorType.Rating, AnchorType.CastleExperience, AnchorType.Token, AnchorType.Keys])
        {
            var anchor = GetInScene<RewardAnchors>().Get(type)!;
            anchor.Trigger();
            Step(2);
            Assert.True(anchor.Target.Node.LocalScale.X > 1f, $"{type} doesn't move");
            StepSeconds(0.3f);
            // Compared without a tolerance, so the animation has to end exactly at the normal
            // size.
            Assert.Equal(1f, anchor.Target.Node.LocalScale.X);
        }
    }

    [Fact]
    public void The_amount_of_a_taken_reward_disappears_soon_or_with_the_window_that_shows_it()
    {
        StartAtHome();
        ScreenType.Settings.Open();
        var window = WaitFor(ScreenType.Settings);
        ShowAmount();
        StepSeconds(1.8f);
        Assert.False(IsShown());
        ShowAmount();
        // This screen stays open only for the check. The amount must be gone without a frame in
        // between.
        ScreenType.LoadingSplashScreen.Open();
        Assert.False(IsShown());
        ScreenType.LoadingSplashScreen.Close();
        ShowAmount();
        ScreenType.Settings.Close();
        Step();
        Assert.False(IsShown());

        // Also checks that the amount can be seen. Without this, the checks for its absence would
        // succeed even if it were never shown.
        void ShowAmount()
        {
            GetInScene<MoneyEffect>().Show(window, Stage.Size / 2f, MoneyId.Gold, 1500);
            Step();
            Assert.True(IsShown());
        }

        bool IsShown()
        {
            var views = new List<ReferenceView>();
            Stage.Root.GetAllInChildren(views);
            // Looks through the views of the whole stage, since the amount need not belong to the
            // window. The text has a comma between the thousands, so 1500 is "+1,500".
            return views.Exists(static view => view.Texts.Any(static text => text.Value == "+1,500"));
        }
    }

    [Fact]
    public void A_developer_command_lets_rewards_fly_and_bubbles_can_show_a_picture()
    {
        StartAtHome();
        var shown = Stage.Root.GetInChildren<TopPanelWindow>()!;
        RunCommands("fly_out gold 60");
        // The gold already belongs to the player, so the counter must first fall by 60 to 440. The
        // first coin brings it to 455, and the last one back to 500.
        Until(() => shown.GetText(TextRole.Gold)!.Value == "455", "the first of the coins that the player has already");
        Until(() => shown.GetText(TextRole.Gold)!.Value == "500", "the last one");

        var icon = ResourceManagerExt.LoadResource<Sprite>("icons/key");
        new SimpleInfoBubbleContext { Text = "a key", Icon = icon, Anchor = Window.GetWindow(ScreenType.Home)!.Rect }.Open();
        // Without an image, the result is the default pair of false and null, so the comparison
        // fails with a clear message instead of an exception.
        Assert.Equal((true, icon), WaitFor(ScreenType.InfoBubble).GetImage(ImageRole.Icon) is { } image ? (image.Node.IsActive, image.Sprite) : default);
        Assert.Empty(Errors);

        // Nothing can fly with an amount of 0, so the console must report it. The list of errors
        // was empty until here, so this is the only entry.
        RunCommands("fly_out gold 0");
        Assert.Equal(["#console# 0 is nothing that could fly"], Errors);
    }

    [Fact]
    public void The_touch_that_closes_an_explanation_does_not_bring_it_back()
    {
        StartAtHome();
        Press(ScreenType.Home, ButtonRole.Info);
        WaitFor(ScreenType.InfoBubble);
        StepSeconds(0.5f);
        // This touch is outside the bubble, which closes it, and at the same time on the button
        // that opens it. It must have only the first effect.
        var click = new ScriptedHand(Stage).Click(Window.GetWindow(ScreenType.Home)!.GetButton(ButtonRole.Info)!.Button.Node);
        Until(() => click.IsCompleted, "the second click");
        StepSeconds(0.5f);
        Assert.False(ScreenType.InfoBubble.IsOpened());
        // The button must work again after that, so ignoring the one touch must not disable it for
        // good.
        Press(ScreenType.Home, ButtonRole.Info);
        WaitFor(ScreenType.InfoBubble);
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData(ScreenType.Lootbox, ButtonRole.Info)]
    [InlineData(ScreenType.SeasonLeagueChest, ButtonRole.Info)]
    [InlineData(ScreenType.LuckChestPurchasePopup, ButtonRole.MoreInfo)]
    public void A_second_click_closes_the_chances_of_a_chest(ScreenType screen, ButtonRole button)
    {
        StartAtHome();
        var league = User.Storage.FindMyLeague(User);
        // The chest must have contents for the player's league, or there would be no chances to
        // show.
        var chest = User.Storage.Lootboxes.Values.First(chest => chest.DropCards.Exists(drop => drop.LeagueId == league));
        screen.Open(new LootboxWindowContext { Lootbox = chest, League = league });
        Press(screen, button);
        WaitFor(ScreenType.PercentageInfoBubble);
        StepSeconds(0.5f);
        Click(Window.GetWindow(screen)!.GetButton(button)!, button);
        StepSeconds(0.5f);
        Assert.False(ScreenType.PercentageInfoBubble.IsOpened());
        Press(screen, button);
        WaitFor(ScreenType.PercentageInfoBubble);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// 12.5 becomes 12 and 37.5 becomes 38, so a half is rounded to the even number. These chances
    /// can be written exactly as floats, so no error in the digits decides the result. With a
    /// chance of 1, the card moves to the certain contents, and the other part is hidden.
    /// </summary>
    [Theory]
    [InlineData(0.125f, "100% 100%", "12%")]
    [InlineData(0.375f, "100% 100%", "38%")]
    [InlineData(1f, "100% 100% 100%", null)]
    public void A_chest_shows_its_chances_in_whole_percent(float chance, string certain, string? possible)
    {
        StartAtHome();
        var chest = User.Storage.Lootboxes.Values.First(chest => chest.DropCards[^1] is { Cards.Count: > 1, Money.Count: > 0 });
        // The contents are reduced to two cards and one sum of money. The first card and the money
        // are certain and give "100% 100%". Only the second card gets the chance from the test's
        // data.
        var contents = chest.DropCards[^1];
        // Brings the player into the league to which these contents belong.
        User.RatingMax.Value = contents.LeagueId!.GetRatingToAchieve();
        (contents.Cards, contents.Money, contents.Bonus) = ([contents.Cards[0], contents.Cards[1]], [contents.Money[0]], []);
        (contents.Cards[0].Chance, contents.Cards[1].Chance) = (1f, chance);
        ScreenType.Lootbox.Open(new LootboxWindowContext { Lootbox = chest, League = contents.LeagueId });
        Press(ScreenType.Lootbox, ButtonRole.Info);
        var bubble = WaitFor(ScreenType.PercentageInfoBubble);
        Assert.Equal((certain, possible), (Read(ContainerRole.Guaranteed), Read(ContainerRole.Possible)));
        Assert.Empty(Errors);

        // Null means that the whole part is hidden, which is different from a part that is shown
        // without rows.
        string? Read(ContainerRole role) => bubble.GetContainer(role)!.Node.IsActive
            ? string.Join(' ', bubble.GetContainer(role)!.Instances.Select(static row => row.Get<ReferenceView>()!.GetText(TextRole.Percentage)!.Value))
            : null;
    }

    [Fact]
    public void A_chest_shows_all_that_may_be_in_it()
    {
        StartAtHome();
        foreach (var chest in User.Storage.Lootboxes.Values)
        {
            var drop = chest.DropCards[0];
            ScreenType.Lootbox.Open(new LootboxWindowContext { Lootbox = chest, League = drop.LeagueId });
            var window = WaitFor(ScreenType.Lootbox);
            // Cards and other bonuses are in one container and money may be in another, so both
            // are counted together. Instances that are switched off may be left from a chest shown
            // before.
            Assert.Equal(
                drop.Cards.Count + drop.Money.Count + drop.Bonus.Count,
                window.GetContainer(ContainerRole.Items)!.Instances.Count(static item => item.ActiveSelf)
                + window.GetContainer(ContainerRole.Money)!.Instances.Count(static item => item.ActiveSelf));
            ScreenType.Lootbox.Close();
            // The next chest must not be opened before the window is really closed, or WaitFor
            // could find the old one.
            Until(static () => !ScreenType.Lootbox.IsOpened(), "the window's end");
        }

        Assert.Empty(Errors);
    }

    /// <summary>
    /// An event is running, and the home screen counts down its time. Even so, a second without touches must not cost
    /// anything.
    /// </summary>
    [Fact]
    public void Home_neither_allocates_memory_nor_draws_anything_while_it_isnt_touched()
    {
        StartAtHome();
        RunCommands($"set_rating {User.Storage.SortedLeagues[^1].GetRatingToAchieve()}");
        Until(() => User.AdventureCollection.Count > 0, "an event");
        WaitFor(ScreenType.Home);
        // Lets everything that belongs to the start come to an end, so that only the resting
        // screen is measured.
        StepSeconds(5);

        // A message from the server may arrive during the measured second, so the test measures several times.
        Assert.Equal(0, Steady.FindLeast(MeasureSecond, enough: 0));

        // Runs the game for a second. Returns the sum of allocated bytes, rebuilt layouts and drawn frames.
        double MeasureSecond()
        {
            // The counters run on from the start of the game, so their values are noted here and
            // subtracted afterwards.
            var (layouts, drawn) = (Stage.Layout.RebuildCount, Stage.DrawnCount);
            var bytes = Allocations.Of(() =>
            {
                for (var i = 0; i < 60; i++)
                {
                    Loop.Step(1f / 60f);
                }
            });
            // None of the parts can be negative, so a sum of 0 means that each of them is 0.
            return bytes + Stage.Layout.RebuildCount - layouts + Stage.DrawnCount - drawn;
        }
    }

    public override void Dispose()
    {
        // The instance is static and outlives the test, so a value that stayed on would change the
        // start of the game in other tests.
        Tweaks.Instance.SkipPopupsOnStart = false;
        base.Dispose();
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    /// <summary>
    /// Recognizes a picture by the name of its sprite. Images without a sprite never match.
    /// </summary>
    private static bool Shows(Node place, string picture)
    {
        var images = new List<Image>();
        place.GetAllInChildren(images);
        return images.Exists(image => image.Sprite?.Name == picture);
    }

    private bool Says(Window window, string phrase)
    {
        // The label must contain exactly the phrase from the loaded content, so the check doesn't
        // depend on its wording.
        return FindLabels(window.Node).Exists(text => text.Text == User.Storage.GetPhrase(phrase));
    }
}
