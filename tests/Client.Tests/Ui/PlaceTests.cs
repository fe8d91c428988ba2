/*
 * Builds real screens from the asset folder in windows of given sizes and measures the world boxes
 * of their elements. Each test passes a check to Look, which creates a fresh stage, shows the
 * screen, runs the check on the root node and disposes of everything again. The checks find views
 * by their roles, bring them into a demanding state and then compare edges, where X grows to the
 * right and Y grows upwards.
 */
using System.Numerics;
using System.Text.Json;
using Kesh.Client.Battle.Screens;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Tools;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Client.Tests.Ui;

/// <summary>Checks where the elements of real screens are in windows of different shapes.</summary>
public sealed class PlaceTests
{
    [Theory]
    [InlineData("bank/bank")]
    [InlineData("quests/quests")]
    [InlineData("adventure/event")]
    [InlineData("people/leaders")]
    [InlineData("mail/list")]
    [InlineData("cards/card")]
    public void Nothing_is_cut_off_in_small_windows(string screen)
    {
        // The sizes range from narrow and tall to wide, and include pairs that differ in only one
        // dimension, such as 800x640 and 800x600.
        foreach (var (width, height) in new[] { (360, 640), (800, 640), (800, 600), (900, 600), (900, 800), (1600, 900) })
        {
            // The box covers the whole window, and the size is passed along as a label, so a
            // failure tells which window it belongs to.
            Look(screen, width, height, root =>
                Assert.Equal([], PlaceCheck.Find(root, new Box(Vector2.Zero, new Vector2(width, height)), $"{width}x{height}")));
        }
    }

    [Theory]
    [InlineData("bank/bank")]
    [InlineData("cards/card")]
    [InlineData("deck/deck")]
    [InlineData("leagues/season-chest")]
    [InlineData("mail/letter")]
    [InlineData("mail/list")]
    [InlineData("people/avatars")]
    [InlineData("people/frames")]
    [InlineData("people/leaders")]
    [InlineData("people/places")]
    [InlineData("quests/quests")]
    [InlineData("rewards/random-cards")]
    public void Rows_end_before_the_scroll_bar(string screen)
    {
        foreach (var (width, height) in new[] { (562, 1000), (1600, 900) })
        {
            Look(screen, width, height, root =>
            {
                var bars = new List<ScrollBar>();
                root.GetAllInChildren(bars);

                // In wide windows, the letters are side by side, and lists that scroll sideways have no scrollbar.
                Assert.Equal(screen == "mail/list" && width > height, bars.Count == 0);
                // Each bar is compared only with the buttons under its own parent, so a screen may
                // have several lists.
                bars.ForEach(static bar => Assert.Equal([], FindBeside(bar.Node)));
            });
        }
    }

    [Theory]
    [InlineData(900, 600)]
    [InlineData(1000, 850)]
    [InlineData(2560, 1080)]
    public void The_packs_of_gems_are_in_one_line_in_wide_windows(int width, int height) => Look("bank/bank", width, height, static root =>
    {
        var packs = root.GetInChildren<ReferenceView>()!.GetContainer(ContainerRole.Gems)!.Instances;
        Assert.Equal(3, packs.Count);
        // Packs in one line share their lower edge. Rounding keeps tiny differences in position
        // from counting as a second line.
        Assert.Single(packs.Select(static pack => MathF.Round(pack.Rect!.WorldBox.Min.Y)).Distinct());
    });

    [Theory]
    [InlineData("kit/card")]
    [InlineData("home/plate-card")]
    public void The_arrow_of_a_card_that_can_be_upgraded_covers_no_digit(string card) => Look(card, 562, 1000, static root =>
    {
        var view = root.GetInChildren<ReferenceView>()!;
        // The arrow matters only in this state, so it is set before the boxes are read.
        _ = view.SetState(StateRole.ProgressGreen);
        var (arrow, digits) = (view.GetImage(ImageRole.Icon)!.Node.Rect!.WorldBox, view.GetText(TextRole.Counter)!.Text.Node.Rect!.WorldBox);
        Assert.True(arrow.Max.X <= digits.Min.X, $"the arrow ends at {arrow.Max.X}, the digits begin at {digits.Min.X}");
    });

