/*
 * Exercises how screens open, close, stack and report themselves, through ScreenType, UIController
 * and the events in Streams. The constructor starts five screens whose windows have the class
 * TestWindow and records opened, closed and activated events in _events, marked with +, - and !.
 * Tests hook into a window with callbacks such as WhenOpened and WhenClosed, which run inside the
 * call that opens or closes it. They then compare Stack, the nodes under Canvas and the recorded
 * events, and call Step where a result needs further frames.
 */
using Kesh.Client.Foundation.Container;
using Kesh.Client.Ui.Links;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Ui;

namespace Kesh.Client.Tests.Ui;

public class ScreenManagerTests : ScreenFixture
{
    private readonly List<string> _events = [];
    /// <summary>
    /// Holds the subscriptions of the constructor and those that tests add, so that Dispose can end
    /// them together.
    /// </summary>
    private readonly List<IDisposable> _listening = [];

    public ScreenManagerTests()
    {
        // Two buttons have the role Ok: one directly in the window, and one in the inner view Self
        // with an id and tags. Tests on handlers, selectors and the dump rely on telling them
        // apart.
        Files["plain.xml"] = """
            <window class="TestWindow"><button role="Ok"/>
            <view role="Self" view-id="a7" tags="x y"><text role="Title"/><button role="Ok" size="50 50"/></view></window>
            """;
        Files["other.xml"] = """<window class="TestWindow"/>""";
        // The Select button comes from tab.xml and is exported, so the window can find it as if it
        // were its own.
        Files["third.xml"] = """<window class="TestWindow"><use src="tab"/></window>""";
        Files["tab.xml"] = """<item><button role="Select" export="true"/></item>""";
        Files["full.xml"] = """<window class="TestWindow" Fullscreen="true"/>""";
        // Replace removes the Lobby entry before Start gets the text, so its source x is not part
        // of the list. The search text must match the entry exactly, or Lobby stays in.
        Start("""
            <screens id="12">
              <screen type="Home" src="plain"/> <screen type="Deck" src="full"/> <screen type="Quests" src="other"/>
              <screen type="Hint" order="5" src="third"/> <screen type="Lobby" src="x"/> <screen type="Settings" src="other"/>
            </screens>
            """.Replace("<screen type=\"Lobby\" src=\"x\"/>", ""));
        // Subscribing after these steps keeps events from the start of the scene out of _events.
        Step(20);
        _listening.Add(Streams.Subscribe<ScreenOpeningInfo>(UiEvent.ScreenOpened, info => _events.Add($"+{info.Screen}")));
        _listening.Add(Streams.Subscribe<ScreenType>(UiEvent.ScreenClosed, type => _events.Add($"-{type}")));
        _listening.Add(Streams.Subscribe<ScreenType>(UiEvent.ScreenActivated, type => _events.Add($"!{type}")));
    }

    /// <summary>
    /// The open screens from the lowest to the topmost.
    /// </summary>
    private static List<ScreenType> Stack => UIController.GetOpenedScreens()!;

    /// <summary>
    /// Needs a screen that has been opened, and a window file with the class TestWindow, or the
    /// cast fails. Tests that look at a window after it closes fetch it beforehand.
    /// </summary>
    private static TestWindow WindowOf(ScreenType type) => (TestWindow)UIController.GetScreenInfo(type)!.Views[0];

    /// <summary>
    /// The subscriptions end before the base class takes the scene down, so that teardown adds
    /// nothing to the lists of a test.
    /// </summary>
    public override void Dispose()
    {
        _listening.ForEach(l => l.Dispose());
        base.Dispose();
    }

    [Fact]
    public void Screens_report_when_they_open_and_close()
    {
        ScreenType.Home.Open("hello");
        ScreenType.Quests.Open();
        // With unique, the Home that is already open stays where it is: there is no second +Home,
        // Quests remains on top and Opened still holds the single "hello".
        ScreenType.Home.Open(unique: true);
        Assert.Equal([ScreenType.Home, ScreenType.Quests], Stack);
        Assert.Equal("hello", WindowOf(ScreenType.Home).Opened.Single());
        Step(2);
        Assert.True(ScreenType.Quests.IsTop());
        Assert.Equal(ScreenType.Quests, App.TopScreen.Value);
        // Closing Undefined closes the topmost screen, here Quests. Closing Bank, which isn't
        // open, changes nothing and reports nothing.
        ScreenType.Undefined.Close();
        ScreenType.Bank.Close();
        Step(2);
        Assert.Equal(["+Home", "+Quests", "!Quests", "!Quests", "!Quests", "-Quests", "!Home"], _events);
        Assert.Equal(ScreenType.Home, App.TopScreen.Value);
    }

