/*
 * Checks which node gets a touch and which events follow, above all when taps come too soon after
 * something has changed under the pointer. Listen and ListenToDrags write the events of a node
 * into the shared log _calls, which the tests compare in order. Hand plays the player, Stage.Send
 * feeds in raw input, and Loop.Step, mostly through Wait, lets time pass. Siblings created later
 * are drawn in front, so the order of creation decides who is hit first. Cover prepares the common
 * case of a node that has just been uncovered by a click.
 */
using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Engine.Tests.Ui;

public class PointerTests : UiFixture
{
    private readonly List<string> _calls = [];

    [Fact]
    public void The_topmost_picture_in_drawing_order_is_hit()
    {
        var back = Picture(Canvas, "back", 0, 0, 300, 300);
        var front = Picture(Canvas, "front", 0, 0);
        var masked = Picture(front, "masked", 50, 50);
        AssertHits(75, 75, masked, front, back);

        // The third inset moves the far edge inwards by 40, which leaves (75, 75) outside. The
        // mask hides the node's own picture there as well as its child.
        front.Add(new RectMask { Insets = new Vector4(0, 0, 40, 0) });
        AssertHits(75, 75, back);
        front.Remove(front.Get<RectMask>()!);

        // A nested canvas with a higher order lifts the largest picture, which was at the bottom,
        // above the other two.
        back.Add(new Canvas { Order = 1 });
        AssertHits(75, 75, back, masked, front);
        back.Add(new AlphaGroup { BlocksTouches = false });
        AssertHits(75, 75, masked, front);

        masked.LocalRotation = 45;
        // The point lies inside the square that the node covered before it was turned, so the miss
        // shows that the test follows the rotation. The picture at the back still lets touches
        // through.
        AssertHits(60, 52, front);
        masked.ActiveSelf = false;
        front.Get<Image>()!.IsTouchable = false;
        AssertHits(75, 75);
    }

    [Fact]
    public void A_canvas_in_the_world_is_below_the_overlay_and_is_hit_through_its_camera()
    {
        var camera = new Node("camera", Stage.Root) { LocalPosition = new Vector2(3, 3) }.Add(new Camera { HalfHeight = 5 });
        // The high order is there to show that it counts for nothing against the overlay: the
        // small picture on the other canvas still comes first.
        var world = UiRect.Create("world", Stage.Root).Node.Add(new Canvas { Camera = camera, Layer = SortingLayer.Units, Order = 5000 });
        var unit = Picture(world.Node, "unit", 10, 10);
        AssertHits(50, 50, unit);
        var over = Picture(Canvas, "over", 0, 0, 60, 60);
        AssertHits(50, 50, over, unit);
        AssertHits(100, 100, unit);
    }

    [Fact]
    public void A_click_needs_press_and_release_on_the_same_button()
    {
        var (a, b) = (Listen(Picture(Canvas, "a", 0, 0)), Listen(Picture(Canvas, "b", 200, 0)));
        var icon = Picture(a, "icon", 10, 10, 20, 20);
        // The icon has no listener of its own, so the click must reach its parent.
        Run(Hand.Click(icon));
        Run(Hand.Press(new Vector2(50, 50)));
        Run(Hand.Release(new Vector2(250, 50)));
        Run(Hand.Click(b));
        // The press that ends over the other button gives its release to the first button, which
        // saw the press, and neither gets a click.
        Assert.Equal(["a down", "a up", "a click", "a down", "a up", "b down", "b up", "b click"], _calls);
    }