    [Theory]
    [InlineData("adventure/big-card")]
    [InlineData("battle/hand-card")]
    [InlineData("battle/movable-card")]
    [InlineData("home/plate-card")]
    [InlineData("kit/card")]
    public void A_level_of_two_digits_leaves_its_badge_visible(string card) => Look(card, 562, 1000, static root =>
    {
        var level = root.GetInChildren<ReferenceView>()!.GetText(TextRole.Level)!.Text;
        level.Text = "12";
        // The letters may take up to three quarters of the width of the badge, for example 30 of
        // 40. The lower limit of 1 makes the test fail if no letters were laid out at all.
        Assert.InRange(level.WorldLetters.Size.X, 1f, 0.75f * level.Node.Parent!.Rect!.WorldBox.Size.X);
    });

    [Fact]
    public void The_menu_of_home_has_room_for_large_amounts() => Look("home/home", 562, 1000, static root =>
    {
        var home = root.GetInChildren<ReferenceView>()!;
        _ = home.SetState(StateRole.ShowProfileMenu);
        // Nine digits stand for a very large amount. The assertion looks only for faults that
        // mention "999", so faults of other texts on this screen don't matter here.
        home.SetAmount(TextRole.Gold, 999_999_999);
        home.SetAmount(TextRole.Gems, 999_999_999);
        Assert.DoesNotContain(TextCheck.Find(root), static fault => fault.Contains("999"));
    });

    [Theory]
    [InlineData(1000, 850)]
    [InlineData(1000, 800)]
    [InlineData(900, 600)]
    public void The_hands_of_both_partners_fit_beside_the_field(int width, int height) => Look("battle/hud", width, height, root =>
    {
        var hud = root.GetInChildren<ReferenceView>()!;
        _ = hud.SetState(StateRole.TwoByTwo);
        _ = hud.SetState(StateRole.TeammateTurn);
        // Twenty steps of 0.05 make one second, which gives the cards time to reach their places
        // after the two state changes.
        for (var i = 0; i < 20; i++)
        {
            root.Stage!.Loop.Step(0.05);
        }

        var hands = new[] { InnerRefRole.Self, InnerRefRole.Teammate }.Select(role => hud.GetInnerRef(role)!.GetContainer(ContainerRole.Cards)!);
        // Sorting by the left edge makes cards[0] the leftmost card of both hands together, so one
        // comparison with 0 covers all six.
        var cards = hands.SelectMany(static hand => hand.Instances).Select(static card => card.Rect!.WorldBox).OrderBy(static box => box.Min.X).ToList();
        Assert.Equal(6, cards.Count);
        Assert.True(cards[0].Min.X >= 0f, $"the first card begins at {cards[0].Min.X}");
        // The limit depends on the height of the window, not on its width: at 1000x850 a card must
        // end at 212.5 or before.
        Assert.All(cards, card => Assert.InRange(card.Max.X, 0f, 0.25f * height));
        // A card overlaps itself, so exactly one match means that it overlaps no other card.
        Assert.All(cards, card => Assert.Single(cards, other => card.Overlaps(other, 1f)));
    });

    /// <summary>Low windows leave little room between the field and the buttons in the corner.</summary>
    [Theory]
    [InlineData(703, 600)]
    [InlineData(900, 600)]
    [InlineData(1000, 850)]
    public void The_names_of_all_opponents_in_adventures_fit_beside_the_field(int width, int height) => Look("battle/hud", width, height, static root =>
    {
        var hud = root.GetInChildren<ReferenceView>()!;
        using var phrases = JsonDocument.Parse(
            File.ReadAllText(AssetFolder.Path("phrases", "adventure-bots.jsonc")), new JsonDocumentOptions { CommentHandling = JsonCommentHandling.Skip });
        // Each phrase is an object whose values are the names to try, so the loop flattens two
        // levels.
        foreach (var name in phrases.RootElement.EnumerateObject().SelectMany(static phrase => phrase.Value.EnumerateObject()))
        {
            // All names go through the same text of the same view, one after another. The fault is
            // matched by the name, so that only this text can fail the test.
            hud.SetText(TextRole.OpponentNick, name.Value.GetString()!);
            Assert.DoesNotContain(TextCheck.Find(root), fault => fault.Contains(name.Value.GetString()!));
        }
    });