    [Fact]
    public void Handlers_of_buttons_belong_to_their_view_and_end_when_the_window_closes()
    {
        var clicks = new List<string>();
        for (var opening = 1; opening <= 2; opening++)
        {
            // The handlers need a copy, because a for loop has one variable for all its rounds and
            // a lambda would see its later value.
            var name = opening;
            TestWindow.WhenOpened = window =>
            {
                // Both handlers listen for the role Ok, but each is bound to its own view, so a
                // click on the outer button must not run the inner handler or the other way round.
                window.OnClick(ButtonRole.Ok, () => clicks.Add($"outer {name}"));
                window.Get(InnerRefRole.Self)!.OnClick(ButtonRole.Ok, () => clicks.Add($"inner {name}"));
            };
            ScreenType.Home.Open();
            var view = WindowOf(ScreenType.Home).Refs;
            view.GetButton(ButtonRole.Ok)!.Button.Click();
            view.GetInnerRef(InnerRefRole.Self)!.GetButton(ButtonRole.Ok)!.Button.Click();
            ScreenType.Home.Close();
        }

        // Had the handlers of the first opening survived the close, the second round would also
        // add "outer 1" and "inner 1".
        Assert.Equal(["outer 1", "inner 1", "outer 2", "inner 2"], clicks);
    }

    [Fact]
    public void Only_one_tab_is_selected_and_each_change_is_reported_once()
    {
        // This raw string isn't interpolated, so {button} reaches the loader as it stands and is
        // filled from the button attribute of each use.
        Files["leaf.xml"] = """
            <item params="button"><button role="{button}" export="true"/><state role="Selected"/><state role="Deselected"/></item>
            """;
        var view = ShowView("<item><use src='leaf' role='Left' button='Cards'/><use src='leaf' role='Right' button='Emoji'/></item>");
        var told = new List<ButtonRole>();
        // AddTabs selects the first role at once and reports it, which is where Cards comes from.
        // The first click on Emoji adds the second entry, and the repeated click adds none.
        view.AddTabs(told.Add, ButtonRole.Cards, ButtonRole.Emoji);
        view.GetButton(ButtonRole.Emoji)!.Button.Click();
        view.GetButton(ButtonRole.Emoji)!.Button.Click();
        Assert.Equal([ButtonRole.Cards, ButtonRole.Emoji], told);
        Assert.Equal(
            (StateRole.Deselected, StateRole.Selected),
            (view.GetInnerRef(InnerRefRole.Left)!.LastState, view.GetInnerRef(InnerRefRole.Right)!.LastState));
    }

    [Fact]
    public void A_fullscreen_window_hides_what_is_below_until_it_closes()
    {
        ScreenType.Home.Open();
        ScreenType.Deck.Open();
        ScreenType.Quests.Open();
        // Hiding works through the alpha of the window, not by switching its node off, so the node
        // below stays active.
        Assert.Equal(0, WindowOf(ScreenType.Home).Node.Get<AlphaGroup>()!.Alpha);
        Assert.True(WindowOf(ScreenType.Home).Node.ActiveSelf);
        // Deck closes from the middle of the stack while Quests stays open above it, and Home must
        // become visible all the same.
        ScreenType.Deck.Close();
        Assert.Equal(1, WindowOf(ScreenType.Home).Node.Get<AlphaGroup>()!.Alpha);
    }

    [Fact]
    public void Screens_with_an_order_are_above_all_others()
    {
        // Hint is opened first, yet its order of 5 keeps its node last among the children, which
        // means on top. Home and Quests have no order and follow the sequence of opening.
        ScreenType.Hint.Open();
        ScreenType.Home.Open();
        ScreenType.Quests.Open();
        var nodes = Canvas.Children.ToList();
        Assert.True(nodes.IndexOf(WindowOf(ScreenType.Home).Node) < nodes.IndexOf(WindowOf(ScreenType.Quests).Node));
        Assert.Same(nodes[^1], WindowOf(ScreenType.Hint).Node);
    }

    [Fact]
    public void Going_back_closes_all_screens_above_the_given_one_or_above_the_lowest_one()
    {
        ScreenType[] all = [ScreenType.Home, ScreenType.Quests, ScreenType.Hint];
        Array.ForEach(all, type => type.Open());
        // Going back to Quests closes just Hint. Bank isn't open, so the second call goes down to
        // the lowest screen and leaves Home.
        UIController.GoBackToScreen(ScreenType.Quests);
        Assert.Equal(all[..2], Stack);
        UIController.GoBackToScreen(ScreenType.Bank);
        Assert.Equal(all[..1], Stack);
    }

