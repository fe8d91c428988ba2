/*
 * Plays through the window with the decks and the window of a single card by scripted touches, and
 * compares what they show with the user's data. Each test calls StartAtHome, usually gives the
 * player cards and gold by console commands, and opens the window that it needs. Time moves on by
 * Step, StepSeconds, Until and WaitFor, so the pauses between touches belong to what is tested.
 * The helpers at the end look into the window with the decks, which must be open before they are
 * used. Two tests also end the game and start it again, to see whether a change has lasted.
 */
using System.Diagnostics;
using System.Numerics;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Meta.Home;
using Kesh.Client.Meta.Home.Deck;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Records;
using Kesh.Client.Tests.Game;
using Kesh.Client.Ui.Gestures;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content.Battle;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Engine.Demos;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Server;
using Kesh.Testing;

namespace Kesh.Client.Tests.Meta.Home;

/// <summary>Tests the window with the decks and the window of a single card, with the real server.</summary>
public sealed class DeckTests : GameFixture
{
    /// <summary>Id of a card that new players don't have.</summary>
    private int Other => User.Storage.SortedLeagues.Skip(2).First(static league => league.Cards.Count > 0).Cards[0];

    /// <summary>
    /// The first entry describes the step from the card's first level to its second. The tests take
    /// the price in copies and gold and the castle's experience from it, so that they don't depend
    /// on the numbers in the content.
    /// </summary>
    private List<CardRarity.UpgradeData> Upgrades => User.Storage.Cards[Other].Rarity!.Upgrades;

    /// <summary>
    /// Looked up anew at each use, so a test must have opened the window before.
    /// </summary>
    private Window Deck => Window.GetWindow(ScreenType.Deck)!;

    /// <summary>
    /// Single throws unless exactly one window of a card belongs to the screen.
    /// </summary>
    private CardWindow Card => UIController.GetScreenInfo(ScreenType.CardPopupWithTopPanel)!.Views.OfType<CardWindow>().Single();

    /// <summary>
    /// Reads the deck that is selected at this moment. Each call builds a new array, so a test can
    /// change its copy into the expected deck without touching the real one.
    /// </summary>
    private int[] Cards => [.. User.Deck.Cards.Select(static card => card.CardId)];

