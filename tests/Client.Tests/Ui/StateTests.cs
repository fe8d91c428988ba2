/*
 * Checks what happens when a view enters a state: the order of its parents, changes of layout and
 * look, tweens, clips with their events, and sounds. ShowView builds a view from a piece of
 * markup, and SetState applies a state and returns a task that completes when its timed parts are
 * over. Step then advances a number of frames, optionally with a given length in seconds, so
 * expected values follow from the time that has passed. Tests of clips subscribe to AnimationEvent
 * first and collect the names in one string, which shows both order and number.
 */
using System.Numerics;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.Ui.States;
using Kesh.Client.Ui.Tweens;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Engine.Ui;
using R3;

namespace Kesh.Client.Tests.Ui;

public class StateTests : ScreenFixture
{
    /// <summary>
    /// The parents come out in the reverse of the written order: "Gold Gems" gives Gems (B), Gold
    /// (C) and then the state itself (A).
    /// </summary>
    [Theory]
    [InlineData("Gold Gems", "BCA")]
    [InlineData("Gems Gold", "CBA")]
    public void The_parents_of_a_state_come_before_it_and_each_only_once(string parents, string order)
    {
        // The list of parents also contains the role Token, which no state has. It must be ignored.
        var view = ShowView($"""
            <item>
              <text id="t"/>
              <state role="Gems" parents=""><text on="t" phrase="B"/></state>
              <state role="Gold"><text on="t" phrase="C"/></state>
              <state role="Active" parents="{parents} Token"><text on="t" phrase="A"/></state>
            </item>
            """);
        var names = new Dictionary<StateRole, string> { [StateRole.Gems] = "B", [StateRole.Gold] = "C", [StateRole.Active] = "A" };
        var state = view.States.Find(s => s.Role == StateRole.Active)!;
        // GetParents doesn't return the state itself, so its letter is added by hand.
        Assert.Equal(order, string.Concat(NodesSearcher.GetParents(state, view).Select(s => names[s.Role])) + "A");
    }

    [Fact]
    public void A_state_can_place_an_element_elsewhere_in_wide_windows()
    {
        var view = ShowView("""
            <item>
              <panel id="box" at="top 1 2" size="100 50" wide-at="left 3 4"/>
              <state role="Active"><rect on="box" position="10 20" wide-position="30 40" size="5 6" wide-size="7 8"
                anchors="0 0 0 0" wide-anchors="1 1 1 1"/></state>
              <state role="Inactive"><rect on="box" position="50 60"/></state>
            </item>
            """);
        var box = view.Node.Find("box")!.Rect!;
        // No state has been set yet, so the position comes from wide-at.
        Turn(isWide: true);
        Assert.Equal(new Vector2(3, 4), box.AnchoredPosition);
        view.SetState(StateRole.Active);
        Assert.Equal((new Vector2(30, 40), Vector2.One), (box.AnchoredPosition, box.AnchorMin));
        Turn(isWide: false);
        Assert.Equal((new Vector2(10, 20), new Vector2(5, 6), Vector2.Zero), (box.AnchoredPosition, box.RelativeSize, box.AnchorMin));
        Turn(isWide: true);
        // The view must remember its current state and apply the wide values of that state again,
        // not the 3 4 from wide-at.
        Assert.Equal((new Vector2(30, 40), new Vector2(7, 8), Vector2.One), (box.AnchoredPosition, box.RelativeSize, box.AnchorMin));

        // The state "Inactive" has no position of its own for wide windows, so its normal position is used in all
        // windows.
        view.SetState(StateRole.Inactive);
        Turn(isWide: false);
        Assert.Equal(new Vector2(50, 60), box.AnchoredPosition);

        // The change of size takes effect in a frame, so a Step has to follow before anything is
        // compared.
        void Turn(bool isWide)
        {
            Stage.Size = isWide ? new Vector2(1334, 750) : new Vector2(750, 1334);
            Step();
        }
    }

