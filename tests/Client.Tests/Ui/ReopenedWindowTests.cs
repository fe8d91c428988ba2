/*
 * Interrupts clips and tweens by closing their window and checks what is left of them when it
 * opens again. OpenAndClose builds the window, starts one state on three kinds of views and
 * returns these views, which stay valid because reopening reuses the window. A single animation
 * must be gone for good, while a looping one must go on.
 */
using System.Numerics;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Ui;
using R3;

namespace Kesh.Client.Tests.Ui;

/// <summary>Closes a window in the middle of its animations. It is the same window when it opens again.</summary>
public sealed class ReopenedWindowTests : ScreenFixture
{
    /// <summary>
    /// With the default frame of a sixtieth of a second, closing after 20 frames hits the clip at a
    /// third of its second, before its event at 0.9. The note has faded in by then and waits, so it
    /// is fully visible when the window closes.
    /// </summary>
    private const string Moving = """
        <panel id="box"/><panel id="note" alpha="0"/>
        <clip name="move" length="1"><x on="box" keys="0:0 1:100"/><event at="0.9" name="end"/></clip>
        <clip name="turn" length="1" loop="true"><rotation on="box" keys="0:0~linear 1:360"/></clip>
        <tween name="say"><alpha on="note" to="1" time="0.1"/><delay time="1"/><alpha on="note" from="1" to="0" time="0.1"/></tween>
        <state role="Active" clip="move"><tween play="say"/></state>
        <state role="Cycle" clip="turn"/>
        <state role="Reset"><rect on="box" position="0 0"/></state>
        """;

    private readonly List<string> _events = [];

    [Fact]
    public void An_interrupted_animation_doesnt_continue_when_its_window_opens_again()
    {
        var views = OpenAndClose(StateRole.Active);
        ScreenType.Home.Open();
        // Reset moves only the box back. The alpha of the note must already be 0 without help.
        views.ForEach(static view => view.SetState(StateRole.Reset));
        // These two seconds are longer than the clip and the tween of 1.2 seconds, so a leftover
        // of either would show.
        for (var frame = 0; frame < 120; frame++)
        {
            Step();
            Assert.All(views, static view =>
            {
                Near(Vector2.Zero, view.Node.Find("box")!.Rect!.AnchoredPosition);
                Assert.Equal(0f, view.Node.Find("note")!.Get<AlphaGroup>()!.Alpha);
            });
        }

        // The clip never got as far as its event, neither before closing nor afterwards.
        Assert.Empty(_events);
    }

    [Fact]
    public void A_repeating_animation_continues_when_its_window_opens_again()
    {
        var views = OpenAndClose(StateRole.Cycle);
        ScreenType.Home.Open();
        Step();
        var before = views.ConvertAll(Turn);
        // Five frames are a twelfth of the turn, so the angle can't have come round to the same
        // value.
        Step(5);
        Assert.All(views.Zip(before), static pair => Assert.NotEqual(pair.Second, Turn(pair.First)));

        static float Turn(ReferenceView view) => view.Node.Find("box")!.LocalRotation;
    }

    /// <summary>
    /// Opens a window, applies the state to its own view, an inner view and an item, and closes it after a moment.
    /// </summary>
    private List<ReferenceView> OpenAndClose(StateRole state)
    {
        Files["row.xml"] = $"<item>{Moving}</item>";
        Files["moving.xml"] = $"""<window>{Moving}<use role="Self" src="row"/><container role="Items" item="row"/></window>""";
        Start("<screens lazy='true'><screen type='Home' src='moving'/></screens>");
        ScreenType.Home.Open();
        Step(2);
        var window = Window.GetWindow(ScreenType.Home)!;
        var item = window.GetContainer(ContainerRole.Items)!.AddReferenceView();
        // The view of the window, a view included by the markup and an item added while running
        // are all tested, since each must be stopped and resumed.
        List<ReferenceView> views = [window.Refs, window.GetInnerRef(InnerRefRole.Self)!, item];
        foreach (var view in views)
        {
            view.AnimationEvent.Subscribe(_events.Add);
            view.SetState(state);
        }

        Step(20);
        ScreenType.Home.Close();
        // Time goes on while the window is closed, so an animation that still ran would move on
        // here.
        Step(20);
        return views;
    }
}