    [Fact]
    public void A_changed_deck_can_be_used_in_a_battle_and_remains_after_a_restart()
    {
        Tweaks.Instance.AutoPlay = true;
        StartAtHome();

        // The upgrade completes the castle's level.
        var (levels, exp) = (User.Storage.CastleSettings.Levels, Upgrades[0].CastleExp);
        // The castle starts at most 2 points below its next level, and never further away than the
        // upgrade can bring it. So the upgrade surely completes the level.
        var below = Math.Min(2, exp);
        // Money type 2 is gold. If the first level needs 10 points and the upgrade brings 5, the
        // experience is set to 8.
        RunCommands($"set_card {Other} 40", "set_money 2 50000", $"set_exp {levels[0].Exp - below}");
        MainMenuTabs.Deck.Activate();
        WaitFor(ScreenType.Deck);

        // The player puts the card into the third place of the second deck.
        Click(Items(ContainerRole.DeckButtons)[1]);
        Assert.Equal(1, User.DeckIndex.Value);
        var before = Cards;
        // Clicks the button itself instead of a place on the screen, so it doesn't matter how far
        // the list is scrolled.
        Find($"grid_card_{Other}").Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Click();
        StepSeconds(0.6f);
        Click(Deck.GetButton(ButtonRole.Pick)!.Button.Node);
        // The instances on the plate stand in reverse order. The last one is the first place of
        // the deck, so the third from the end is the place with index 2.
        Click(Items(ContainerRole.Plate)[^3]);
        // The card flies to its place, and the deck is compared after that.
        StepSeconds(1f);
        before[2] = Other;
        Assert.Equal(before, Cards);

        // The player opens the card's window and buys the next level. A quick second touch must not buy one more level.
        Click(Items(ContainerRole.Plate)[^3]);
        WaitFor(ScreenType.CardPopupWithTopPanel);
        StepSeconds(0.5f);
        var upgrade = Card.GetButton(ButtonRole.Upgrade)!.Button;
        Click(upgrade.Node);
        // The second click goes straight to the button, because Click would first let 0.4 seconds
        // pass. This way, just two frames lie between the end of the first touch and the second
        // click.
        upgrade.Click();
        // With 10 points for the first level, 2 missing and 5 from the upgrade, the bar must show
        // "1 8/10", "1 9/10" and then level 2 with 3 points. The points of the new level aren't
        // counted up one by one.
        Assert.Equal(
            Enumerable.Range(levels[0].Exp - below, below).Select(now => $"1 {now}/{levels[0].Exp}").Append($"2 {exp - below}/{levels[1].Exp}"),
            WatchCastle(2.5f));
        // Noted after the purchase, to be compared with the values after the restart.
        var (level, count, gold) = (User.FindCard(Other)!.LevelIndex, User.FindCard(Other)!.Count, User.Gold.Value);
        Assert.Equal(1, level);
        Card.CloseSelf();
        // The tile behind the window must have followed the upgrade. Level indexes start at 0, so
        // index 1 is shown as 2.
        Assert.Equal("2", Find($"grid_card_{Other}").Get<ReferenceView>()!.GetInnerRef(InnerRefRole.Card)!.GetText(TextRole.Level)!.Value);

        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        // The game ends in the middle of the battle. The new one must get the deck, the selected
        // index, the card and the gold back by itself.
        EndGame();
        StartGame();

        // The game says that the duel was lost.
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        WaitFor(ScreenType.Home);
        Assert.Equal(1, User.DeckIndex.Value);
        Assert.Equal(before, Cards);
        Assert.Equal((level, count, gold), (User.FindCard(Other)!.LevelIndex, User.FindCard(Other)!.Count, User.Gold.Value));
        Assert.Empty(Errors);
    }

    /// <summary>Cards can't be dragged into the deck. A player who tries it must not land on another tab.</summary>
    [Fact]
    public void A_selected_card_is_put_back_by_a_click_beside_it_and_by_Escape_but_a_drag_changes_nothing()
    {
        IsWide = true;
        StartAtHome();
        MainMenuTabs.Deck.Activate();
        WaitFor(ScreenType.Deck);
        StepSeconds(0.5f);
        var card = Items(ContainerRole.Items)[3];
        // The hand moves while Until lets frames pass, so nothing may be checked before the task
        // is completed.
        var drag = new ScriptedHand(Stage).Drag(ScriptedHand.PlaceOf(card), ScriptedHand.PlaceOf(Items(ContainerRole.Plate)[0]), 8);
        Until(() => drag.IsCompleted, "the drag");
        StepSeconds(0.5f);
        Assert.True(ScreenType.Deck.IsOpened());

        // The panel is active as long as a card is selected, so it tells whether the card has been
        // put back.
        var frame = Deck.GetObject(ObjectRole.Panel)!;
        Click(card);
        StepSeconds(0.6f);
        Assert.True(frame.IsActive);
        // The place is a share of the stage's size. If the layout changes, something else may lie
        // under it, and the click would no longer be one beside the card.
        var click = new ScriptedHand(Stage).Click(new Vector2(Stage.Size.X * 0.2f, Stage.Size.Y * 0.15f));
        Until(() => click.IsCompleted, "a click beside the card");
        Assert.False(frame.IsActive);

        Click(card);
        StepSeconds(0.6f);
        Assert.True(frame.IsActive);
        // Escape must only end the selection. The same key press must not also close the window
        // with the decks, as the last check shows.
        Strike(Key.Escape);
        Assert.False(frame.IsActive);
        Assert.True(ScreenType.Deck.IsOpened());
    }