    [Fact]
    public void The_changes_of_a_state_apply_in_the_order_in_which_they_are_written()
    {
        // Later changes win over earlier ones. The attribute hide="t" comes before the child show,
        // so t ends up visible; size gives 10 by 20 and width then makes it 30 by 20; AllyBlue
        // replaces the colour #010203 but leaves the phase at 0.5.
        var view = ShowView("""
            <item>
              <panel id="box" at="center" size="100 50" color="#ffffff"/> <text id="t" phrase="x"/>
              <view id="inner" role="Card"><state role="Locked"><text on="t" color="#102030" size="70"/></state></view>
              <state role="Active" hide="t" inner="inner:Locked">
                <show on="t"/>
                <rect on="box" size="10 20" width="30" position="1 2" rotation="90"/>
                <image on="box" color="#010203" phase="0.5"/> <color on="box" to="AllyBlue"/>
                <group on="box" alpha="0.25" usable="false"/>
              </state>
            </item>
            """);
        // No part of this state takes time, so the task is complete as soon as SetState returns.
        Assert.True(view.SetState(StateRole.Active).IsCompletedSuccessfully);
        var box = view.Node.Find("box")!;
        Assert.True(view.Node.Find("t")!.ActiveSelf);
        Assert.Equal((new Vector2(30, 20), new Vector2(1, 2), 90f), (box.Rect!.Size, box.Rect.AnchoredPosition, box.WorldRotation));
        Assert.Equal((new Rgba(0, 0, 255), 0.5f), (box.Get<Image>()!.Color, box.Get<Image>()!.FillPhase));
        Assert.Equal((0.25f, false), (box.Get<AlphaGroup>()!.Alpha, box.Get<AlphaGroup>()!.Interactable));
        var text = view.Node.Find("t")!.Get<Label>()!;
        // These values come from the state Locked of the inner view, which Active sets through
        // inner="inner:Locked" and which changes a text outside that view.
        Assert.Equal((new Rgba(0x10, 0x20, 0x30), 70f), (text.Color, text.Style.MaxSize));
        Assert.Equal(StateRole.Locked, view.GetInnerRef(InnerRefRole.Card)!.LastState);
    }

    [Fact]
    public void A_state_lasts_as_long_as_its_longest_part()
    {
        // Both tweens named "in" play together. The first lasts 0.3 + 0.5 = 0.8 seconds, longer
        // than the second with 0.2 and the clip "out" with 0.6, so FadeIn lasts 0.8.
        var view = ShowView("""
            <item>
              <panel id="box" at="center" size="10 10"/>
              <tween name="in"><x on="box" from="-100" to="0" time="0.3"/><delay time="0.5"/><x on="box" to="50" time="0"/></tween>
              <tween name="in"><y on="box" from="0" to="10" time="0.2"/></tween>
              <clip name="pulse" length="5" loop="true"><scale on="box" keys="0:1 5:2"/></clip>
              <clip name="out" length="0.6"><alpha keys="0:1 0.6:1"/></clip>
              <state role="Pulse" clip="pulse"/> <state role="FadeIn" play="in" clip="out"/>
            </item>
            """);
        // A looping clip has no end to wait for, so it doesn't hold up the task.
        Assert.True(view.SetState(StateRole.Pulse).IsCompleted);
        var playing = view.SetState(StateRole.FadeIn);
        var rect = view.Node.Find("box")!.Rect!;
        // The start value is in place before the first frame, so the box can't be seen at its old
        // position.
        Assert.Equal(-100, rect.AnchoredPosition.X);
        Step(15, 0.01);
        // After 0.15 seconds x is halfway from -100 to 0, and y has done three quarters of its way
        // to 10.
        Near(new Vector2(-50, 7.5f), rect.AnchoredPosition);
        // This makes 0.75 seconds in total, just short of 0.8. The next ten frames lead to 0.85,
        // past the delay and the jump of x to 50.
        Step(60, 0.01);
        Assert.False(playing.IsCompleted);
        Step(10, 0.01);
        Assert.True(playing.IsCompleted);
        Near(new Vector2(50, 10), rect.AnchoredPosition);
        Assert.False(view.Node.Get<TweenAnimation>()!.IsPlaying);
    }