    [Fact]
    public void Taps_where_a_button_has_disappeared_click_nothing_until_the_player_pauses()
    {
        var (under, beside) = (Listen(Picture(Canvas, "under", 0, 0)), Listen(Picture(Canvas, "beside", 200, 0)));
        Cover(under);
        // The taps go on for more than 1.6 seconds, yet none counts, because the pause between two
        // of them stays near 0.4 seconds. Each ignored tap makes the wait start again.
        for (var i = 0; i < 4; i++)
        {
            Run(Hand.Click(under));
            Wait(0.4f);
        }

        Assert.Empty(_calls);
        // Nothing has changed at this place, so the tap counts although the last ignored one was
        // just before it.
        Run(Hand.Click(beside));
        Assert.Equal(["beside down", "beside up", "beside click"], _calls);

        Cover(under);
        Run(Hand.Click(under));
        // Together with the 0.4 seconds above, this puts the pause that is needed between 0.4 and
        // 0.55 seconds.
        Wait(0.55f);
        Run(Hand.Click(under));
        Assert.Equal(["under down", "under up", "under click"], _calls);

        // After a drag, the next tap counts at once, because the player has seen what is under the pointer.
        under.Get<PointerEvents>()!.Dragged += _ => _calls.Add("under drag");
        Cover(under);
        Run(Hand.Press(new Vector2(50, 50)));
        Run(Hand.MoveTo(new Vector2(70, 50)));
        Run(Hand.Release(new Vector2(70, 50)));
        Run(Hand.Click(under));
        // The press that became a drag came too early, so its down and up are missing, but the
        // drag itself is delivered. The tap after it needs no pause.
        Assert.Equal(["under drag", "under down", "under up", "under click"], _calls);
    }

    /// <summary>The player can't have seen what the long frame has changed.</summary>
    [Fact]
    public void The_second_half_of_a_double_click_clicks_nothing_else_even_if_the_first_half_needed_a_long_frame()
    {
        var under = Listen(Picture(Canvas, "under", 0, 0));
        Cover(under);
        Stage.Send(new InputEvent(InputKind.PointerDown, Position: new Vector2(50, 50)));
        Stage.Send(new InputEvent(InputKind.PointerUp, Position: new Vector2(50, 50)));
        // The frame lasts longer than the pause that makes a tap count. The tap was sent before
        // it, though, so the length of the frame must not be taken for a pause by the player.
        Loop.Step(0.8);
        Assert.Empty(_calls);
    }

    [Fact]
    public void A_node_whose_meaning_has_changed_cannot_be_clicked_until_the_player_pauses()
    {
        var popup = Picture(Canvas, "popup", 0, 0, 300, 300);
        var (yes, no) = (Listen(Picture(popup, "yes", 0, 0, 30, 30)), Listen(Picture(popup, "no", 30, 0, 30, 30)));

        // As long as no button changes, the player may tap on one after the other as fast as they like.
        foreach (var button in new[] { yes, no, yes, yes, no })
        {
            Run(Hand.Click(button));
        }

        Assert.Equal(5, _calls.Count(static call => call.EndsWith("click", StringComparison.Ordinal)));
        _calls.Clear();
        // Renewing the parent covers both buttons inside it, so neither may be clicked, whichever
        // the player taps first.
        Stage.Pointers.Renew(popup);
        Run(Hand.Click(no));
        Run(Hand.Click(yes));
        Assert.Empty(_calls);
        Wait(0.55f);
        Run(Hand.Click(yes));
        Assert.Equal("yes click", _calls[^1]);
    }

    /// <summary>For example, a message replaces another one while the player holds "OK".</summary>
    [Fact]
    public void A_press_that_began_before_a_node_got_another_meaning_neither_clicks_it_nor_counts_as_long()
    {
        var popup = Picture(Canvas, "popup", 0, 0, 300, 300);
        var yes = Listen(Picture(popup, "yes", 0, 0));
        yes.Get<PointerEvents>()!.LongPress += _ => _calls.Add("long");
        Run(Hand.Press(new Vector2(50, 50)));
        Stage.Pointers.Renew(popup);
        // The up comes at once, while the finger is still down, so that the button doesn't stay
        // pressed. The real release later adds nothing.
        Assert.Equal(["yes down", "yes up"], _calls);
        // Long enough for a long press, and also for the pause after which the next click counts.
        Wait(0.6f);
        Run(Hand.Release(new Vector2(50, 50)));
        Assert.Equal(["yes down", "yes up"], _calls);
        Run(Hand.Click(yes));
        Assert.Equal("yes click", _calls[^1]);
    }