    [Theory, InlineData(true), InlineData(false)]
    public void A_card_that_cant_be_upgraded_yet_says_what_is_missing_until_the_next_card_is_shown(bool needsGold)
    {
        StartAtHome();
        // Starts with the exact price of the upgrade and then takes away either 15 gold or one
        // copy. The other part remains exactly enough, so there is just one reason to name.
        var (cards, gold) = (Upgrades[0].CardCost, Upgrades[0].Money);
        (cards, gold) = needsGold ? (cards, gold - 15) : (cards - 1, gold);
        // The numbers 15 and 1 in the phrases must be the same as the missing amounts above.
        var reason = needsGold
            ? User.Storage.GetPhrase("Not_enough_gold_desc").F("<sprite name=coin-small> 15") : User.Storage.GetPhrase("Card_too_few").F("1");
        RunCommands($"set_card {Other} {cards}", $"set_money 2 {gold}");
        ScreenType.CardPopupWithTopPanel.Open(new CardWindowContext { CardInfo = User.FindCard(Other), FullMode = true, RotateOverCards = true });
        StepSeconds(0.6f);
        Click(Card.GetButton(ButtonRole.CantUpgrade)!.Button.Node);
        Assert.Contains(reason, ReadNotices());
        Click(Card.GetButton(ButtonRole.GoLeft)!.Button.Node);
        // The reason belongs to the card that was left, so it would be wrong beside the next one.
        Assert.DoesNotContain(reason, ReadNotices());
    }

    [Fact]
    public void Only_a_card_that_hits_all_units_in_its_path_says_so()
    {
        StartAtHome();
        // The pattern passes over cards without a bullet as well as those whose bullet is a
        // boomerang already. The card must start without the property, so that the first check
        // means something.
        var shooter = User.Storage.SortedLeagues[0].Cards.First(id => User.Storage.Cards[id].AttackTypeAsBullet?.CardBullet is { IsBoomerang: false });
        RunCommands($"set_card {shooter} 2");
        ScreenType.CardPopupWithTopPanel.Open(new CardWindowContext { CardInfo = User.FindCard(shooter), FullMode = true });
        Assert.False(Card.GetObject(ObjectRole.StatTarget)!.ActiveSelf);
        Card.CloseSelf();
        StepSeconds(1f);

        // Changes the loaded content itself. The same card is shown before and after, so only this
        // property can make the difference.
        User.Storage.Cards[shooter].AttackTypeAsBullet!.CardBullet!.IsBoomerang = true;
        ScreenType.CardPopupWithTopPanel.Open(new CardWindowContext { CardInfo = User.FindCard(shooter), FullMode = true });
        Assert.True(Card.GetObject(ObjectRole.StatTarget)!.ActiveSelf);
    }

    [Fact]
    public void The_window_of_a_card_that_brings_bees_says_which_level_they_have()
    {
        StartAtHome();
        var keeper = User.Storage.Cards.Values.FirstOrDefault(static card => card.AdditionalStats.Count > 0);
        // Whether there is such a card depends on the content, so the test is skipped without one
        // and doesn't fail.
        Assert.SkipWhen(keeper == null, "No card brings other units with a level of their own");
        RunCommands($"set_card {keeper.Id} 1000", "set_money 2 50000");
        ScreenType.CardPopupWithTopPanel.Open(new CardWindowContext { CardInfo = User.FindCard(keeper.Id), FullMode = true });
        StepSeconds(0.6f);
        // The first text is the level that the units have now, and the second what the next
        // upgrade of the card adds to it.
        Assert.Equal(("1", "+1"), (FindBees().GetText(TextRole.Value)!.Value, FindBees().GetText(TextRole.NextValue)!.Value));
        Click(Card.GetButton(ButtonRole.Upgrade)!.Button.Node);
        StepSeconds(4f);
        Assert.Equal("2", FindBees().GetText(TextRole.Value)!.Value);
        Click(FindBees().GetButton(ButtonRole.Info)!.Button.Node);
        Assert.Contains("2", WaitFor(ScreenType.InfoBubble).GetInnerRef(InnerRefRole.Stats)!.GetText(TextRole.Level)!.Value);

        // Searches the rows again at each call, so it also finds the right one if the window has
        // filled its list anew after the upgrade. The row is recognized by its title, and Single
        // throws if there are none or several.
        ReferenceView FindBees() => Card.GetContainer(ContainerRole.Stats)!.Instances.Select(static stat => stat.Get<ReferenceView>()!)
            .Single(stat => stat.GetText(TextRole.Name)!.Value == keeper.AdditionalStats[0].Data.TitleValue);
    }

