/*
 * Tests how queued popups open above the home screen: in order, one at a time, and after waits for
 * the loading screen, flying rewards or other windows. The constructor gives the fixture a few
 * small windows and a list of screens, then creates the queue on the fixture's stage. The tests
 * add popups, open and close screens and step frames, then compare the stack of opened screens,
 * whose last entry is the topmost. How many frames are stepped is often part of what is checked.
 */
using Kesh.Client.Tests.Ui;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Engine.Input;
using Kesh.Runtime;

namespace Kesh.Client.Tests.App.StartPopups;

public sealed class ScreenQueueTests : ScreenFixture
{
    private readonly ScreenQueueController _queue;
    private readonly IDisposable _listening;
    /// <summary>
    /// Counts how often the queue has reported its end since the constructor subscribed.
    /// </summary>
    private int _finished;

    public ScreenQueueTests()
    {
        Files["one.xml"] = Files["two.xml"] = """<window class="TestWindow"/>""";
        Files["home.xml"] = """<window class="TestWindow"><button role="Fight"/></window>""";
        Files["loading.xml"] = """<window class="TestWindow"/>""";
        // The list has no entry for DailyBonus or Console, so the first test can use them as
        // popups that can't open.
        Start("""
            <screens id="12">
              <screen type="Home" src="home"/> <screen type="PopupAlert" src="one"/> <screen type="NewLeague" src="two"/>
              <screen type="MainLoadingSplashScreen" src="loading"/>
            </screens>
            """);
        Step(20);
        _queue = new ScreenQueueController(App, Stage);
        _queue.Initialize();
        _listening = Streams.Subscribe(UiEvent.ScreenQueueFinished, () => _finished++);
    }

    private static List<ScreenType> Stack => UIController.GetOpenedScreens()!;

    public override void Dispose()
    {
        // Streams is static, so the subscription would outlive the test if it weren't ended here.
        // The queue goes before the base class, because it was built on the fixture's app and
        // stage.
        _listening.Dispose();
        _queue.Dispose();
        base.Dispose();
    }

    [Fact]
    public void Popups_open_one_by_one_and_only_at_home()
    {
        // Five popups are added but two open: DailyBonus and Console aren't in the list of
        // screens, and one condition is false. The queue has to get past these three without
        // stopping. The condition of DailyBonus throws if it is called.
        _queue.Add(ScreenType.PopupAlert, "first");
        _queue.Add(ScreenType.DailyBonus, condition: () => throw new InvalidOperationException("It can't come"));
        _queue.Add(ScreenType.Console);
        _queue.Add(ScreenType.PopupAlert, condition: () => false);
        _queue.Add(ScreenType.NewLeague);
        Step(3);
        Assert.Empty(Stack);

        ScreenType.Home.Open();
        Step(3);
        Assert.Equal([ScreenType.Home, ScreenType.PopupAlert], Stack);
        ScreenType.PopupAlert.Close();
        Step(3);
        Assert.Equal([ScreenType.Home, ScreenType.NewLeague], Stack);
        // The last popup is still open, so the queue must stay active and not report its end yet.
        // Both change once that popup closes.
        Assert.Equal((0, true), (_finished, _queue.IsActive));
        ScreenType.NewLeague.Close();
        Step(3);
        Assert.Equal((1, false), (_finished, _queue.IsActive));
        // Two lines are expected, although three popups were skipped.
        Assert.Equal(2, Problems.Count(line => line.Contains("to show")));
    }

    [Fact]
    public void The_first_popup_waits_until_the_player_can_see_home()
    {
        ScreenType.MainLoadingSplashScreen.Open();
        Step(3);
        ScreenType.Home.Open();
        ScreenType.MainLoadingSplashScreen.Close();
        _queue.Add(ScreenType.PopupAlert);

        // The first frame at home often takes long.
        Stage.Loop.Step(1.0);
        // The long frame must not use up the wait. Ten frames after it, home is still on top; the
        // popup has to come within the next five.
        Step(10);
        Assert.Equal((ScreenType.Home, true), (Stack[^1], _queue.IsActive));
        Step(5);
        Assert.Equal(ScreenType.PopupAlert, Stack[^1]);
    }

    [Fact]
    public void Only_the_first_popup_waits_until_rewards_have_landed()
    {
        var areFlying = true;
        _queue.Add(ScreenType.NewLeague);
        _queue.Add(ScreenType.PopupAlert);
        ScreenType.Home.Open();
        _queue.WaitForRewards(() => areFlying);
        // A hundred frames are far more than the wait for a visible home takes in the test above,
        // so it is the rewards that hold the popup back here.
        Step(100);
        Assert.Equal((ScreenType.Home, true, false), (Stack[^1], _queue.IsActive, _queue.Landing.IsCompleted));
        areFlying = false;
        // One frame has to be enough once the rewards have landed, and Landing completes along
        // with it.
        Step();
        Assert.Equal((ScreenType.NewLeague, true), (Stack[^1], _queue.Landing.IsCompleted));
        ScreenType.NewLeague.Close();
        Step();
        Assert.Equal(ScreenType.PopupAlert, Stack[^1]);
    }

