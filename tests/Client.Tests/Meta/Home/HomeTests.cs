/*
 * Plays the client through simulated frames and pointer input to check the home screen, the tabs
 * beside it and the popups, hints and battles that start there. Each test calls StartAtHome, after
 * any change to the window's shape, the content or the tweaks that must be in force from the
 * start. It then acts through Press, PressTab, a ScriptedHand or direct calls. Nothing moves until
 * Step, StepSeconds, Until or WaitFor lets frames pass, so the number of frames between an action
 * and its check is part of what is tested. The two overrides at the end set the game and server
 * options for the whole class.
 */
using System.Numerics;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Records;
using Kesh.Client.Tests.Game;
using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Rewards;
using Kesh.Engine.Demos;
using Kesh.Engine.Input;
using Kesh.Engine.Ui.Controls;
using Kesh.Server;

namespace Kesh.Client.Tests.Meta.Home;

/// <summary>Tests the home screen and its tabs.</summary>
public sealed class HomeTests : GameFixture
{
    [Fact]
    public void The_fight_button_starts_a_duel_which_leads_home_again()
    {
        // The test gives no input during the battle, so the duel has to play itself to its end.
        Tweaks.Instance.AutoPlay = true;
        StartAtHome();
        // The second round proves that the button still works after a return from battle. The loop
        // number doubles as the expected count, which relies on a player who starts with no
        // fights.
        for (var fight = 1; fight <= 2; fight++)
        {
            Press(ScreenType.Home, ButtonRole.Fight);
            Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
            Until(() => Project.AppContext.AppPhase.Value == AppPhase.Base, "home");
            WaitFor(ScreenType.Home);
            Until(() => User.FightsCount.Value == fight, "the count of fights");
        }

        Assert.Empty(Errors);
    }