    [Fact]
    public void The_arrows_in_a_cards_window_lead_to_every_card_in_both_directions()
    {
        StartAtHome();
        ScreenType.CardPopupWithTopPanel.Open(new CardWindowContext { CardInfo = User.AvailCards[0], FullMode = true, RotateOverCards = true });
        var right = GoRound(ButtonRole.GoRight);
        // The arrows also lead to cards that the player doesn't have, so the titles are compared
        // with the whole content. Both sides are sorted, because the order in the window is a
        // different matter.
        Assert.Equal(User.Storage.Cards.Values.Where(static card => card.ShowInDeck).Select(static card => card.Title).Order(), right.Order());
        // Both rounds end with the card where they began. From A, going right gives B, C, A and
        // going left C, B, A. Without the last title, one is the reverse of the other.
        Assert.Equal(right.SkipLast(1).Reverse(), GoRound(ButtonRole.GoLeft).SkipLast(1));

        // Returns the titles of the cards up to the first one.
        List<string> GoRound(ButtonRole arrow)
        {
            var titles = new List<string>();
            // The window already shows the first card, so the loop must click before it compares.
            // The limit of 100 titles ends the test if the arrows never lead back, but it also
            // means that the content must not have more cards than that.
            do
            {
                Card.GetButton(arrow)!.Button.Click();
                titles.Add(Card.GetText(TextRole.Title)!.Value);
            }
            while (titles[^1] != User.AvailCards[0].Card!.Title && titles.Count < 100);
            return titles;
        }
    }

    [Fact]
    public void An_upgrade_counts_even_if_the_window_is_closed_at_once_but_a_double_click_buys_only_one()
    {
        StartAtHome();
        // There are exactly enough copies for one upgrade, so a second purchase would have to be
        // refused.
        RunCommands($"set_card {Other} {Upgrades[0].CardCost}", "set_money 2 50000");
        ScreenType.CardPopupWithTopPanel.Open(new CardWindowContext { CardInfo = User.FindCard(Other), FullMode = true });
        Step();
        var upgrade = Card.GetButton(ButtonRole.Upgrade)!.Button.Node;
        Click(upgrade);
        // Right after a click, the card still has its old level. The new one is checked only at
        // the end, when the window has been closed and a second has passed.
        Assert.Equal(0, User.FindCard(Other)!.LevelIndex);
        StepSeconds(0.6f);
        Click(upgrade);
        Click(upgrade);
        // A second purchase would have led to a notice that something is missing. Effects without
        // a text give null and don't count.
        Assert.DoesNotContain(ReadNotices(), static text => text?.Contains("missing") == true);
        // From here on, the window can't finish anything that it has put off, but the upgrade must
        // still take place.
        Card.CloseSelf();
        StepSeconds(1f);
        Assert.Equal(1, User.FindCard(Other)!.LevelIndex);
    }

    [Fact]
    public void A_card_from_a_reward_is_marked_as_new_until_the_player_looks_at_it()
    {
        StartAtHome();
        User.AddCard(new CardInfo(User.Storage.Cards[Other]) { Count = 1 });
        MainMenuTabs.Deck.Activate();
        WaitFor(ScreenType.Deck);
        // The tile is looked up once, so both checks concern the same view and not a new one made
        // after the touch.
        var tile = Find($"grid_card_{Other}").Get<ReferenceView>()!;
        Assert.Equal(StateRole.New, tile.LastState);
        tile.GetButton(ButtonRole.Select)!.Button.Click();
        StepSeconds(0.6f);
        Assert.Equal(StateRole.Active, tile.LastState);
    }