    [Fact]
    public void In_wide_windows_the_oldest_card_is_at_the_lower_left_and_the_pile_has_the_fourth_place() => Look("battle/hand", 1600, 900, static root =>
    {
        var hand = root.GetInChildren<ReferenceView>()!;

        // The newest card is the first child.
        var cards = hand.GetContainer(ContainerRole.Cards)!.Root.Children.Select(static card => card.Rect!.WorldBox.Center).Reverse().ToList();
        var pile = hand.GetObject(ObjectRole.Decor)!.Rect!.WorldBox.Center;
        Assert.Equal(3, cards.Count);
        // The four places form a square of two by two. The first card is at the lower left, the
        // second to its right, the third above the first, which leaves the upper right for the
        // pile.
        Assert.True(cards[1].X > cards[0].X && cards[1].Y == cards[0].Y, $"the second card is at {cards[1]}, the first at {cards[0]}");
        Assert.True(cards[2].X == cards[0].X && cards[2].Y > cards[0].Y, $"the third card is at {cards[2]}, the first at {cards[0]}");
        Assert.True(pile.X > cards[2].X && pile.Y > cards[1].Y, $"the pile is at {pile}");
    });

    [Theory]
    [InlineData(11)]
    [InlineData(17)]
    public void Large_decks_take_no_more_room_in_the_intro_than_usual_ones(int count) => Look("battle/intro", 1600, 900, root =>
    {
        var cards = root.GetInChildren<ReferenceView>()!.GetContainer(ContainerRole.PlayerCards)!;
        // A deck of 8 cards is the measure for the larger ones. Both calls refill the same
        // container, so the box of the first must be calculated before the second begins.
        Assert.Equal(Measure(8), Measure(count));

        // Returns the box around a deck with this number of cards.
        Box Measure(int number)
        {
            cards.FillWithItems(Enumerable.Range(0, number), static (_, _) => { });
            cards.Fit(4f);
            // A frame without elapsed time lays the cards out at their new size. The boxes are
            // read only after it.
            root.Stage!.Loop.Step(0.0);
            var boxes = cards.Instances.Select(static card => card.Rect!.WorldBox).ToList();
            // The smallest and largest corners of all cards together give the box around the deck.
            var (min, max) = (boxes.Select(static box => box.Min).Aggregate(Vector2.Min), boxes.Select(static box => box.Max).Aggregate(Vector2.Max));
            return new Box(Round(min), Round(max));
        }

        // Whole pixels are compared, so that fractions from scaling the cards don't make equal
        // decks differ.
        static Vector2 Round(Vector2 point) => new(MathF.Round(point.X), MathF.Round(point.Y));
    });

    /// <summary>Returns the buttons that reach into the scroll bar.</summary>
    private static IEnumerable<string> FindBeside(Node bar)
    {
        var buttons = new List<Button>();
        bar.Parent!.GetAllInChildren(buttons);
        // Only the right edge of a button is compared with the left edge of the bar. A button that
        // just touches the bar is reported too.
        return buttons.Where(button => button.Node.Rect!.WorldBox.Max.X >= bar.Rect!.WorldBox.Min.X).Select(static button => $"{button.Node}");
    }

    /// <summary>
    /// The stage lives only until the check returns, so a check must not keep nodes for later. The
    /// sizes are in pixels, and the log is captured for the duration of the call.
    /// </summary>
    private static void Look(string screen, int width, int height, Action<Node> check)
    {
        using var log = new CapturedLog();
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, width, height);
        using var preview = new ScreenPreview(stage, new ScreenFiles(AssetFolder.Path("screens")), Path.Combine(System.AppContext.BaseDirectory, "content"));
        _ = preview.Show(screen);
        preview.Rest();
        check(stage.Root);
    }
}