    /// <summary>An example is the window with rewards, where each tap shows the next reward.</summary>
    [Fact]
    public void A_node_to_tap_through_ignores_taps_for_half_a_second_and_the_nodes_below_it_need_a_longer_pause()
    {
        var under = Listen(Picture(Canvas, "under", 0, 0));
        Cover(under);
        // The first reward is created last and so lies in front of the second one.
        var (second, first) = (Rewards("second"), Rewards("first"));
        Stage.Pointers.Renew(first);
        TapFor(0.4f);
        Assert.Empty(_calls);
        // The taps never stop, yet one counts after half a second in total. Unlike for a plain
        // node, an ignored tap doesn't make the wait start again.
        TapFor(0.4f);
        Assert.Contains("first click", _calls);

        // When the second reward replaces the first one, no tap is ignored.
        first.ActiveSelf = false;
        Stage.Pointers.Renew(second);
        _calls.Clear();
        TapFor(0.1f);
        Assert.Contains("second click", _calls);

        second.ActiveSelf = false;
        _calls.Clear();
        // Pauses of 0.9 seconds would be enough after a usual cover, but not below a node that is
        // tapped through quickly.
        for (var i = 0; i < 3; i++)
        {
            Run(Hand.Click(under));
            Wait(0.9f);
        }

        Assert.Empty(_calls);
        // Adds up to about 1.1 seconds since the last tap. The pause needed here is therefore
        // between 0.9 and 1.1 seconds, which is also why Cover waits that long first.
        Wait(0.2f);
        Run(Hand.Click(under));
        Assert.Equal("under click", _calls[^1]);

        Node Rewards(string name)
        {
            var node = Listen(Picture(Canvas, name, 0, 0));
            node.Add(new TappedThrough());
            return node;
        }
    }

    /// <summary>For example, a double click on "OK" in a chest's details must not open them again.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_node_to_tap_quickly_that_was_uncovered_ignores_taps_for_half_a_second(bool isTappedThrough)
    {
        var week = Listen(Picture(Canvas, "week", 0, 0));
        // In the second case, the component is present but switched off, so the half second must
        // come from the other component.
        week.Add(new TappedThrough { IsTappedThrough = isTappedThrough });
        if (!isTappedThrough)
        {
            week.Add(new TappedAsOne());
        }

        Stage.Pointers.Renew(week);
        // Uses up the delay that the renewal itself has started. What is ignored later is then due
        // to the uncovering alone.
        Wait(2f);
        var details = Listen(Picture(Canvas, "details", 0, 0));
        Run(Hand.Click(week));
        Assert.Equal("details click", _calls[^1]);

        // The details take long to close, and the player clicks all the time.
        TapFor(0.8f);
        details.ActiveSelf = false;
        _calls.Clear();
        TapFor(0.4f);
        Assert.Empty(_calls);
        // About 0.7 seconds have passed since the details were hidden, with taps all the time. A
        // rule that asks for a pause would still ignore them.
        TapFor(0.3f);
        Assert.Contains("week click", _calls);
    }

    [Theory]
    [InlineData(false, 0.1f)]
    [InlineData(true, 0.5f)]
    public void After_another_node_to_tap_through_only_a_node_that_must_be_seen_ignores_taps_for_half_a_second(bool mustBeSeen, float seconds)
    {
        var (second, first) = (Listen(Picture(Canvas, "second", 0, 0)), Listen(Picture(Canvas, "first", 0, 0)));
        first.Add(new TappedThrough());
        second.Add(new TappedThrough { MustBeSeen = mustBeSeen });
        Run(Hand.Click(first));
        first.ActiveSelf = false;
        Stage.Pointers.Renew(second);
        var start = Loop.Clock.RealTime;
        while (!_calls.Contains("second click"))
        {
            Run(Hand.Click(second));
            Wait(0.05f);
        }

        // For 0.1, the click must come within 0.3 seconds, so practically at once. For 0.5, it
        // must come between 0.4 and 0.7 seconds.
        Assert.InRange(Loop.Clock.RealTime - start, seconds - 0.1f, seconds + 0.2f);
    }