    [Fact]
    public void A_card_goes_into_the_deck_that_was_touched()
    {
        StartAtHome();
        RunCommands($"set_card {Other} 40");
        MainMenuTabs.Deck.Activate();
        WaitFor(ScreenType.Deck);
        // Copies of both decks from before the change. Cards is the first deck only as long as
        // that one is selected. At the end, it reads the second.
        var (first, second) = (Cards, User.Decks[1].Cards.Select(static card => card.CardId).ToArray());
        Find($"grid_card_{Other}").Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Click();
        StepSeconds(0.6f);
        Click(Deck.GetButton(ButtonRole.Pick)!.Button.Node);
        Click(Items(ContainerRole.Plate)[^3]);

        // The player selects another deck while the card is still flying to its place. The card must end up in the
        // first deck.
        Items(ContainerRole.DeckButtons)[1].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Click();
        // The other deck's button was clicked directly, since Click waits for 0.4 seconds and the
        // card might have landed by then. Now the flight can end.
        StepSeconds(1f);
        first[2] = Other;
        Assert.Equal(first, User.Decks[0].Cards.Select(static card => card.CardId));
        Assert.Equal(second, Cards);
        Assert.Empty(Errors);
    }

    /// <summary>At first, all decks contain the same cards.</summary>
    [Fact]
    public void Cards_stop_swaying_when_the_player_looks_at_another_deck_instead_of_choosing_a_place()
    {
        StartAtHome();
        RunCommands($"set_card {Other} 40");
        MainMenuTabs.Deck.Activate();
        WaitFor(ScreenType.Deck);
        Find($"grid_card_{Other}").Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Click();
        StepSeconds(0.6f);
        Click(Deck.GetButton(ButtonRole.Pick)!.Button.Node);
        Assert.True(IsSwaying());
        // Since the decks are equal, a change of the cards can't be what ends the swaying. The
        // window must stop it because of the selection itself.
        Click(Items(ContainerRole.DeckButtons)[1]);
        Assert.False(IsSwaying());

        // Collects the angles of the first card during 20 frames. A card at rest gives a single
        // value, and a swaying one gives several.
        bool IsSwaying()
        {
            var (card, places) = (Items(ContainerRole.Plate)[0].Get<ReferenceView>()!.GetInnerRef(InnerRefRole.Card)!.Node, new HashSet<float>());
            for (var frame = 0; frame < 20; frame++)
            {
                Step();
                places.Add(card.LocalRotation);
            }

            return places.Count > 1;
        }
    }

    [Fact]
    public void A_selected_emoji_is_back_in_its_place_after_a_swipe_to_another_deck()
    {
        StartAtHome();
        MainMenuTabs.Deck.Activate();
        WaitFor(ScreenType.Deck);
        Click(Deck.GetButton(ButtonRole.Emoji)!.Button.Node);
        var emoji = Items(ContainerRole.EmojiActive)[0].Get<ReferenceView>()!.GetObject(ObjectRole.AnimationRoot)!;
        // The touch goes to the parent, because the animated part itself is switched off while the
        // emoji is selected.
        Click(emoji.Parent!);
        Assert.False(emoji.IsActive);
        // No frame passes between the swipe and the check, so the emoji must be put back while the
        // event is handled.
        Streams.Raise(UiEvent.Swipe, new SwipeData(SwipeDirection.FromRightToLeft, SwipeContext.Deck));
        Assert.True(emoji.IsActive);
    }

    /// <summary>
    /// A tab takes a moment to slide out. During this time, both the home screen and the window with the decks are
    /// open, but a swipe must still select only the next deck.
    /// </summary>
    [Fact]
    public void A_swipe_selects_the_next_deck_without_skipping_one()
    {
        // With three decks, a swipe that counts twice would lead from index 0 to 2 and be noticed.
        // The content must be changed before the game starts.
        ChangeContent("all/gameSettings.amf", static settings => settings["deckCount"] = 3);
        StartAtHome();
        MainMenuTabs.Deck.Activate();
        WaitFor(ScreenType.Deck);
        Assert.True(ScreenType.Home.IsOpened());
        Streams.Raise(UiEvent.Swipe, new SwipeData(SwipeDirection.FromRightToLeft, SwipeContext.Deck));
        Assert.Equal(1, User.DeckIndex.Value);
        StepSeconds(2f);
        MainMenuTabs.Home.Activate();
        Until(() => ScreenType.Home.IsOpened(), "home");
        Assert.True(ScreenType.Deck.IsOpened());
        Streams.Raise(UiEvent.Swipe, new SwipeData(SwipeDirection.FromRightToLeft, SwipeContext.Deck));
        Assert.Equal(2, User.DeckIndex.Value);
    }