    /// <summary>
    /// A player who starts a battle before the popup has opened would never see it. But if no popup opens, the click is
    /// meant for home.
    /// </summary>
    [Theory]
    [InlineData(true, false, 0)]
    [InlineData(true, true, 0)]
    [InlineData(false, false, 1)]
    public void A_click_or_key_ends_the_wait_and_counts_only_if_no_popup_opens(bool isDue, bool isKey, int clicks)
    {
        // The rewards keep flying to the end of this test, so the wait can end through the click
        // or key alone. The parameter clicks is the number of clicks that must reach the button at
        // home.
        var (clicked, areFlying) = (0, true);
        ScreenType.MainLoadingSplashScreen.Open();
        Step(3);
        ScreenType.Home.Open();
        ScreenType.MainLoadingSplashScreen.Close();
        _queue.Add(ScreenType.PopupAlert, condition: () => isDue);
        _queue.WaitForRewards(() => areFlying);
        Window.GetWindow(ScreenType.Home)!.GetButton(ButtonRole.Fight)!.Button.Clicked += () => clicked++;
        Step(3);
        _ = isKey ? Hand.Strike(Key.Enter) : Hand.Click(Stage.Size / 2f);
        Step(3);
        Assert.Equal((isDue ? ScreenType.PopupAlert : ScreenType.Home, clicks), (Stack[^1], clicked));
        // With a due popup, the queue is still active and has reported no end: (true, 0).
        // Otherwise it has run empty and reported it once: (false, 1).
        Assert.Equal((isDue, 1 - Convert.ToInt32(isDue)), (_queue.IsActive, _finished));
        Assert.True(_queue.Landing.IsCompleted);
    }

    [Fact]
    public void Clicks_in_a_window_above_home_dont_end_the_wait_for_rewards()
    {
        var areFlying = true;
        _queue.Add(ScreenType.PopupAlert);
        ScreenType.Home.Open();
        ScreenType.NewLeague.Open();
        _queue.WaitForRewards(() => areFlying);
        Step(3);
        _ = Hand.Click(Stage.Size / 2f);
        Step(3);
        ScreenType.NewLeague.Close();
        Step(3);
        // The rewards are still flying. If the click in the upper window had ended the wait, the
        // popup would be on top by now.
        Assert.Equal(ScreenType.Home, Stack[^1]);
        areFlying = false;
        Step();
        Assert.Equal(ScreenType.PopupAlert, Stack[^1]);
    }

    [Fact]
    public void A_popup_waits_for_a_window_that_was_opened_in_the_same_frame()
    {
        ScreenType.Home.Open();
        Step(3);
        // No frame lies between this opening and the addition, so the queue has to notice a window
        // that opened only just before.
        ScreenType.NewLeague.Open();
        _queue.Add(ScreenType.PopupAlert);
        Step(3);
        Assert.Equal([ScreenType.Home, ScreenType.NewLeague], Stack);
        ScreenType.NewLeague.Close();
        Step(3);
        Assert.Equal([ScreenType.Home, ScreenType.PopupAlert], Stack);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void No_frame_shows_home_between_two_popups(bool opensAnother)
    {
        ScreenType.Home.Open();
        Step(3);
        _queue.Add(ScreenType.PopupAlert);
        _queue.Add(ScreenType.PopupAlert, "next");
        Step(3);
        // Closes the popup in the middle of a frame, as a player's click would. The single step
        // that follows must end with the next screen already open: the second popup, or the window
        // that was opened in its place.
        using var click = Loop.Every(FramePhase.Update, () =>
        {
            ScreenType.PopupAlert.Close();
            if (opensAnother)
            {
                ScreenType.NewLeague.Open();
            }
        });
        Step();
        // Ends the callback after its one frame, or it would close the popup again in any later
        // one.
        click.Dispose();
        Assert.Equal([ScreenType.Home, opensAnother ? ScreenType.NewLeague : ScreenType.PopupAlert], Stack);
    }

    [Fact]
    public void A_double_tap_that_closes_a_popup_doesnt_touch_the_next_one()
    {
        ScreenType.Home.Open();
        Step(3);
        _queue.Add(ScreenType.PopupAlert);
        _queue.Add(ScreenType.NewLeague);
        Step(30);
        Assert.False(Stage.Pointers.IsLocked);
        ScreenType.PopupAlert.Close();
        // The lock must still hold 15 frames after the change of popups and be gone after 30, so a
        // second tap that follows quickly can't reach the new popup.
        Step(15);
        Assert.Equal((ScreenType.NewLeague, true), (Stack[^1], Stage.Pointers.IsLocked));
        Step(15);
        Assert.False(Stage.Pointers.IsLocked);
    }

    [Fact]
    public void A_popup_that_closes_itself_at_once_doesnt_stop_the_queue()
    {
        ScreenType.Home.Open();
        Step(3);
        // Closes the popup while it is still being opened, so the queue has to cope with a close
        // that arrives during its own call to open. The last check, where PopupAlert stays open,
        // needs this hook to leave that later opening alone.
        TestWindow.WhenOpened = static _ => ScreenType.PopupAlert.Close();
        _queue.Add(ScreenType.PopupAlert);
        _queue.Add(ScreenType.NewLeague);
        _queue.Add(ScreenType.PopupAlert);
        // No frame is stepped after the additions, so the popups have to open within the calls of
        // Add.
        Assert.Equal([ScreenType.Home, ScreenType.NewLeague], Stack);
        ScreenType.NewLeague.Close();
        Step(3);
        Assert.Equal([ScreenType.Home, ScreenType.PopupAlert], Stack);
    }
}