    /// <summary>
    /// For example, when a card leaves the player's hand, the next card takes its place. A quick second tap must count
    /// for this next card.
    /// </summary>
    [Fact]
    public void A_group_tapped_as_one_gets_every_tap_except_the_second_half_of_a_double_click_on_another_node()
    {
        var hand = UiRect.Create("hand", Canvas).Place(At.BottomLeft, new Vector2(100, 100), Vector2.Zero).Node;
        hand.Add(new TappedAsOne());
        var (next, first) = (Listen(Picture(hand, "next", 0, 0)), Listen(Picture(hand, "first", 0, 0)));
        var beside = Listen(Picture(Canvas, "beside", 100, 0, 20, 100));
        Run(Hand.Click(new Vector2(90, 50)));
        first.ActiveSelf = false;
        Run(Hand.Click(new Vector2(90, 50)));
        // The second tap follows at once on another node at the same place. It counts because both
        // nodes belong to the same group.
        Assert.Equal("next click", _calls[^1]);
        next.ActiveSelf = false;
        // This node starts where the group's cards end, so no card has covered it, and the tap is
        // no second half of a double click on something that has vanished.
        Run(Hand.Click(beside));
        Assert.Equal("beside click", _calls[^1]);

        next.ActiveSelf = true;
        Cover(next);
        Run(Hand.Click(next));
        Assert.Empty(_calls);
        // Taps about 0.2 seconds apart would keep a plain node blocked. In a group, the last of
        // them must count.
        for (var i = 0; i < 3; i++)
        {
            Wait(0.2f);
            Run(Hand.Click(next));
        }

        Assert.Equal("next click", _calls[^1]);
    }

    [Theory]
    [InlineData(900f, false)]
    [InlineData(60f, true)]
    public void A_touch_that_stops_a_fast_list_clicks_nothing(float speed, bool clicks)
    {
        var (area, _) = Scroll();
        Listen(area.Content!.Node);
        area.Position = new Vector2(0f, 0.5f);
        area.Speed = new Vector2(0f, speed);
        Loop.Step(0.02);

        Run(Hand.Press(new Vector2(100, 100)));
        Run(Hand.Release(new Vector2(100, 100)));

        Assert.Equal(clicks, _calls.Contains("content click"));
        Assert.Equal(Vector2.Zero, area.Speed);
    }

    [Fact]
    public void A_touch_on_a_list_that_is_springing_back_from_its_end_clicks_nothing()
    {
        var (area, _) = Scroll();
        Listen(area.Content!.Node);
        Run(Hand.Press(new Vector2(100, 250)));
        // The list is at its top, so pulling the content down by 150 takes it past its end.
        Run(Hand.MoveTo(new Vector2(100, 100)));
        // Holding still lets the speed of the drag die away, so that after the release just the
        // spring moves the list.
        Run(Hand.Wait(1));
        Run(Hand.Release(new Vector2(100, 100)));
        Run(Hand.Click(new Vector2(100, 100)));
        Assert.DoesNotContain("content click", _calls);
        Run(Hand.Wait(2));
        Run(Hand.Click(new Vector2(100, 100)));
        Assert.Contains("content click", _calls);
    }

    [Fact]
    public void A_press_right_after_a_turn_of_the_wheel_stops_the_list_and_clicks_nothing()
    {
        var (area, _) = Scroll();
        Listen(area.Content!.Node);
        Run(Hand.TurnWheel(new Vector2(100, 100), -1));
        Run(Hand.Press(new Vector2(100, 100)));
        var pressed = area.Position;
        Run(Hand.Wait(0.4));
        Assert.Equal(pressed, area.Position);
        Run(Hand.Release(new Vector2(100, 100)));
        // Not even a down is reported for the press that stops the list.
        Assert.Empty(_calls);

        // After a moment, the list has almost stopped, and players can aim.
        Run(Hand.TurnWheel(new Vector2(100, 100), -1));
        Run(Hand.Wait(0.3));
        Run(Hand.Click(new Vector2(100, 100)));
        Assert.Contains("content click", _calls);
    }