    [Fact]
    public void A_missing_card_shrinks_while_it_is_pressed()
    {
        StartAtHome();
        MainMenuTabs.Deck.Activate();
        WaitFor(ScreenType.Deck);
        StepSeconds(0.5f);
        ((DeckWindow)Deck).ScrollRects[0].Position = Vector2.Zero;
        Step(2);
        var card = Items(ContainerRole.Bottom)[^1];
        // Calculated before the press, so that the release hits the same point although the card
        // has shrunk by then.
        var place = ScriptedHand.PlaceOf(card);
        // The two events are sent one by one, because the finger has to stay down while the size
        // is checked.
        Stage.Send(new InputEvent(InputKind.PointerDown, 0, place));
        StepSeconds(0.2f);
        Assert.Equal(0.95f, card.LocalScale.X, 0.001f);
        Stage.Send(new InputEvent(InputKind.PointerUp, 0, place));
        StepSeconds(0.5f);
        Assert.Equal(1f, card.LocalScale.X, 0.001f);
    }

    [Fact]
    public void Cards_can_be_selected_after_a_quick_way_home_and_back()
    {
        StartAtHome();
        MainMenuTabs.Deck.Activate();
        WaitFor(ScreenType.Deck);
        MainMenuTabs.Home.Activate();
        // Five frames aren't enough for the tab to slide out. So the player comes back while the
        // window is still open, which the next line makes sure of.
        Step(5);
        Assert.True(ScreenType.Deck.IsOpened());
        MainMenuTabs.Deck.Activate();
        Click(Items(ContainerRole.Items)[3]);
        Assert.True(Deck.GetObject(ObjectRole.Panel)!.IsActive);
    }