    [Fact]
    public void A_clip_raises_one_event_per_frame_and_jumps_to_its_end_when_it_is_stopped()
    {
        var view = ShowView("""
            <item>
              <panel id="box"/>
              <clip name="c" length="1"><x on="box" keys="0:0~linear 1:100"/><event at="0.1" name="a"/><event at="0.2" name="b"/><event at="1" name="c"/></clip>
              <state role="Active" clip="c"/> <state role="Inactive" stop="c"/>
            </item>
            """);
        var events = "";
        view.AnimationEvent.Subscribe(name => events += name);
        view.SetState(StateRole.Active);
        // This frame passes the events at 0.1 and 0.2, but raises only the first. The second waits
        // for the next frame, however short it is.
        Step(1, 0.5);
        Assert.Equal("a", events);
        Near(new Vector2(50, 0), view.Node.Find("box")!.LocalPosition);
        Step(1, 0.01);
        Assert.Equal("ab", events);
        // Stopping the clip at 0.51 moves the box to the last key, 100, and the event at 1 is
        // still raised.
        view.SetState(StateRole.Inactive);
        Step(3, 0.01);
        Near(new Vector2(100, 0), view.Node.Find("box")!.LocalPosition);
        Assert.Equal("abc", events);
    }

    [Fact]
    public void A_clip_raises_all_of_its_events_even_if_a_slow_frame_reaches_its_end()
    {
        var view = ShowView("""
            <item><clip name="c" length="1"><event at="0.2" name="a"/><event at="1" name="b"/></clip><state role="Active" clip="c"/></item>
            """);
        var events = "";
        view.AnimationEvent.Subscribe(name => events += name);
        view.SetState(StateRole.Active);
        // One frame of 5 seconds runs far past the length of 1. The events that are due must
        // outlive the end of the clip, and the short frames that follow give them time to come out
        // one by one.
        Step(1, 5);
        Step(3, 0.01);
        Assert.Equal("ab", events);
    }

    [Fact]
    public void A_clip_continues_with_its_values_for_wide_windows_when_the_window_becomes_wide()
    {
        Stage.Size = new Vector2(750, 1334);
        var view = ShowView("""
            <item>
              <panel id="box" at="center 100 0" wide-at="center 10 0" size="1 1"/>
              <clip name="c" length="1"><x on="box" keys="0:0~linear 1:100" wide-keys="0:0~linear 1:10"/></clip>
              <state role="Active" clip="c"/> <state role="Inactive" stop="c"/>
            </item>
            """);
        var box = view.Node.Find("box")!.Rect!;
        view.SetState(StateRole.Active);
        Step(1, 0.5);
        Assert.Equal(50, box.AnchoredPosition.X, 1e-3);
        Stage.Size = new Vector2(1600, 900);
        Step(1, 0.1);
        // The clip keeps its time when the window changes: 0.5 + 0.1 = 0.6, which is 6 on the wide
        // keys from 0 to 10. Starting over would give 1.
        Assert.Equal(6, box.AnchoredPosition.X, 1e-3);
        view.SetState(StateRole.Inactive);
        Step(2);
        Assert.Equal(10, box.AnchoredPosition.X, 1e-3);
        Stage.Size = new Vector2(750, 1334);
        Step();
        Assert.Equal(100, box.AnchoredPosition.X, 1e-3);
    }

    [Fact]
    public void Events_of_a_clip_are_raised_in_order_of_time_even_if_the_file_has_another_order()
    {
        // The event at 0.6 is written first. After 0.4 seconds only "a" is due, and after 0.8 "b"
        // follows; taking them in file order would hold "a" back behind "b".
        var view = ShowView("""
            <item><clip name="c" length="1"><event at="0.6" name="b"/><event at="0.2" name="a"/></clip><state role="Active" clip="c"/></item>
            """);
        var events = "";
        view.AnimationEvent.Subscribe(name => events += name);
        view.SetState(StateRole.Active);
        Step(1, 0.4);
        Assert.Equal("a", events);
        Step(1, 0.4);
        Assert.Equal("ab", events);
    }