    [Fact]
    public void Each_finger_presses_for_itself_and_the_first_one_is_the_games_touch()
    {
        Listen(Picture(Canvas, "a", 0, 0));
        Listen(Picture(Canvas, "b", 200, 0));
        Run(Hand.Press(new Vector2(50, 50)));
        Assert.Equal(new Touch(TouchPhase.Began, new Vector2(50, 50)), Stage.Pointers.Touch);
        Run(Hand.Press(new Vector2(250, 50), pointer: 1));
        // The first finger hasn't moved. The phase changes merely because this is no longer the
        // frame in which the touch began, and the second finger doesn't replace the game's touch.
        Assert.Equal(new Touch(TouchPhase.Moved, new Vector2(50, 50)), Stage.Pointers.Touch);
        Assert.Equal(2, Stage.Pointers.TouchCount);
        Run(Hand.Release(new Vector2(250, 50), pointer: 1));
        Run(Hand.Release(new Vector2(51, 50)));
        Assert.Equal(new Touch(TouchPhase.Ended, new Vector2(51, 50)), Stage.Pointers.Touch);
        Assert.Equal(["a down", "b down", "b up", "b click", "a up", "a click"], _calls);
        Loop.Step(0.01);
        // The end is visible for one frame and is gone in the next.
        Assert.Null(Stage.Pointers.Touch);
        Assert.Equal(0, Stage.Pointers.TouchCount);

        // The pointer goes down and up within a single frame. The touch must still begin in one frame and end in
        // another.
        Stage.Send(new InputEvent(InputKind.PointerDown, 0, Vector2.One));
        Stage.Send(new InputEvent(InputKind.PointerUp, 0, Vector2.One));
        Loop.Step(0.01);
        Assert.Equal(TouchPhase.Began, Stage.Pointers.Touch?.Phase);
        Loop.Step(0.01);
        Assert.Equal(TouchPhase.Ended, Stage.Pointers.Touch?.Phase);
    }

    [Fact]
    public void A_long_press_is_reported_once_and_a_short_one_is_not()
    {
        var node = Listen(Picture(Canvas, "a", 0, 0));
        node.Get<PointerEvents>()!.LongPress += _ => _calls.Add("long");
        Run(Hand.Click(node));
        Run(Hand.Wait(1));
        Assert.DoesNotContain("long", _calls);
        Run(Hand.Press(new Vector2(50, 50)));
        // Still too short. The long wait after it must then give one report, not one for each
        // further moment of holding.
        Run(Hand.Wait(0.45));
        Assert.DoesNotContain("long", _calls);
        Run(Hand.Wait(3));
        Assert.Single(_calls, "long");
    }

    [Fact]
    public void A_drag_inside_a_scroll_area_moves_it_and_clicks_nothing()
    {
        var (area, button) = Scroll();
        Run(Hand.Press(new Vector2(50, 250)));
        Run(Hand.MoveTo(new Vector2(50, 255)));
        // A movement of 5 is too small to begin a drag, so the list stays at its top, where the
        // position is 1.
        Assert.Equal(1f, area.Position.Y);
        Run(Hand.MoveTo(new Vector2(50, 350)));
        // The up comes when the drag begins, not at the release, and no click follows.
        Assert.Equal(["button down", "button up"], _calls);
        // The content is 1000 high and the view 300, which leaves 700 to scroll. The full 100
        // since the press count, including the 5 that didn't begin the drag.
        Assert.Equal(100 / 700f, 1f - area.Position.Y, 3);
        // The pointer returns to where it pressed the button, which must still not become a click.
        Run(Hand.Release(new Vector2(50, 250)));
        Assert.Equal(["button down", "button up"], _calls);
        Run(Hand.Wait(3));
        Run(Hand.Click(button));
        Assert.Equal("button click", _calls[^1]);
    }

    [Fact]
    public void A_dragged_node_gets_the_release_before_the_end_of_the_drag()
    {
        var card = Listen(Picture(Canvas, "card", 0, 0));
        ListenToDrags(card.Get<PointerEvents>()!);
        Run(Hand.Press(new Vector2(50, 50)));
        Run(Hand.MoveTo(new Vector2(70, 50)));
        Run(Hand.MoveTo(new Vector2(75, 50)));
        Run(Hand.Release(new Vector2(75, 50)));
        // The first drag event carries the whole way since the press, 20, and the next one just
        // the new 5. The up comes without a click.
        Assert.Equal(["card down", "begin", "drag 20", "drag 5", "card up", "end"], _calls);
    }