    [Fact]
    public void An_emoji_can_be_exchanged_with_one_of_the_deck()
    {
        StartAtHome();
        MainMenuTabs.Deck.Activate();
        WaitFor(ScreenType.Deck);
        Click(Deck.GetButton(ButtonRole.Emoji)!.Button.Node);
        // The new emoji must not be in the deck yet, or nothing would be exchanged. First throws
        // if the player has no other one.
        var (chosen, old) = (User.AvailableEmoji.First(emoji => !User.EmojiDeck.Contains(emoji)), User.EmojiDeck[0]);
        Click(Find($"grid_emoji_{chosen.Id}"));
        StepSeconds(0.3f);
        Click(Deck.GetButton(ButtonRole.Enter)!.Button.Node);
        // As with the cards, the last instance is the first place, so the emoji gets index 0.
        Click(Items(ContainerRole.EmojiDeck)[^1]);
        StepSeconds(0.3f);
        Assert.Equal(chosen, User.EmojiDeck[0]);
        // Find throws if there is no such view. The emoji that was replaced must be back in the
        // list.
        Assert.NotNull(Find($"grid_emoji_{old.Id}"));
        StepSeconds(1f);
        EndGame();
        StartAtHome();
        // The restarted game may have other objects for the same emojis, so the ids are compared
        // here.
        Assert.Equal(chosen.Id, User.EmojiDeck[0].Id);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Three_hundred_cards_scroll_without_allocating_memory_and_a_card_opens_at_once()
    {
        StartAtHome();
        MainMenuTabs.Deck.Activate();
        WaitFor(ScreenType.Deck);
        StepSeconds(2f);
        var (window, owned) = ((DeckWindow)Deck, User.AvailCards.ToList());
        // Repeats the player's cards until there are 300 items. With 12 cards, item 25 shows the
        // one with index 1.
        Deck.GetContainer(ContainerRole.Items)!.FillWithItems(
            Enumerable.Range(0, 300), (view, i) => view.GetInnerRef(InnerRefRole.Card)!.Node.Get<CardView>()!.SetData(owned[i % owned.Count]));
        var scroll = window.ScrollRects[0];
        // Scrolls once before measuring, so that memory taken at the first use doesn't count.
        Scroll(60, 40f);

        // A message from the server may arrive during a measurement and take memory, so the test measures several
        // times.
        Assert.InRange(Steady.FindLeast(() => Math.Abs(Scroll(240, 40f) - Scroll(240, 0f)), enough: 512, rounds: 8), 0, 512);

        // The time is only reported, as it depends on the computer. What the test demands is that
        // the window is open after a single frame.
        var tap = Stopwatch.StartNew();
        ScreenType.CardPopupWithTopPanel.Open(new CardWindowContext { CardInfo = owned[0], FullMode = true, RotateOverCards = true });
        Loop.Step(1f / 60f);
        TestContext.Current.SendDiagnosticMessage($"A card's window stands after {tap.ElapsedMilliseconds} ms");
        Assert.True(Card.IsOpened);

        // Returns the number of bytes that the frames allocate.
        long Scroll(int frames, float step)
        {
            // Counts the memory of this thread only. A round with step 0 runs the same frames
            // without moving the list, so the difference between the two rounds is what scrolling
            // costs.
            var before = GC.GetAllocatedBytesForCurrentThread();
            for (var i = 0; i < frames; i++)
            {
                scroll.Offset += new Vector2(0f, step);
                Loop.Step(1f / 60f);
            }

            return GC.GetAllocatedBytesForCurrentThread() - before;
        }
    }

    protected override GameOptions ChangeGame(GameOptions options) => options with { IsUnwatched = true };

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    /// <summary>
    /// Leaves out the instances that are switched off, so that the indexes in the tests count only
    /// items that can be seen.
    /// </summary>
    private Node[] Items(ContainerRole role) => [.. Deck.GetContainer(role)!.Instances.Where(static item => item.ActiveSelf)];

    /// <summary>
    /// Throws if no view has this id, so a call is also a check that the view exists.
    /// </summary>
    private Node Find(string id)
    {
        var views = new List<ReferenceView>();
        Deck.Node.GetAllInChildren(views);
        return views.First(view => view.RefId == id).Node;
    }

    /// <summary>
    /// Touches the place where the node is and returns when the touch is over. This takes more than
    /// 0.4 seconds of the game's time, so a test that needs quicker clicks must call the button's
    /// own Click.
    /// </summary>
    private void Click(Node node)
    {
        StepSeconds(0.4f);
        var click = new ScriptedHand(Stage).Click(node);
        Until(() => click.IsCompleted, $"the click on {node}");
        Step(2);
    }

    private IEnumerable<string?> ReadNotices()
    {
        // A notice is an effect with a text. The card's window also shows effects without one.
        var effects = new List<FxCacheObserver>();
        Stage.Root.GetAllInChildren(effects);
        // The effects are collected at once, but their texts are read only when the caller goes
        // through the result.
        return effects.Select(static effect => effect.Node.Get<ReferenceView>()?.GetText(TextRole.Title)?.Value);
    }

    /// <summary>Returns the levels and amounts of experience that the top bar shows during some time.</summary>
    private List<string> WatchCastle(float seconds)
    {
        var bar = Stage.Root.GetInChildren<TopPanelWindow>()!;
        var shown = new List<string>();
        // Measures the time by the game's clock, which the steps move on, so the result doesn't
        // depend on the speed of the computer.
        for (var end = Stage.Loop.Clock.RealTime + seconds; Stage.Loop.Clock.RealTime < end; Step())
        {
            var now = $"{bar.GetText(TextRole.Level)!.Text.Text} {bar.GetText(TextRole.Progress)!.Text.Text}";
            // Drops only repeats that follow each other. If the bar went back to an earlier value,
            // the list would contain it twice. At first the list is empty and gives null, so the
            // first value is added too.
            if (shown.LastOrDefault() != now)
            {
                shown.Add(now);
            }
        }

        return shown;
    }
}