    [Fact]
    public void A_tab_opens_at_once_and_the_previous_one_slides_away()
    {
        StartAtHome();
        StepSeconds(0.5f);
        var home = Window.GetWindow(ScreenType.Home)!;
        var tab = ScriptedHand.PlaceOf(Window.GetWindow(ScreenType.Base)!.GetButton(ButtonRole.Deck)!.Button.Node);
        // The pointer events are sent by hand, one frame apart, because PressTab waits before and
        // after its click and would hide whether the tab opens at once.
        Stage.Send(new InputEvent(InputKind.PointerDown, 0, tab));
        Step();
        Stage.Send(new InputEvent(InputKind.PointerUp, 0, tab));
        Step();
        Assert.True(ScreenType.Deck.IsOpened());
        // This is short enough to catch home in mid-slide: its page has left the middle, but the
        // window isn't closed yet.
        StepSeconds(0.05f);
        Assert.NotEqual(0f, home.Node.Find("all")!.Rect!.AnchoredPosition.X);
        WaitFor(ScreenType.Deck);
        Until(() => !ScreenType.Home.IsOpened(), "home to be gone");
        Assert.False(home.Node.IsActive);

        PressTab(ButtonRole.Bank);
        WaitFor(ScreenType.Bank);
        Until(() => !ScreenType.Deck.IsOpened(), "the deck to be gone");

        PressTab(ButtonRole.Home);
        WaitFor(ScreenType.Home);
        Until(() => !ScreenType.Bank.IsOpened(), "the bank to be gone");
        StepSeconds(0.5f);
        Assert.Equal(0f, home.Node.Find("all")!.Rect!.AnchoredPosition.X, 1f);
        // A press on the tab that is already open must not open it twice. Assert.Single with a
        // value counts only that value, so other screens may be in the list.
        PressTab(ButtonRole.Home);
        Assert.Single(UIController.GetOpenedScreens()!, ScreenType.Home);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_page_continues_from_where_it_is_if_the_player_changes_tabs_while_it_slides()
    {
        StartAtHome();
        var from = ScreenType.Home;
        // The order covers a slide that is reversed twice (deck, home, deck) and one that goes on
        // to another page (bank).
        foreach (var tab in (MainMenuTabs[])[MainMenuTabs.Deck, MainMenuTabs.Home, MainMenuTabs.Deck, MainMenuTabs.Bank])
        {
            var before = PlaceOf(from);
            tab.Activate();
            Step();
            // The old page may move by no more than one frame's travel at 3.6 window widths a
            // second, which would be 0.06 widths for a frame of 1/60 s. A page that restarted from
            // the middle or the edge would jump further.
            Assert.Equal(before, PlaceOf(from), 3.6f * FrameSeconds);
            // The two pages stay exactly one width apart, so that they neither overlap nor leave a
            // gap.
            Assert.Equal(1f, MathF.Abs(PlaceOf(tab.GetScreenType()) - PlaceOf(from)), 0.01f);
            // At 3.6 widths a second, a page covers less than 0.3 widths in this time, so the next
            // change comes in the middle of the slide.
            StepSeconds(0.08f);
            from = tab.GetScreenType();
        }

        StepSeconds(0.5f);
        Assert.Equal(0f, PlaceOf(from), 0.01f);

        // The distance from the middle of the window, in window widths.
        static float PlaceOf(ScreenType tab)
        {
            var page = Window.GetWindow(tab)!.Node.Find("all")!.Rect!;
            return page.AnchoredPosition.X / page.Size.X;
        }
    }

    /// <summary>Otherwise, a quick click would press something on the tab that the player has just left.</summary>
    [Theory]
    [InlineData(MainMenuTabs.Home, MainMenuTabs.Deck)]
    [InlineData(MainMenuTabs.Deck, MainMenuTabs.Bank)]
    [InlineData(MainMenuTabs.Bank, MainMenuTabs.Home)]
    public void A_tab_that_slides_out_cant_be_used_until_the_player_returns_to_it(MainMenuTabs tab, MainMenuTabs next)
    {
        StartAtHome();
        tab.Activate();
        StepSeconds(0.5f);
        var window = Window.GetWindow(tab.GetScreenType())!;
        var buttons = new List<Button>();
        window.Node.GetAllInChildren(buttons);
        // Buttons that are unusable even while the tab is at rest would prove nothing later, so
        // only the usable ones are kept.
        buttons.RemoveAll(static button => !button.IsUsable);
        Assert.True(IsInUse());
        next.Activate();
        // The first step comes before the first check, so that the change of tabs has taken
        // effect. The loop then checks every frame until the window closes.
        for (Step(); window.IsOpened; Step())
        {
            Assert.False(IsInUse());
            Assert.DoesNotContain(buttons, static button => button.IsUsable);
        }

        // The second half leaves the tab and returns after five frames, while it may still be
        // sliding out. It must react to clicks again and be listed as open only once.
        tab.Activate();
        StepSeconds(0.5f);
        next.Activate();
        Step(5);
        tab.Activate();
        StepSeconds(0.5f);
        Assert.True(IsInUse());
        Assert.Single(UIController.GetOpenedScreens()!, tab.GetScreenType());

        // Probes a grid of 20 by 20 points across the stage and asks whether the topmost target at
        // any of them belongs to the window. For i = 45, the point is at 5/20 = 0.25 of the width
        // and 2/20 = 0.1 of the height. A point without a target counts as a miss.
        bool IsInUse() => Enumerable.Range(0, 400)
            .Any(i => Stage.Pointers.Top(Stage.Size * new Vector2(i % 20 / 20f, i / 20 / 20f))?.IsUnder(window.Node) == true);
    }

    /// <summary>
    /// The second click hits home's picture of the deck where it is at that moment. It must not open the deck again.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_decks_cards_can_be_used_after_a_quick_click_on_home_while_it_slides_away(bool isWide)
    {
        IsWide = isWide;
        StartAtHome();
        PressTab(ButtonRole.Deck);
        // The box is measured right after the tab's click, without a wait, because home has to be
        // still on its way out when the second click lands.
        var picture = Window.GetWindow(ScreenType.Home)!.GetButton(ButtonRole.Cards)!.Button.Node.Rect!.WorldBox;
        // The picture may reach beyond the stage, so the click goes 5 units inside whichever comes
        // first, the picture's right edge or the stage's.
        Click(new Vector2(MathF.Min(picture.Max.X, Stage.Size.X) - 5f, picture.Center.Y));
        var deck = WaitFor(ScreenType.Deck);
        StepSeconds(1f);
        // The panel appears only if this click reaches the card, which fails if the earlier click
        // on home left the deck blocked or opened it anew.
        Click(ScriptedHand.PlaceOf(deck.GetContainer(ContainerRole.Items)!.Instances[3]));
        StepSeconds(0.6f);
        Assert.True(deck.GetObject(ObjectRole.Panel)!.IsActive);

        void Click(Vector2 place)
        {
            var click = new ScriptedHand(Stage).Click(place);
            Until(() => click.IsCompleted, "a click");
        }
    }

    [Fact]
    public void A_notice_ends_when_the_menu_covers_what_it_explains()
    {
        StartAtHome();
        Press(ScreenType.Home, ButtonRole.Coop);
        Step(10);
        Assert.Single(FindNotices());
        Press(ScreenType.Home, ButtonRole.Menu);
        Assert.Empty(FindNotices());

        List<Notice> FindNotices()
        {
            // The search also finds notices whose nodes are inactive, so only active ones are
            // counted.
            var notices = new List<Notice>();
            Stage.Root.GetAllInChildren(notices);
            return notices.FindAll(static notice => notice.Node.IsActive);
        }
    }

    [Fact]
    public void A_bubble_opens_again_however_it_was_closed()
    {
        StartAtHome();
        var bubble = new SimpleInfoBubbleContext { Text = "?", Anchor = Window.GetWindow(ScreenType.Home)!.GetButton(ButtonRole.Fight)!.Button.Node.Rect };
        // The same context is opened in both rounds, but closed through the screen type and not
        // through the context. The second round fails if the context still believes that it is
        // open.
        for (var i = 0; i < 2; i++)
        {
            bubble.Open();
            Assert.True(ScreenType.InfoBubble.IsOpened());
            StepSeconds(0.2f);
            ScreenType.InfoBubble.Close();
            Step(2);
        }
    }

    [Fact]
    public void A_daily_bonus_that_the_server_refuses_doesnt_stop_the_player()
    {
        StartAtHome();
        ScreenType.DailyBonus.Open();
        var window = WaitFor(ScreenType.DailyBonus);
        var isTaken = false;
        // The reward is taken behind the window's back. The window still offers it, so the click
        // below asks for it a second time, and the server refuses.
        new GetDailyRewardCommand { OnSuccess = _ => isTaken = true }.Send();
        Until(() => isTaken, "the reward");
        StepSeconds(0.5f);
        window.GetContainer(ContainerRole.Common)!.Instances[0].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Click();
        Until(static () => !ScreenType.DailyBonus.IsOpened(), "the way out");
        WaitFor(ScreenType.Home);
    }

    /// <summary>
    /// Newcomers have few cards, so all decks are the same at first. Players can still choose one from the start.
    /// </summary>
    [Fact]
    public void A_newcomer_selects_a_deck_with_its_button_or_a_swipe()
    {
        ChangeContent("all/gameSettings.amf", static settings => settings["deckCount"] = 3);
        StartAtHome();
        StepSeconds(0.5f);
        var buttons = Window.GetWindow(ScreenType.Home)!.GetContainer(ContainerRole.DeckButtons)!;
        // With equal cards in all decks, only DeckIndex can tell which one is selected.
        Assert.All(User.Decks, deck => Assert.Equal(User.Deck.Cards.Select(static card => card.CardId), deck.Cards.Select(static card => card.CardId)));
        Assert.Equal(User.Decks.Count, buttons.Instances.Count(static button => button.ActiveSelf));
        var click = new ScriptedHand(Stage).Click(buttons.Instances[2]);
        Until(() => click.IsCompleted, "the click");
        Assert.Equal(2, User.DeckIndex.Value);
        // Back to the first deck, so that the two sweeps can be followed: on home from 0 to 1,
        // then on the deck's tab from 1 to 2. The latter must change the deck and not the tab.
        buttons.Instances[0].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Click();
        StepSeconds(0.5f);
        Sweep(ScreenType.Home);
        Assert.Equal(1, User.DeckIndex.Value);
        PressTab(ButtonRole.Deck);
        WaitFor(ScreenType.Deck);
        StepSeconds(0.5f);
        Sweep(ScreenType.Deck);
        Assert.Equal((2, true), (User.DeckIndex.Value, ScreenType.Deck.IsTop()));

        void Sweep(ScreenType screen)
        {
            var at = ScriptedHand.PlaceOf(Window.GetWindow(screen)!.GetContainer(ContainerRole.Plate)!.Node);
            var sweep = new ScriptedHand(Stage).Drag(at, at with { X = at.X - (Stage.Size.X * 0.25f) }, throws: true);
            Until(() => sweep.IsCompleted, "the sweep");
            Step();
        }
    }

    /// <summary>
    /// In wide windows, the deck is beside the collection, and players try to drag a card there. They must not land in
    /// the bank.
    /// </summary>
    [Theory]
    [InlineData(false, ScreenType.Bank)]
    [InlineData(true, ScreenType.Deck)]
    public void A_swipe_over_the_collection_changes_the_tab_in_narrow_windows(bool isWide, ScreenType expected)
    {
        IsWide = isWide;
        StartAtHome();
        PressTab(ButtonRole.Deck);
        WaitFor(ScreenType.Deck);
        StepSeconds(0.5f);
        // The drag starts on a card and goes to the right by a quarter of the stage. A narrow
        // window answers with the bank, a wide one stays on the deck.
        var at = ScriptedHand.PlaceOf(Window.GetWindow(ScreenType.Deck)!.GetContainer(ContainerRole.Items)!.Instances[0]);
        var sweep = new ScriptedHand(Stage).Drag(at, at with { X = at.X + (Stage.Size.X * 0.25f) }, throws: true);
        Until(() => sweep.IsCompleted, "the sweep");
        StepSeconds(0.5f);
        Assert.Equal(expected, Project.AppContext.TopScreen.Value);
    }

    /// <summary>
    /// A click on home's deck opens the collection. A swipe that is too short to select another deck must not do that.
    /// </summary>
    [Fact]
    public void A_short_swipe_over_the_deck_changes_nothing()
    {
        StartAtHome();
        // The swipe below covers 0.1 of the stage's width and so stays under this minimum.
        User.Storage.UiSettings.MinSwipeLength = 0.12f;
        StepSeconds(0.5f);
        var at = ScriptedHand.PlaceOf(Window.GetWindow(ScreenType.Home)!.GetContainer(ContainerRole.Plate)!.Node);
        var sweep = new ScriptedHand(Stage).Drag(at, at with { X = at.X - (Stage.Size.X * 0.1f) }, throws: true);
        Until(() => sweep.IsCompleted, "the sweep");
        StepSeconds(0.5f);
        Assert.Equal((0, true), (User.DeckIndex.Value, ScreenType.Home.IsTop()));
        // A plain click at the same place does open the collection, which shows that the swipe was
        // ignored for its length and not because nothing was there.
        var click = new ScriptedHand(Stage).Click(at);
        Until(() => click.IsCompleted, "the click");
        WaitFor(ScreenType.Deck);
    }

    /// <summary>
    /// The player wins a duel that takes them to the next league. Their rewards must not fly across the popup that says
    /// so. The hand is shown only once, so it must not be wasted before the popup either.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_new_league_waits_for_the_rewards_or_a_click_and_the_hand_at_the_duels_button_for_the_league(bool isHasty)
    {
        StartAtHome();
        // The rating is put right at the first league's limit, so that a single victory is enough
        // to cross it.
        var last = User.Storage.SortedLeagues[0].Rating;
        RunCommands($"set_rating {last}");
        Until(() => User.RatingMax.Value == last, "the rating");

        // Without a window, the game skips the screen that hands the rewards over to home.
        Get<FightRewardStorage>().Add(CurrencyType.Gold, 60);
        WinDuel();
        Until(static () => ScreenType.Home.IsOpened(), "home");
        StepSeconds(0.4f);
        var flyOuts = GetInScene<EmitterToAnchor>();
        // Shortly after the return, the rewards are flying while both the popup and the hand are
        // still held back.
        Assert.Equal((true, false, false), (flyOuts.IsRunning, ScreenType.NewLeague.IsOpened(), IsHandShown()));
        if (isHasty)
        {
            // The click on the duel's button must bring the popup forward instead of starting a
            // battle, which the check of the last two screens below confirms.
            var click = new ScriptedHand(Stage).Click(Window.GetWindow(ScreenType.Home)!.GetButton(ButtonRole.Fight)!.Button.Node);
            Until(() => click.IsCompleted, "the click");
        }
        else
        {
            Until(() => !flyOuts.IsRunning, "the landing of the rewards");
        }

        Step(2);
        Assert.Equal([ScreenType.Home, ScreenType.NewLeague], UIController.GetOpenedScreens()!.TakeLast(2));
        Assert.False(IsHandShown());
        Press(ScreenType.NewLeague, ButtonRole.Ok);
        WaitFor(ScreenType.Home);
        StepSeconds(1f);
        Assert.True(IsHandShown());
        Assert.Empty(Errors);

        // The latest of the two states decides: HintFight followed by HideHint means that the hand
        // is hidden. Other states in the history are skipped.
        static bool IsHandShown() => Window.GetWindow(ScreenType.Home)!.Refs.StateHistory
            .FindLast(static state => state is StateRole.HintFight or StateRole.HideHint) == StateRole.HintFight;
    }

    /// <summary>The queue of popups is emptied when the player comes home again.</summary>
    [Fact]
    public void A_new_league_is_announced_even_if_the_next_battle_begins_before_its_popup()
    {
        StartAtHome();
        var last = User.Storage.SortedLeagues[0].Rating;
        RunCommands($"set_rating {last}");
        Until(() => User.RatingMax.Value == last, "the rating");
        // The first victory crosses the limit, but the next duel starts after only three frames at
        // home, before the popup opens. The announcement has to survive that and appear after the
        // second duel.
        for (var battle = 0; battle < 2; battle++)
        {
            WinDuel();
            Until(static () => ScreenType.Home.IsOpened(), "home");
            Step(3);
            Assert.False(ScreenType.NewLeague.IsOpened());
        }

        WaitFor(ScreenType.NewLeague);
    }

    protected override GameOptions ChangeGame(GameOptions options) => options with { IsUnwatched = true };

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    /// <summary>
    /// Clicks a tab's button in the Base window, which stays available on all tabs. The wait lets
    /// an earlier slide finish first. The new slide is still running on return, so callers that
    /// need the tab at rest must wait for it.
    /// </summary>
    private void PressTab(ButtonRole tab)
    {
        StepSeconds(0.5f);
        var click = new ScriptedHand(Stage).Click(Window.GetWindow(ScreenType.Base)!.GetButton(tab)!.Button.Node);
        Until(() => click.IsCompleted, $"the click on {tab}");
        Step();
    }
}