    [Fact]
    public void The_last_event_of_a_clip_can_start_another_clip()
    {
        var view = ShowView("""
            <item>
              <clip name="out" length="0.2"><x keys="0:0 0.2:5"/><event at="0.2" name="over"/></clip>
              <clip name="in" length="0.2"><y keys="0:0 0.2:7"/></clip>
              <state role="FadeOut" clip="out"/> <state role="FadeIn" clip="in"/>
            </item>
            """);
        // The handler sets a new state while the clip "out" is still raising its last event. The
        // clip "in" has no events, so this happens once. The final position needs both: x keeps
        // the 5 of the first clip and y reaches 7.
        view.AnimationEvent.Subscribe(_ => view.SetState(StateRole.FadeIn));
        view.SetState(StateRole.FadeOut);
        Step(30);
        Near(new Vector2(5, 7), view.Node.LocalPosition);
    }

    [Fact]
    public void Finishing_a_state_shows_the_end_of_its_clips()
    {
        var view = ShowView("""
            <item><clip name="c" length="2"><x keys="0:0 2:9"/></clip><state role="Active" clip="c"/></item>
            """);
        // The state has not been started, so no time is left and the result is 0, but the view
        // still jumps to the last key.
        Assert.Equal(0, view.FinishAnimationsForState(StateRole.Active));
        Assert.Equal(9, view.Node.LocalPosition.X);
        // The view has no state Hide. That isn't an error and also gives 0.
        Assert.Equal(0, view.FinishAnimationsForState(StateRole.Hide));

        view.SetState(StateRole.Active);
        // After 1.5 of 2 seconds about 0.5 are left, and this remaining time is what the method
        // returns. Here the final value is checked after one more frame.
        Step(3, 0.5);
        Assert.InRange(view.FinishAnimationsForState(StateRole.Active), 0.4f, 0.8f);
        Step();
        Assert.Equal(9, view.Node.LocalPosition.X);
    }

    [Fact]
    public void A_sound_without_a_chain_stays_silent()
    {
        var raised = 0;
        using var listening = Streams.Subscribe(SoundEvent.StopMusics, () => raised++);
        var view = ShowView("<item/>");
        var state = new StateReference { Role = StateRole.Active };
        // The second argument is the chain. With null in its place the sound event isn't raised at
        // all.
        state.Description.Add(new SoundDescription(SoundEvent.StopMusics, null, null, null));
        view.ApplyState(state);
        Assert.Equal(0, raised);
        // The state now holds both descriptions and applies them again, but just the one with a
        // chain raises the event, so the count is 1 and not 2.
        state.Description.Add(new SoundDescription(SoundEvent.StopMusics, new AssetLink<SoundActionChainConfig>(""), null, null));
        view.ApplyState(state);
        Assert.Equal(1, raised);
    }

    [Fact]
    public void Cards_fly_in_and_end_at_their_places_in_the_row()
    {
        var view = ShowView("""
            <item>
              <panel id="cards" at="center" layout="row gap 10"><panel size="100 100"/><panel size="100 100"/></panel>
              <deck-tween id="fly" on="cards" time="0.4" offset="0.1"/>
              <state role="Show"><tween on="fly"/></state>
            </item>
            """);
        // The row is laid out in this frame. The place must be read after it and before the state
        // starts, because the tween then moves the cards away.
        Step();
        var cards = view.Node.Find("cards")!.Children;
        var place = cards[1].WorldPosition;
        var playing = view.SetState(StateRole.Show);
        Step();
        Assert.True(cards[1].WorldPosition.X > place.X + 600, "the last card begins a window's width to the right");
        Step(38);
        Assert.True(playing.IsCompleted);
        Near(place, cards[1].WorldPosition);
    }
}