    /// <summary>
    /// Otherwise, a card that is dragged from the hand while it is moved to the pile would be held for ever.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_node_that_is_hidden_while_it_is_pressed_or_dragged_still_learns_how_that_ends(bool isDragged)
    {
        var card = Listen(Picture(Canvas, "card", 0, 0));
        var events = card.Get<PointerEvents>()!;
        events.PressShown += isShown => _calls.Add(isShown ? "look pressed" : "look released");
        events.LongPress += _ => _calls.Add("long");
        ListenToDrags(events);
        Run(Hand.Press(new Vector2(50, 50)));
        if (isDragged)
        {
            Run(Hand.MoveTo(new Vector2(70, 50)));
        }

        // Hiding the card must end its pressed look at once. The up and the end of the drag wait
        // for the real release.
        card.ActiveSelf = false;
        // Long enough for a long press, which a hidden card must not report.
        Wait(0.6f);
        Run(Hand.MoveTo(new Vector2(isDragged ? 75 : 50, 50)));
        Run(Hand.Release(new Vector2(isDragged ? 75 : 50, 50)));
        // Neither case has a click, although in the second one the pointer has not moved between
        // press and release.
        Assert.Equal(
            isDragged
                ? ["look pressed", "card down", "begin", "drag 20", "look released", "drag 5", "card up", "end"]
                : ["look pressed", "card down", "look released", "card up"],
            _calls);
    }

    /// <summary>The lock ends all presses while the first of two components learns that one begins.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_press_or_drag_that_ends_while_it_begins_doesnt_begin_for_others_afterwards(bool isDragged)
    {
        var card = Picture(Canvas, "card", 0, 0);
        var first = card.Add(new PointerEvents());
        if (isDragged)
        {
            first.DragBegun += _ => Stage.Pointers.Lock();
        }
        else
        {
            first.Down += _ => Stage.Pointers.Lock();
        }

        // Adds a second component to the same node, after the one that locks, so it is told later.
        // It is the only one that writes to the log.
        Listen(card);
        ListenToDrags(card.Components.OfType<PointerEvents>().Last());
        Run(Hand.Press(new Vector2(50, 50)));
        Run(Hand.MoveTo(new Vector2(70, 50)));
        Run(Hand.Release(new Vector2(70, 50)));
        // In the drag case, the press had begun for both components, so the second one gets its up
        // but never a begin. In the other case, it has heard of no press and must hear of no up
        // either.
        Assert.Equal(isDragged ? ["card down", "card up"] : [], _calls);
    }

    [Fact]
    public void While_the_ui_is_locked_only_nodes_above_the_lock_and_the_game_itself_get_touches()
    {
        var node = Listen(Picture(Canvas, "a", 0, 0));
        var above = Picture(Canvas, "notice", 200, 0);
        above.Add(new Notice());
        var button = Listen(Picture(above, "b", 0, 0));
        Run(Hand.Press(new Vector2(50, 50)));
        // Locking ends the press that is under way, which gives the early "a up". The release
        // after it is ignored by the node.
        var (first, second) = (Stage.Pointers.Lock(), Stage.Pointers.Lock());
        Run(Hand.Release(new Vector2(50, 50)));
        Run(Hand.Click(node));
        // The game's own touch goes on during a lock, even though no node below it is told.
        Assert.Equal(TouchPhase.Ended, Stage.Pointers.Touch?.Phase);
        Run(Hand.Click(button));
        first.Dispose();
        // Disposing the same lock twice must count once. Otherwise, it would also cancel the
        // second lock, and the click below would get through.
        first.Dispose();
        Run(Hand.Click(node));
        second.Dispose();
        Run(Hand.Click(node));
        Assert.Equal(["a down", "a up", "b down", "b up", "b click", "a down", "a up", "a click"], _calls);
    }