    [Fact]
    public void A_screen_may_close_itself_while_it_opens()
    {
        // CloseSelf runs before Open has returned, so the stack must cope with losing the screen
        // in the middle of opening. The closed event still follows the opened one.
        TestWindow.WhenOpened = window => window.CloseSelf();
        ScreenType.Quests.Open();
        Assert.Empty(Stack);
        Assert.Equal(["+Quests", "-Quests"], _events);
    }

    [Fact]
    public void An_open_screen_can_close_itself_when_it_is_opened_again_and_the_caller_is_told()
    {
        ScreenType.Home.Open();
        var closed = 0;
        // Home is already open without a callback. Opening it again runs WhenOpened, which closes
        // it during the call, and the callback passed to that same call must still be run once.
        TestWindow.WhenOpened = window => window.CloseSelf();
        ScreenType.Home.OpenWithOnCloseCallback<TestWindow>(_ => closed++);
        Assert.Equal(1, closed);
        Assert.Empty(Stack);
    }

    [Fact]
    public void A_click_on_a_button_that_an_inner_view_exports_is_reported_once()
    {
        ScreenType.Hint.Open();
        var clicks = 0;
        _listening.Add(Streams.Subscribe<ClickInfo>(UiEvent.ScreenButtonClick, _ => clicks++));
        // The button belongs to the inner view and, by its export, to the window too. If both
        // reported the click, the count would be 2.
        WindowOf(ScreenType.Hint).GetButton(ButtonRole.Select)!.Button.Click();
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void A_screen_whose_opening_fails_leaves_nothing_behind()
    {
        ScreenType.Home.Open();
        // Deck is fullscreen and would hide Home. After the exception Home must be the only active
        // node, with its alpha back at 1, and the caller must receive the exception itself.
        TestWindow.WhenOpened = _ => throw new InvalidOperationException("too bad");
        Assert.Throws<InvalidOperationException>(() => ScreenType.Deck.Open());
        Assert.Equal([ScreenType.Home], Stack);
        Assert.Equal([WindowOf(ScreenType.Home).Node], Canvas.Children.Where(node => node.ActiveSelf));
        Assert.Equal(1, WindowOf(ScreenType.Home).Node.Get<AlphaGroup>()!.Alpha);
    }

    [Fact]
    public void Closing_all_screens_also_closes_those_that_open_meanwhile()
    {
        ScreenType.Home.Open();
        ScreenType.Quests.Open();
        var home = WindowOf(ScreenType.Home);
        // Home opens Deck while it is being closed, so closing a list of screens that was fixed at
        // the start would leave Deck open.
        home.WhenClosed = () => ScreenType.Deck.Open();
        Streams.Raise(UiEvent.CloseAllScreens);
        Assert.Empty(Stack);
        Assert.DoesNotContain(Canvas.Children, node => node.ActiveSelf);
    }

    [Fact]
    public void Two_screens_may_share_a_window()
    {
        // Quests and Settings both have the source "other", so the second opening reuses the
        // window. The window then counts as Settings, and CloseSelf closes that screen and leaves
        // Quests in the stack.
        ScreenType.Quests.Open();
        var window = WindowOf(ScreenType.Quests);
        ScreenType.Settings.Open("again");
        Assert.Same(window, WindowOf(ScreenType.Settings));
        Assert.Equal(ScreenType.Settings, window.ScreenType);
        window.CloseSelf();
        Assert.Equal([ScreenType.Quests], Stack);
    }

    [Fact]
    public void When_a_screen_closes_its_callback_runs_once_and_its_subscriptions_end()
    {
        var calls = 0;
        ScreenType.Home.OpenWithOnCloseCallback<TestWindow>(_ => calls++);
        var window = WindowOf(ScreenType.Home);
        ScreenType.Home.Close();
        // The second Close finds nothing open and must not run the callback again. The later
        // opening without a callback must not revive the old one either.
        ScreenType.Home.Close();
        Assert.Equal(1, calls);
        Assert.True(window.WhileOpened.IsDisposed);
        ScreenType.Home.Open();
        ScreenType.Home.Close();
        Assert.Equal(1, calls);
    }

    [Fact]
    public void Opening_an_unknown_screen_throws_an_exception()
    {
        // Leagues is missing from the list given to Start. The message is searched in the full
        // text of the exception, so it is also found when another exception wraps it.
        var error = Assert.ThrowsAny<Exception>(() => ScreenType.Leagues.Open());
        Assert.Contains("Screen Leagues not found", error.ToString());
        Assert.Empty(Stack);
    }

    [Fact]
    public void Buttons_of_open_windows_can_be_found_by_selectors_and_links()
    {
        ScreenType.Home.Open();
        // Opening Home twice must not make its buttons report twice, which Assert.Single checks
        // below.
        ScreenType.Home.Open();
        var clicks = new List<ClickInfo>();
        _listening.Add(Streams.Subscribe<ClickInfo>(UiEvent.ScreenButtonClick, clicks.Add));
        // The role alone would fit both Ok buttons; the id and the tag, one of the two in "x y",
        // leave the one in the inner view.
        var selector = new ButtonSelector { Screen = ScreenType.Home, Role = ButtonRole.Ok, WithId = true, Id = "a7", WithTag = true, Tag = "y" };
        var button = Window.GetButtonInfo(selector)!.Value;
        button.Ref.Button.Click();
        var click = Assert.Single(clicks);
        Assert.Equal((ScreenType.Home, ButtonRole.Ok, "a7"), (click.Screen, click.ButtonRole, click.Id));
        Assert.True(selector.Match(click));
        // With the additional argument "b" the same selector finds nothing: the result is null and
        // the miss is written to Problems.
        Assert.Null(Window.GetButtonInfo(selector, "b"));
        Assert.Contains(Problems, line => line.StartsWith("#selectors# unsatisfied selector: ButtonRole  Ok с ID \"a7\" с тегом \"y\" в окне \"Home\""));

        // The link is built from the id of the screen list, the screen, the path to the inner view
        // and the role of the button. Resolving the text must lead back to the same view.
        var text = Scene.Get<UIController>().GetUniversalLinkString(view => view == button.View, ButtonRole.Ok);
        Assert.Equal("Installer[12]->ScreenType.Home[0]->Path[InnerRef|InnerRefRole.Self]->ButtonRole.Ok", text);
        Assert.Same(button.View, Window.GetButtonInfo(new ButtonSelector { Type = LinkType.Universal, TextLink = text })!.Value.View);
    }

    [Fact]
    public void The_dump_names_every_element_of_the_open_screens()
    {
        ScreenType.Home.Open();
        Streams.Raise(UiEvent.DumpScreens);
        var lines = Problems.Last().Split(Environment.NewLine);
        // The outer button has neither id nor tags, so its role is followed by a universal link.
        // The inner one is listed with its id and tags.
        Assert.Equal(
            ["Screen: Home", "  Buttons", "    ButtonRole: 1", "        universal link: Installer[12]->ScreenType.Home[0]->ButtonRole.Ok",
                "    ButtonRole: 1, ID: \"a7\", Tags: \"x, y\""],
            lines[..5]);
    }

    [Fact]
    public void The_follow_up_action_of_a_screen_doesnt_run_when_its_scene_ends()
    {
        var next = new List<string>();
        ScreenType.Home.Open();
        ScreenType.Quests.Open();
        // Quests is closed in the normal way, so its action runs. Home is still open when the
        // canvas is destroyed and the scene unloads, and its action must be dropped.
        WindowOf(ScreenType.Home).OnAfterClose = () => next.Add("after home");
        WindowOf(ScreenType.Quests).OnAfterClose = () => next.Add("after quests");
        ScreenType.Quests.Close();
        Scene.Get<Canvas>().Node.DestroyNow();
        Streams.Raise(SyncEvent.SceneUnloaded);
        Assert.Equal(["after quests"], next);
    }

    [Fact]
    public void The_next_scene_waits_until_screens_are_built()
    {
        Task? delay = null;
        _listening.Add(Streams.Subscribe<Task>(UiEvent.DelaySceneChanging, task => delay = task));
        // Building a second scene raises DelaySceneChanging with a task that ends when its screens
        // are ready. The listener has to exist before this line to catch it.
        using var scene = new Level(Scene, Loop, bindings => bindings.AddScreens(Stage.Root, "TestScreens"));
        Assert.False(delay!.IsCompleted);
        Assert.False(App.IsUiPreloading.Value);
        // The canvas disappears before the screens are built. The task must still complete, since
        // otherwise whoever waits for it to change the scene would wait forever.
        scene.Get<Canvas>().Node.DestroyNow();
        Step(3);
        Assert.True(delay.IsCompleted);
    }
}
