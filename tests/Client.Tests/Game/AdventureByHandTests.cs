/*
 * Plays adventure runs through the client's windows against a test server, and compares the
 * windows and the player's data with what a run should cost or give. A run goes from the home
 * screen to PveStart for a map, to PveSelection for a deck and then a modifier, and into a battle.
 * After it come the finish and reward windows, then the next choice or home. LookAtChoices leaves
 * before the battle, SetOut enters it, and EndMatch ends it. Each test starts the game before it
 * reads User, and calls GiveCards again after a restart or reload before it opens another run.
 */
using Kesh.Client.Battle.Match;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Net.Commands;
using Kesh.Net.Connection;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>Plays adventure runs with the buttons that a player sees.</summary>
public sealed class AdventureByHandTests : GameFixture
{
    /// <summary>The map of which players have some each day.</summary>
    private int FreeMap => User.Storage.AdventureSettings.CurrencyItem!.Id;

    /// <summary>Number of free maps that a day gives.</summary>
    private int MapsADay => User.Storage.BaseSkills[Skill.CommonMapLimit];

    [Fact]
    public void An_adventure_run_can_be_played_and_left_with_its_buttons()
    {
        Tweaks.Instance.AutoPlay = true;
        StartAtHome();
        GiveCards();
        var (icon, secondIcon) = OfferOnlyModifier();
        // The player gets the price of one offer in gems, so that the purchase further down can be
        // paid.
        var price = User.Storage.AdventureSettings.RerollCost.Data.Money;
        RunCommands($"set_money {(int)MoneyId.Gems} {price}");
        Until(() => Project.AppContext.IsAdAvail.Value, "a video");
        StartWithMap();

        // The player can ask for other decks twice: the first time for a video, the second time for gems.
        var gems = User.Gems.Value;
        Press(ScreenType.PveSelection, ButtonRole.WatchAd);

        // The button that costs gems appears where the video button was. Taps that were still meant for the video must
        // not buy anything.
        var pay = Window.GetWindow(ScreenType.PveSelection)!.GetButton(ButtonRole.Pay)!;
        // The taps go on for 7.5 seconds or more and still buy nothing, while one press after a
        // quiet second does. So the pause before a tap counts, and not the time since the button
        // appeared.
        for (var i = 0; i < 25; i++)
        {
            Click(pay, ButtonRole.Pay);
            StepSeconds(0.3f);
        }

        // The count of 1 comes from the video. The taps have neither raised it nor spent gems.
        Assert.Equal((1, gems), (User.AdventureMode.RerollDecksCount, User.Gems.Value));
        StepSeconds(1f);
        Press(ScreenType.PveSelection, ButtonRole.Pay);
        Until(() => User.AdventureMode.RerollDecksCount == 2, "the offer for gems");
        Assert.Equal(gems - price, User.Gems.Value);
        // Both offers are used up, so the button must be gone.
        Assert.False(WaitFor(ScreenType.PveSelection).GetButton(ButtonRole.Pay)!.Button.Node.IsActive);
        PressItem(ScreenType.PveSelection, ContainerRole.Decks);
        // The modifiers are offered only once the deck is set, so this wait has to come before the
        // next press.
        Until(() => User.AdventureMode.Deck != null, "the deck");
        PressItem(ScreenType.PveSelection, ContainerRole.Bonuses);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        // The map is paid for when the first match begins, and not when it is selected. Leaving
        // earlier costs nothing, as another test here checks.
        Until(() => User.GetItemCount(FreeMap) == MapsADay - 1, "the map's end");
        var field = Get<BattleContext>().GetBattlegroundSkin();
        WinMatch();
        Press(ScreenType.FightRewardsDuel, ButtonRole.Continue);
        WaitFor(ScreenType.Reward).CloseSelf(); // The cards that were won.
        PressItem(ScreenType.PveSelection, ContainerRole.Cards);
        // The chosen card joins the deck for the rest of the run, so the deck is one larger than
        // at the start.
        Until(() => User.AdventureMode.Deck!.Cards.Count == User.Storage.AdventureSettings.StartDeckCardsCount + 1, "the card");

        // This modifier has another picture when it is chosen twice.
        Until(() => IconsOf(ScreenType.PveSelection, ContainerRole.Bonuses).Length == 1, "the modifiers");
        // The offer already shows the picture of the second rank, while the list of active
        // modifiers still shows the first.
        Assert.Equal([secondIcon], IconsOf(ScreenType.PveSelection, ContainerRole.Bonuses));
        Assert.Equal([icon], IconsOf(ScreenType.PveSelection, ContainerRole.ActiveBonuses));
        PressItem(ScreenType.PveSelection, ContainerRole.Bonuses);
        Until(() => Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation, "the second match");
        Assert.NotEqual(field, Get<BattleContext>().GetBattlegroundSkin());
        Assert.Equal([secondIcon], IconsOf(ScreenType.HudNew, ContainerRole.ActiveBonuses));
        PressItem(ScreenType.HudNew, ContainerRole.ActiveBonuses);
        Assert.Equal(secondIcon, WaitFor(ScreenType.BattleBonusInfo).GetImage(ImageRole.Icon)!.Sprite!.Name);
        WinMatch();
        // Close asks before it ends the run, unlike Continue, which leads to the next choice. The
        // left button of the question confirms.
        Press(ScreenType.FightRewardsDuel, ButtonRole.Close);
        Assert.Equal(User.Storage.GetPhrase("Adventure_leave_map"), WaitFor(ScreenType.PopupTwoOptions).GetText(TextRole.Description)!.Value);
        Press(ScreenType.PopupTwoOptions, ButtonRole.Left);
        WaitFor(ScreenType.Reward).CloseSelf();
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void The_rewards_of_a_run_remain_if_the_game_is_closed_in_the_middle(bool isClosedBetweenMatches)
    {
        StartAtHome();
        GiveCards();

        // The player closes the game before choosing a deck. After the restart, the normal home screen appears.
        StartWithMap();
        WaitFor(ScreenType.PveSelection);
        EndGame();
        StartAtHome();
        GiveCards();
        var gold = User.Gold.Value;
        SetOut();

        // All of the player's cards are in the deck, so there is none left to choose after the match.
        User.AdventureMode.Deck!.Cards.AddRange([.. User.AvailCards.Except(User.AdventureMode.Deck.Cards)]);
        WinMatch();
        Press(ScreenType.FightRewardsDuel, ButtonRole.Continue);
        WaitFor(ScreenType.Reward).CloseSelf(); // The cards that were won.
        WaitFor(ScreenType.PveSelection);
        // One case ends the game while the next choice is open. The other goes on until the second
        // match is being prepared.
        if (isClosedBetweenMatches)
        {
            StepSeconds(1f);
        }
        else
        {
            PressItem(ScreenType.PveSelection, ContainerRole.Bonuses);
            Until(() => Get<BattleContext>() is { FightNumber: 2, BattlePhase.Value: BattlePhase.RoundPreparation }, "the second match");
        }

        // These totals are read just before the game ends. Equal totals after the restart show
        // that the rewards were neither lost nor given a second time.
        var won = (User.Gold.Value, User.Gems.Value);
        Assert.True(won.Item1 > gold);

        // The next start says that the run is over and that its map is used up, but only once.
        EndGame();
        // StartGame is used here instead of StartAtHome, because the alert has to be read and
        // closed before the home screen is expected.
        StartGame();
        var told = WaitFor(ScreenType.PopupAlert).GetText(TextRole.Description)!.Value;
        Assert.Equal(User.Storage.GetPhrase("LostAdventure_text"), told);

        // The text is the same for all maps, so it must not contain the name of one of them.
        Assert.DoesNotContain(User.Storage.Items.Values, map => told.Contains(map.Title, StringComparison.OrdinalIgnoreCase));
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        WaitFor(ScreenType.Home);
        Assert.Equal(won, (User.Gold.Value, User.Gems.Value));
        // Two runs were opened with a map, but only one map is gone. The run that was closed
        // before a deck was chosen has cost nothing.
        Assert.Equal((false, MapsADay - 1), (User.AdventureMode.Active, User.GetItemCount(FreeMap)));
        EndGame();
        StartAtHome();
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The command runs while the reward window is still open, between a match and the next choice.
    /// It must leave no error behind.
    /// </summary>
    [Fact]
    public void Developer_commands_run_while_the_cards_that_were_won_are_shown()
    {
        StartAtHome();
        GiveCards();
        SetOut();
        WinMatch();
        Press(ScreenType.FightRewardsDuel, ButtonRole.Continue);
        WaitFor(ScreenType.Reward);
        RunCommands("tweak SkipPopupsOnStart 1");
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_player_who_leaves_a_match_is_told_so()
    {
        StartAtHome();
        GiveCards();
        SetOut();
        Press(ScreenType.HudNew, ButtonRole.Exit);
        // The question mentions the map because SetOut has used one. A run without a map asks with
        // the phrase Adventure_leave instead.
        Assert.Equal(User.Storage.GetPhrase("Adventure_leave_map"), WaitFor(ScreenType.FightEscape).GetText(TextRole.Description)!.Value);
        Press(ScreenType.FightEscape, ButtonRole.Ok);
        Assert.Equal(User.Storage.GetPhrase("Finish_left"), WaitFor(ScreenType.FightFinishDuel).GetText(TextRole.Title)!.Value);
        Press(ScreenType.FightFinishDuel, ButtonRole.Ok);
        Assert.Equal(User.Storage.GetPhrase("Finish_left"), WaitFor(ScreenType.FightRewardsDuel).GetText(TextRole.Title)!.Value);
        // After a victory, Continue leads to the next choice. Here the run is over, so it must
        // lead home.
        Press(ScreenType.FightRewardsDuel, ButtonRole.Continue);
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The choices open where players have just tapped to see their rewards, and a choice can't be taken back.
    /// </summary>
    [Fact]
    public void Taps_that_were_meant_for_the_previous_window_choose_nothing()
    {
        StartAtHome();
        GiveCards();
        Press(ScreenType.Home, ButtonRole.Coop);
        Press(ScreenType.PveStart, ButtonRole.Ok);
        TapAtOnce(ContainerRole.Decks);
        Assert.Null(User.AdventureMode.Deck);
        PressItem(ScreenType.PveSelection, ContainerRole.Decks);
        Until(() => User.AdventureMode.Deck != null, "the deck");
        // The modifiers appear in the same window right after the deck is set, so the protection
        // against early taps has to work a second time.
        TapAtOnce(ContainerRole.Bonuses);
        Assert.Empty(User.AdventureMode.Modifiers);
        PressItem(ScreenType.PveSelection, ContainerRole.Bonuses);
        Until(() => User.AdventureMode.Modifiers.Count == 1, "the modifier");

        void TapAtOnce(ContainerRole role)
        {
            var choices = WaitFor(ScreenType.PveSelection).GetContainer(role)!.Instances;
            // Waits only until a choice is visible, so that the click below comes as early as a
            // player's tap could.
            Until(() => choices.Exists(static choice => choice.IsActive), $"{role}");
            Click(choices[0].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
            // If the early tap were wrongly accepted, its effect would need some time to show.
            // Without this pause, the caller's check could pass too soon.
            StepSeconds(0.6f);
        }
    }

    [Fact]
    public void A_player_who_leaves_a_run_before_its_first_match_keeps_the_map()
    {
        StartAtHome();
        GiveCards();
        // The player leaves once before choosing a deck and once after it. The first pass must
        // give the map back or leave it untouched, or else the count in the second pass would be
        // too low.
        foreach (var isDeckChosen in (bool[])[false, true])
        {
            StartWithMap();
            if (isDeckChosen)
            {
                PressItem(ScreenType.PveSelection, ContainerRole.Decks);
                Until(() => User.AdventureMode.Deck != null, "the deck");
            }

            Press(ScreenType.PveSelection, ButtonRole.Exit);
            WaitFor(ScreenType.Home);
            Assert.Equal((false, MapsADay), (User.AdventureMode.Active, User.GetItemCount(FreeMap)));
        }

        Assert.Empty(Errors);
    }

    [Theory, InlineData(1), InlineData(2)]
    public void Only_the_last_opponent_of_a_run_is_announced_as_the_last(int matches)
    {
        StartAtHome();
        GiveCards();
        // The limit has to be changed before the run starts. With 1 match, the first opponent is
        // also the last and must be announced so. With 2, the same intro must not say it.
        User.Storage.AdventureSettings.MaxMatches = matches;
        SetOut();
        var labels = FindLabels(WaitFor(ScreenType.BattleIntro).Node);
        var last = User.Storage.GetPhrase("BattleIntro_last");
        Assert.Equal(matches == 1, labels.Exists(label => label.Node.IsActive && label.Text == last));
    }

    /// <summary>
    /// Other decks and modifiers cost a video or gems. So they must not change when the player leaves and comes back,
    /// or restarts the game.
    /// </summary>
    [Fact]
    public void The_same_decks_and_modifiers_wait_until_a_run_begins()
    {
        StartAtHome();
        GiveCards();
        Until(() => Project.AppContext.IsAdAvail.Value, "a video");
        // This first look creates the offer. The later looks, also the one after the restart, must
        // find the same one.
        var first = LookAtChoices();
        Assert.Equal(first, LookAtChoices());
        EndGame();
        StartAtHome();
        GiveCards();
        Assert.Equal(first, LookAtChoices());

        Until(() => Project.AppContext.IsAdAvail.Value, "a video");
        Press(ScreenType.Home, ButtonRole.Coop);
        Press(ScreenType.PveStart, ButtonRole.Ok);
        Press(ScreenType.PveSelection, ButtonRole.WatchAd);
        Until(() => User.AdventureMode.RerollDecksCount == 1, "other decks");
        Press(ScreenType.PveSelection, ButtonRole.Exit);
        WaitFor(ScreenType.Home);
        var second = LookAtChoices();
        // The video pays for other decks only, so the modifiers have to stay as they were.
        Assert.NotEqual(first.Deck, second.Deck);
        Assert.Equal(first.Modifiers, second.Modifiers);

        // Reaching a battle uses up the offer. That is why the decks at the end of this test must
        // differ, although leaving the selection has kept them so far.
        SetOut();
        // This event ends the match at once, without the question that the exit button asks.
        Streams.Raise(UiEvent.OfflinePlayerEscape);
        Press(ScreenType.FightFinishDuel, ButtonRole.Ok);
        Press(ScreenType.FightRewardsDuel, ButtonRole.Continue);
        WaitFor(ScreenType.Home);
        Assert.NotEqual(second.Deck, LookAtChoices().Deck);
        Assert.Empty(Errors);
    }

    /// <summary>The player has watched a video for other decks, and leaves before the server has answered.</summary>
    [Fact]
    public void Other_decks_that_the_player_paid_for_wait_even_if_their_window_was_closed_at_once()
    {
        StartAtHome();
        GiveCards();
        Until(() => Project.AppContext.IsAdAvail.Value, "a video");
        var first = LookAtChoices();
        Press(ScreenType.Home, ButtonRole.Coop);
        Press(ScreenType.PveStart, ButtonRole.Ok);
        // The handler runs while the command is being sent, so the window closes before the server
        // can have answered. The subscription ends with this block and doesn't affect the later
        // look at the choices.
        using (Streams.Subscribe<CommandBase>(SyncEvent.SendEsrvCommand, static command =>
        {
            if (command is VideoViewedCommand)
            {
                ScreenType.PveSelection.Close();
            }
        }))
        {
            Press(ScreenType.PveSelection, ButtonRole.WatchAd);
            WaitFor(ScreenType.Home);
        }

        HearAll();
        // The window was closed when the answer came, so the new decks must have been stored for
        // the next visit.
        Assert.NotEqual(first.Deck, LookAtChoices().Deck);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Decks_that_wait_for_another_player_or_contain_a_missing_card_are_replaced()
    {
        StartAtHome();
        GiveCards();
        var decks = FindWaiting();
        // The stored decks carry the number of the player they were made for. Changing it makes
        // them look like another player's.
        User.PrefsData.OfferedDecksOf++;
        // The first argument is read before the second assigns to the variable, so this compares
        // the old decks with the new ones.
        Assert.NotEqual(decks, decks = FindWaiting());
        // The wrong card goes into the last deck, so a check of the first deck alone would not
        // find it.
        User.PrefsData.OfferedDecks[^1][0] = 12345;
        Assert.NotEqual(decks, decks = FindWaiting());
        // Nothing was changed before this look, so the decks must stay. This shows that the
        // earlier replacements came from the changes and not from the look itself.
        Assert.Equal(decks, FindWaiting());
        Assert.Empty(Errors);

        string FindWaiting()
        {
            // The result is ignored because it describes only one deck. The visit is needed to
            // bring the stored decks up to date, and all of them are compared.
            LookAtChoices();
            return string.Join(", ", User.PrefsData.OfferedDecks.Select(static deck => string.Join(' ', deck)));
        }
    }

    /// <summary>
    /// A new day fills up the player's maps to a certain number. This player already has more, and must keep all of
    /// them.
    /// </summary>
    [Fact]
    public void A_player_keeps_and_sees_all_maps_even_if_a_day_gives_fewer()
    {
        StartAtHome();
        GiveCards();
        var count = MapsADay + 4;
        // AddItem adds to what the player has, so it gets only the difference. If a day gave 3
        // maps and the player had them all, the target would be 7 and the amount 7 - 3 = 4.
        User.AddItem(new ItemInfo { ItemId = FreeMap, Item = User.Storage.Items[FreeMap], Count = count - User.GetItemCount(FreeMap) });
        Press(ScreenType.Home, ButtonRole.Coop);
        var maps = WaitFor(ScreenType.PveStart).GetContainer(ContainerRole.Items)!;
        Assert.Equal($"x{count}", maps.Instances[FindFreeMap()].Get<ReferenceView>()!.GetText(TextRole.Count)!.Value);
        Assert.Equal(count, User.GetItemCount(FreeMap));
    }

    [Fact]
    public void No_map_is_selected_until_the_player_clicks_on_one()
    {
        StartAtHome();
        GiveCards();
        // This calls the local function below, which hides the method of the same name. It opens
        // the map window and leaves it open.
        Assert.Equal(("PopupAdventure_card_selection", 0), LookAtChoices());
        PressFreeMap();
        Assert.Equal(("PopupAdventure_common_card", 1), Read());

        // A click on the selected map deselects it.
        PressFreeMap();
        Assert.Equal(("PopupAdventure_card_selection", 0), Read());

        // The text also invites players who have used all of the day's maps, but have won another one.
        ScreenType.PveStart.Close();
        // Marks the refill of this day as done, so that the map count can stay at 0 until the
        // clock moves on.
        User.AdventureLastRestore.Value = Clock.GetUtcNow().UtcDateTime;
        User.Items.First(item => item.ItemId == FreeMap).Count = 0;
        var other = User.Storage.Items.Values.First(map => map.Id != FreeMap);
        User.AddItem(new ItemInfo { ItemId = other.Id, Item = other, Count = 1 });
        // The free maps are gone, but one other map is left, so the text still asks for a choice.
        Assert.Equal(("PopupAdventure_card_selection", 0), LookAtChoices());
        ScreenType.PveStart.Close();
        User.Items.First(item => item.ItemId == other.Id).Count = 0;
        Assert.Equal(("PopupAdventure_no_maps", 0), LookAtChoices());

        // New maps come at midnight UTC, even while the window is open.
        Pass(TimeSpan.FromDays(1));
        // A whole day always crosses one midnight. The open window then needs some frames to
        // notice the new maps.
        StepSeconds(2f);
        Assert.Equal(("PopupAdventure_card_selection", 0), Read());

        (string Said, int Chosen) LookAtChoices()
        {
            Press(ScreenType.Home, ButtonRole.Coop);
            return Read();
        }

        (string Said, int Chosen) Read()
        {
            var window = WaitFor(ScreenType.PveStart);
            var maps = window.GetContainer(ContainerRole.Items)!.Instances.ConvertAll(static map => map.Get<ReferenceView>()!);
            // The window has one entry for each kind of map in the storage, in the same order,
            // even for kinds of which the player has none. FindFreeMap relies on this order.
            Assert.Equal(User.Storage.Items.Values.Select(static map => map.Title), maps.Select(static map => map.GetText(TextRole.Title)!.Value));
            var said = window.GetText(TextRole.Description)!.Value;
            // The shown text is traced back to its phrase code, so the checks don't depend on the
            // wording. The number counts the selected entries, which is 0 or 1 in the checks
            // above.
            return (User.Storage.Phrases.Values.First(phrase => phrase.Title == said).Code, maps.Count(static map => map.LastState == StateRole.Selected));
        }
    }

    /// <summary>
    /// A player can also start a run without a map. A victory still gives the gold of a duel. After the last match or a
    /// defeat, which gives nothing, the player sees the gold of the whole run.
    /// </summary>
    [Theory]
    [InlineData(2, DebugEvent.WinFight)]
    [InlineData(3, DebugEvent.LoseFight)]
    public void A_match_without_a_map_gives_the_gold_of_a_duel_and_the_end_of_the_run_shows_all_of_it(int matches, DebugEvent end)
    {
        StartAtHome();
        User.Storage.AdventureSettings.MaxMatches = matches;
        GiveCards();
        Press(ScreenType.Home, ButtonRole.Coop);
        Press(ScreenType.PveStart, ButtonRole.Ok);
        PressItem(ScreenType.PveSelection, ContainerRole.Decks);
        Until(() => User.AdventureMode.Deck != null, "the deck");
        PressItem(ScreenType.PveSelection, ContainerRole.Bonuses);
        // Opens the question only to read it, and then cancels, so that the match goes on.
        Press(ScreenType.HudNew, ButtonRole.Exit);
        Assert.Equal(User.Storage.GetPhrase("Adventure_leave"), WaitFor(ScreenType.FightEscape).GetText(TextRole.Description)!.Value);
        Press(ScreenType.FightEscape, ButtonRole.Cancel);
        var (gold, pay) = (User.Gold.Value, User.Storage.SortedLeagues[0].WinReward.Money!.Data.Money);
        WinMatch();
        Assert.Contains($"{pay}", ReadRewards());
        // Only a lower bound is checked, because the player may receive more gold than the reward
        // for the victory.
        Assert.InRange(User.Gold.Value, gold + pay, int.MaxValue);
        Assert.Equal(MapsADay, User.GetItemCount(FreeMap));

        Press(ScreenType.FightRewardsDuel, ButtonRole.Continue);
        WaitFor(ScreenType.Reward).CloseSelf(); // The cards that were won.
        PressItem(ScreenType.PveSelection, ContainerRole.Cards);
        PressItem(ScreenType.PveSelection, ContainerRole.Bonuses);
        // In the first case, this victory is match 2 of 2 and so the last one. In the second case,
        // the defeat ends the run although a third match would be allowed.
        EndMatch(end);
        // If a victory pays 50, two victories show 100. A victory and a defeat show 50, because
        // the defeat adds nothing.
        Assert.Contains($"{pay * (end == DebugEvent.WinFight ? 2 : 1)}", ReadRewards());

        // Unused entries are skipped. A reward without a count gives null, which matches no
        // expected amount.
        IEnumerable<string?> ReadRewards() => WaitFor(ScreenType.FightRewardsDuel).GetContainer(ContainerRole.FirstItemsRow)!.Instances
            .Where(static reward => reward.IsActive).Select(static reward => reward.Get<ReferenceView>()!.GetText(TextRole.Count)?.Value);
    }

    [Fact]
    public void The_game_can_reload_or_end_while_a_map_is_being_chosen()
    {
        StartAtHome();
        GiveCards();
        Press(ScreenType.Home, ButtonRole.Coop);
        WaitFor(ScreenType.PveStart);
        Streams.Raise(SyncEvent.ReloadApp);
        // The old scene has to be gone first, so that the next wait finds the home screen of the
        // reloaded game.
        Until(() => !ScreenType.PveStart.IsOpened(), "the end of the scene");
        WaitFor(ScreenType.Home);
        GiveCards();
        Press(ScreenType.Home, ButtonRole.Coop);
        WaitFor(ScreenType.PveStart);
        EndGame();
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_player_who_starts_a_run_while_the_server_is_gone_can_try_again()
    {
        StartAtHome();
        GiveCards();
        Press(ScreenType.Home, ButtonRole.Coop);
        WaitFor(ScreenType.PveStart);
        // The server stops only when the map window is already open, so the request to start the
        // run is what fails.
        KillServer();
        Press(ScreenType.PveStart, ButtonRole.Ok);
        WaitFor(ScreenType.PopupNetworkError);
        StartServer();
        TryAgain();
        // The start button isn't pressed again. Trying again must be enough to repeat the lost
        // request and open the choices.
        WaitFor(ScreenType.PveSelection);
        Press(ScreenType.PveSelection, ButtonRole.Exit);
        WaitFor(ScreenType.Home);
    }

    /// <summary>
    /// The server answers slowly, and the player presses the adventure button on the home screen again. The window for
    /// choosing a map must not open a second time.
    /// </summary>
    [Fact]
    public void A_run_starts_only_once_however_slow_the_answer_is()
    {
        StartAtHome();
        GiveCards();
        Press(ScreenType.Home, ButtonRole.Coop);
        WaitFor(ScreenType.PveStart);
        var choices = new List<bool>();
        // The handler is called while the start command is being sent. There it reports a delay
        // and presses the adventure button before the answer can arrive.
        using var slow = Streams.Subscribe<CommandBase>(SyncEvent.SendEsrvCommand, command =>
        {
            if (command is AdventureStartCommand)
            {
                command.OnTransportError("late");
                Streams.Raise(UiEvent.AdventureModeButtonClick);
                choices.Add(ScreenType.PveStart.IsOpened());
            }
        });
        Press(ScreenType.PveStart, ButtonRole.Ok);
        WaitFor(ScreenType.PveSelection);
        // The single entry shows that the command was sent once, and its value shows that the map
        // window stayed closed.
        Assert.Equal([false], choices);
    }

    /// <summary>The server's answer to the start of a run arrives when the player is already in a duel.</summary>
    [Fact]
    public void A_run_that_starts_late_doesnt_disturb_a_duel()
    {
        StartAtHome();
        GiveCards();
        Press(ScreenType.Home, ButtonRole.Coop);
        WaitFor(ScreenType.PveStart);
        // Without a connection, the start of the run can't be answered until the game reconnects
        // during the duel.
        Get<EsrvManager>().Disconnect();
        Press(ScreenType.PveStart, ButtonRole.Ok);
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle && ScreenType.HudNew.IsOpened(), "the duel");
        Streams.Raise(SyncEvent.Reconnect);
        Until(() => Log.Contains("#esrv# OnReconnectAuthSuccess"), "the connection");
        HearAll();
        StepSeconds(1f);
        // The late answer must neither activate the run nor open its choices over the duel.
        Assert.Equal((false, false), (User.AdventureMode.Active, ScreenType.PveSelection.IsOpened()));
        Streams.Raise(DebugEvent.WinFight);
        Press(ScreenType.FightFinishDuel, ButtonRole.Ok);
        // The condition also acts: each time it is checked, it clicks Continue if the window and
        // its button exist. It ends when the game has left the battle.
        Until(
            () =>
            {
                Window.GetWindow(ScreenType.FightRewardsDuel)?.GetButton(ButtonRole.Continue)?.Button.Click();
                return Project.AppContext.AppPhase.Value == AppPhase.Base;
            },
            "the way home");
        WaitFor(ScreenType.Home);
        Assert.Equal(MapsADay, User.GetItemCount(FreeMap));
        // The unanswered start must not block the mode, so the map window has to open again.
        Press(ScreenType.Home, ButtonRole.Coop);
        WaitFor(ScreenType.PveStart);
    }

    /// <summary>
    /// Changes one option for all tests of this class and keeps the others as the fixture set them.
    /// </summary>
    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    /// <summary>
    /// The window must be open and have the container. Hidden entries are left out, so the length
    /// of the result is the number of visible icons.
    /// </summary>
    private static string[] IconsOf(ScreenType screen, ContainerRole role) =>
    [
        .. Window.GetWindow(screen)!.GetContainer(role)!.Instances.Where(static item => item.IsActive)
            .Select(static item => item.Get<ReferenceView>()!.GetImage(ImageRole.Icon)!.Sprite!.Name),
    ];

    /// <summary>
    /// Removes all modifiers except one that a player can choose twice. Returns its pictures for both times.
    /// </summary>
    private (string First, string Second) OfferOnlyModifier()
    {
        // The modifier must be able to appear in the first choice and have at least two ranks,
        // because the second time uses the rank at index 1.
        var only = User.Storage.AdventureModifiers.Values.First(static modifier => modifier is { CanBeStarting: true, Ranks.Count: > 1 });
        // ToList finishes the search before the loop removes entries from the collection that was
        // searched.
        foreach (var other in User.Storage.AdventureModifiers.Values.Where(modifier => modifier != only).ToList())
        {
            User.Storage.AdventureModifiers.Remove(other.Id);
        }

        // The second rank borrows the picture of the free map, so that a test can tell the two
        // ranks apart by their icons.
        only.Ranks[1].Icon = User.Storage.AdventureSettings.CurrencyItem!.Icon;
        return (only.Icon, only.Ranks[1].Icon);
    }

    /// <summary>
    /// Gives the position in the storage, which is also the position in the map window. The result
    /// would be -1 if the map were missing, and the callers don't expect that.
    /// </summary>
    private int FindFreeMap() => User.Storage.Items.Values.ToList().FindIndex(map => map.Id == FreeMap);

    /// <summary>
    /// The click switches the selection: it selects the map the first time and deselects it the
    /// second time. The map window must be open.
    /// </summary>
    private void PressFreeMap()
    {
        var maps = WaitFor(ScreenType.PveStart).GetContainer(ContainerRole.Items)!.Instances;
        StepSeconds(0.8f);
        Click(maps[FindFreeMap()].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
    }

    /// <summary>
    /// Opens the choices before a run, and leaves without starting it. Returns the first deck and all modifiers.
    /// </summary>
    private (string Deck, string Modifiers) LookAtChoices()
    {
        // No map is selected here, so a look can't use one up. It starts and ends on the home
        // screen and can therefore be repeated.
        Press(ScreenType.Home, ButtonRole.Coop);
        Press(ScreenType.PveStart, ButtonRole.Ok);
        // A deck has to be chosen even for a mere look, because the modifiers are offered only
        // after it.
        PressItem(ScreenType.PveSelection, ContainerRole.Decks);
        Until(() => User.AdventureMode.Deck != null, "the deck");
        var deck = string.Join(' ', User.AdventureMode.Deck!.Cards.Select(static card => card.CardId));
        var modifiers = WaitFor(ScreenType.PveSelection).GetContainer(ContainerRole.Bonuses)!;
        Until(() => modifiers.Instances.Exists(static offer => offer.IsActive), "the modifiers");
        var titles = string.Join(", ", modifiers.Instances.Select(static offer => offer.Get<ReferenceView>()!.GetText(TextRole.Title)!.Value));
        Press(ScreenType.PveSelection, ButtonRole.Exit);
        WaitFor(ScreenType.Home);
        return (deck, titles);
    }

    /// <summary>Starts a run with one of the free maps.</summary>
    private void StartWithMap()
    {
        Press(ScreenType.Home, ButtonRole.Coop);
        PressFreeMap();
        Press(ScreenType.PveStart, ButtonRole.Ok);
    }

    /// <summary>
    /// Goes from the home screen into the first battle with a free map, and takes one deck and one
    /// modifier on the way. It returns when the battle phase begins, which may be before the round
    /// is being prepared.
    /// </summary>
    private void SetOut()
    {
        StartWithMap();
        PressItem(ScreenType.PveSelection, ContainerRole.Decks);
        Until(() => User.AdventureMode.Deck != null, "the deck");
        PressItem(ScreenType.PveSelection, ContainerRole.Bonuses);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
    }

    private void WinMatch() => EndMatch(DebugEvent.WinFight);

    private void EndMatch(DebugEvent how)
    {
        // The battle context is read only once the game is in the battle phase. The event below is
        // meant for a running round, so the intro has to be over.
        Until(
            () => Project.AppContext.AppPhase.Value == AppPhase.Battle
                && Get<BattleContext>().BattlePhase.Value is (BattlePhase.RoundPreparation or BattlePhase.RoundFight),
            "a match");
        StepSeconds(1f);
        Streams.Raise(how);

        // The player's whole deck must fit into the window.
        var cards = WaitFor(ScreenType.FightFinishDuel).GetContainer(ContainerRole.PlayerCards)!;
        // The distance between the first and the last card may be at most the container's width
        // minus one card, plus 1 for rounding. With a width of 600 and cards of 100, that is 501.
        // There must be at least one card.
        Assert.InRange(
            cards.Instances[^1].LocalPosition.X - cards.Instances[0].LocalPosition.X,
            0f,
            cards.Rect!.Size.X - cards.Instances[0].Rect!.Size.X + 1f);
        // Closes the finish window, so callers continue at FightRewardsDuel.
        Press(ScreenType.FightFinishDuel, ButtonRole.Ok);
    }
}