    [Fact]
    public void A_drag_goes_to_the_scroll_area_that_moves_that_way()
    {
        var (outer, _) = Scroll();
        var inner = Picture(outer.Content!.Node, "inner", 0, 0, 300, 1000).Add(new ScrollArea { IsHorizontal = true, IsVertical = false });
        inner.Content = Picture(inner.Node, "wide", 0, 0, 900, 1000).Rect;
        // Moves 50 sideways and just 5 upwards, so the inner area takes the drag. Its content is
        // 900 wide in a view of 300, which leaves 600 to scroll.
        Run(Hand.Drag(new Vector2(200, 100), new Vector2(150, 105)));
        Assert.Equal(1f, outer.Position.Y);
        Assert.Equal(50 / 600f, inner.Position.X, 2);
        // Mostly upwards now, so the drag passes the inner area, although that lies under the
        // pointer, and goes to the outer one.
        Run(Hand.Drag(new Vector2(200, 100), new Vector2(205, 200)));
        Assert.Equal(50 / 600f, inner.Position.X, 2);
        Assert.Equal(100 / 700f, 1f - outer.Position.Y, 2);
    }

    /// <summary>
    /// Builds a view 300 high over content 1000 high, scrolled to its top, where the position is 1.
    /// The lower edge of the content is then 700 below that of the view, so the button at 900 shows
    /// at 200 to 300.
    /// </summary>
    private (ScrollArea Area, Node Button) Scroll()
    {
        var area = Picture(Canvas, "area", 0, 0, 300, 300).Add(new ScrollArea());
        var content = Picture(area.Node, "content", 0, 0, 300, 1000);
        area.Content = content.Rect;
        area.Position = Vector2.One;
        Assert.Equal(-700, content.LocalPosition.Y - area.Node.Rect!.LocalBox.Min.Y);
        return (area, Listen(Picture(content, "button", 0, 900)));
    }

    /// <summary>Covers the node with another one, clicks on this cover and then hides it.</summary>
    private void Cover(Node node)
    {
        // Makes the earlier taps of the test too old to have an effect, so that the click below
        // counts for the cover.
        Wait(1.1f);
        var cover = Listen(Picture(Canvas, "cover", 0, 0));
        Run(Hand.Click(node));
        Assert.Equal("cover click", _calls[^1]);
        cover.ActiveSelf = false;
        // The log is empty when the caller goes on, and no time has passed since the cover was
        // hidden. The caller's next tap is thus the second half of a double click.
        _calls.Clear();
    }

    /// <summary>Taps quickly on the place where most nodes of these tests are.</summary>
    private void TapFor(float seconds)
    {
        // The time is checked before each tap, and the short wait follows it, so the taps come far
        // closer together than the pause that a plain node needs.
        for (var end = Loop.Clock.RealTime + seconds; Loop.Clock.RealTime < end; Wait(0.05f))
        {
            Run(Hand.Click(new Vector2(50, 50)));
        }
    }

    private void Wait(float seconds)
    {
        // Time passes in frames of 0.05 seconds, so other lengths are rounded up: 0.12 takes three
        // frames. Zero takes none.
        for (var time = 0f; time < seconds; time += 0.05f)
        {
            Loop.Step(0.05);
        }
    }

    private Node Listen(Node node)
    {
        // Adds a new component even if the node has one already. A test that needs more events
        // gets this component from the node and adds its own handlers.
        var events = node.Add(new PointerEvents());
        events.Down += _ => _calls.Add($"{node.Name} down");
        events.Up += _ => _calls.Add($"{node.Name} up");
        events.Click += _ => _calls.Add($"{node.Name} click");
        return node;
    }

    private void ListenToDrags(PointerEvents events)
    {
        events.DragBegun += _ => _calls.Add("begin");
        events.Dragged += e => _calls.Add($"drag {e.Movement.X}");
        events.DragEnded += _ => _calls.Add("end");
    }

    private void AssertHits(float x, float y, params Node[] expected)
    {
        var found = new List<Node>();
        Stage.Pointers.HitTest(new Vector2(x, y), found);
        // Compares the order too, from the front to the back. Without expected nodes, the point
        // must hit nothing.
        Assert.Equal(expected, found);
    }

    private sealed class TappedThrough : Component, ITappedThrough
    {
        public bool IsTappedThrough { get; init; } = true;

        public bool MustBeSeen { get; init; }
    }

    private sealed class Notice : Component, IAboveLocks
    {
        public bool IsAboveLocks => true;
    }
}
