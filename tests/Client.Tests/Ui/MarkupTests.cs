/*
 * Checks how XML markup becomes a tree of nodes: places and sizes, roles, used files with
 * parameters, states, and the reports for broken files. Show returns the node and ShowView the
 * view on it, both built from the given text and from what the test has put into Files. Anything
 * that goes wrong lands in Problems, so a test reads that list before it provokes a problem
 * itself. Layout and changes of the window size take effect in a step, which has to come before
 * measuring.
 */
using System.Numerics;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Style;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Tests.Ui;

public class MarkupTests : ScreenFixture
{
    /// <summary>
    /// The root is 750 x 1334 with y upwards. For "top 10 -30" the upper edge is at 1334 - 30 =
    /// 1304, and half of the height 100 below it lies the centre, 1254. A stretch gives the
    /// distances left, top, right and bottom: 750 - 10 - 30 = 710 wide, with the centre 10 left of
    /// the middle. "50%-20" is 375 - 20 = 355. An element without attributes fills its parent.
    /// </summary>
    [Theory]
    [InlineData("at='top 10 -30' size='200 100'", 10, 1254, 200, 100)]
    [InlineData("stretch='10 20 30 40'", -10, 677, 710, 1274)]
    [InlineData("at='bottom' size='* 80'", 0, 40, 750, 80)]
    [InlineData("at='left' size='50%-20 10%'", -197.5, 667, 355, 133.4)]
    [InlineData("", 0, 667, 750, 1334)]
    public void The_place_and_size_of_an_element_follow_from_its_attributes(string place, float x, float y, float width, float height)
    {
        var node = Show($"<item><panel id='box' {place}/></item>").Find("box")!;
        var box = node.Rect!.WorldBox;
        Near(new Vector2(width, height), box.Size);
        // The expected x counts from the middle of the root, but y from its lower edge.
        Near(new Vector2(375 + x, y), box.Center);
    }

    [Fact]
    public void A_view_finds_its_own_elements_and_what_inner_views_export()
    {
        var view = ShowView("""
            <item>
              <text role="Title" at="top" phrase="a"/> <text role="Title" at="top"/>
              <panel as="object:Top image:Icon" color="AllyBlue"/>
              <view role="Self" as="object:Bottom">
                <button role="Ok"/> <button role="Cancel" export="true"/>
              </view>
            </item>
            """);
        // Two texts may share a role, and both are kept.
        Assert.Equal(2, view.Texts.Count);
        Assert.Equal(new Rgba(0, 0, 255), view.GetImage(ImageRole.Icon)!.Color);
        Assert.NotNull(view.GetObject(ObjectRole.Bottom));
        Assert.NotNull(view.GetButton(ButtonRole.Cancel));
        // A button without export is reached through the inner view's own reference.
        Assert.NotNull(view.GetInnerRef(InnerRefRole.Self)!.GetButton(ButtonRole.Ok));
        // This has to come before the next lookup, which returns null and also reports a problem.
        Assert.Empty(Problems);
        Assert.Null(view.GetButton(ButtonRole.Ok));
        Assert.Equal([$"View {view.Node.Name} does not contain button with role Ok, scene path: /Canvas/{view.Node.Name}"], Problems);
    }

    [Fact]
    public void The_error_for_two_components_with_the_same_name_mentions_both()
    {
        // The short name Timer stands for two types here; Node has no rival and must not disturb
        // the message.
        var error = Assert.Throws<InvalidOperationException>(() => ScreenFiles.ByName([typeof(Timer), typeof(Node), typeof(System.Timers.Timer)]));

        Assert.Contains("System.Threading.Timer and System.Timers.Timer", error.Message);
    }

    [Fact]
    public void A_pattern_can_have_a_colour_of_the_palette()
    {
        var item = Show("<item><pattern id='tiles' sprites='ui/ribbon' color='AllyBlue'/></item>");
        Assert.Equal(new Rgba(0, 0, 255), item.Find("tiles")!.Get<UIPattern>()!.Color);
    }

    [Fact]
    public void A_used_file_takes_parameters_and_a_place()
    {
        // The word after the bar is used when the parameter is not given. An element whose "when"
        // is empty is left out.
        Files["kit/button.xml"] = """
            <part params="text icon">
              <button size="200 80"><text id="label" text="{text|None}"/><panel id="icon" when="{icon}" comment="{icon}"/></button>
            </part>
            """;
        var view = ShowView("""
            <item>
              <use src="kit/button" id="ok" role="Ok" text="Yes {0}" at="bottom 0 50"/> <use src="kit/button" role="Cancel" icon="x"/>
              <state role="Active" hide="ok/label"/>
            </item>
            """);
        var ok = view.GetButton(ButtonRole.Ok)!.Button.Node;
        // Braces inside a given value are not taken for a parameter, so the placeholder {0}
        // reaches the label unchanged.
        Assert.Equal("Yes {0}", ok.Find("label")!.Get<Label>()!.Text);
        Assert.Null(ok.Find("icon"));
        // The place comes from the use element and the size from the file: 50 above the lower edge
        // plus half of 80 gives 90.
        Near(new Vector2(375, 90), ok.Rect!.WorldBox.Center);
        var cancel = view.GetButton(ButtonRole.Cancel)!.Button.Node;
        Assert.Equal("None", cancel.Find("label")!.Get<Label>()!.Text);
        Assert.NotNull(cancel.Find("icon"));
        // The path in the state goes through the id of the use element to an id inside its file.
        view.SetState(StateRole.Active);
        Assert.False(ok.Find("label")!.ActiveSelf);
    }

    [Fact]
    public void A_parameter_can_set_an_attribute_of_the_same_name_on_the_outermost_element_of_a_used_file()
    {
        // Here color is both a parameter and an attribute of the panel, so the given colour
        // arrives through the braces, and red remains for a use without one.
        Files["plate.xml"] = "<part params='color'><panel color='{color|#ff0000}'/></part>";
        var item = Show("<item><use src='plate' id='own' color='#00ff00'/> <use src='plate' id='default'/></item>");
        Assert.Equal(new Rgba(0, 255, 0), item.Find("own")!.Get<Image>()?.Color);
        Assert.Equal(new Rgba(255, 0, 0), item.Find("default")!.Get<Image>()?.Color);
    }

    [Fact]
    public void Elements_inside_a_used_file_go_to_its_place_for_content_and_keep_their_ids()
    {
        // What stands inside content is a default: it shows up when the use element has no
        // children of its own, and gives way to them otherwise. The panel "after" stands outside
        // it and is kept in both cases.
        Files["frame.xml"] = """
            <part><use src="ground" size="400 300"><content><panel id="alone"/></content><panel id="after"/></use></part>
            """;
        Files["ground.xml"] = "<part><panel id='box' color='#ffffff'/></part>";
        var view = ShowView("""
            <item>
              <use src="frame" id="frame"><button id="box" role="Ok"/><text role="Title" phrase="a"/></use>
              <use src="frame" id="empty"/>
              <state role="Active" hide="box frame/after"/>
            </item>
            """);
        Assert.Empty(Problems);
        var ok = view.GetButton(ButtonRole.Ok)!.Button.Node;
        // The button hangs directly on the outermost element of the inner file, which bears the id
        // from the outermost use.
        Assert.Equal("frame", ok.Parent!.Name);
        Assert.Single(view.Texts);
        Assert.Null(view.Node.Find("frame")!.Find("alone"));
        Assert.NotNull(view.Node.Find("empty")!.Find("alone"));
        view.SetState(StateRole.Active);
        // The id "box" also occurs in ground.xml, but in this state it means the button, which
        // stands in the same file as the state.
        Assert.False(ok.ActiveSelf);
        Assert.False(view.Node.Find("frame")!.Find("after")!.ActiveSelf);
    }

    /// <summary>
    /// Expanding works along the direction of the layout: the button in the row grows to 600, while
    /// the one in the column keeps its width of 200. A dash takes the size from the element's own
    /// content, such as 50 + 10 + 50 = 110 in the last case.
    /// </summary>
    [Theory]
    [InlineData("column control expand-width", "<button size='200 80'/>", 200, 80)]
    [InlineData("row control expand", "<button size='200 80'/>", 600, 80)]
    [InlineData("column control", "<panel size='200 -' layout='column'><panel size='50 60'/></panel>", 200, 60)]
    [InlineData("column", "<panel size='- 90' layout='row gap 10'><panel size='50 60'/><panel size='50 60'/></panel>", 110, 90)]
    public void In_a_layout_an_elements_size_is_the_one_that_it_asks_for(string layout, string child, float width, float height)
    {
        var node = Show($"<item><panel id='box' at='center' size='600 500' layout='{layout}'>{child}</panel></item>");
        Step();
        Near(new Vector2(width, height), node.Find("box")!.Children[0].Rect!.Size);
    }

    [Fact]
    public void A_screen_is_rearranged_when_the_window_becomes_wide_or_upright()
    {
        var node = Show("""
            <item>
              <panel id="box" at="top" size="100 50" wide-at="left 20 0" wide-size="200 80" layout="column" wide-layout="row">
                <panel size="10 10"/> <panel size="10 10"/>
              </panel>
              <panel id="only-wide" wide="true"/> <panel id="only-high" wide="false"/>
            </item>
            """);
        var box = node.Find("box")!;
        // Going back to upright at the end shows that the wide values are undone, and not just
        // applied once.
        foreach (var isWide in new[] { false, true, false })
        {
            Stage.Size = isWide ? new Vector2(1334, 750) : new Vector2(750, 1334);
            Step();
            Near(isWide ? new Vector2(200, 80) : new Vector2(100, 50), box.Rect!.Size);
            // In the row the second panel stands 10 to the right of the first, and in the column
            // 10 below it.
            Near(isWide ? new Vector2(10, 0) : new Vector2(0, -10), box.Children[1].LocalPosition - box.Children[0].LocalPosition);
            Assert.Equal((isWide, !isWide), (node.Find("only-wide")!.ActiveSelf, node.Find("only-high")!.ActiveSelf));
        }
    }

    [Theory]
    [InlineData(750, 1334, 1, 1)]
    [InlineData(1000, 562, 1.482, 1.78)]
    [InlineData(360, 640, 1, 1.363)]
    public void Readable_elements_grow_in_small_windows_as_far_as_there_is_room(float width, float height, float screen, float popup)
    {
        var node = Show("""
            <item>
              <panel id="safe" safe="true"><panel id="screen" readable="750 900"/></panel>
              <panel id="popup" readable="#box"><panel id="box" at="center" size="490 300"/></panel>
              <panel id="room" at="center" size="700 900" wide-size="* *">
                <panel id="rewards" wide-readable="#all"><panel id="all" at="center" size="490 300"/></panel>
              </panel>
              <panel id="beside" readable="#high"><panel id="high" at="center 0 170" size="490 700"/></panel>
            </item>
            """);
        Stage.Size = new Vector2(width, height);
        Step();
        var whole = node.Find("safe")!.Find("screen")!;
        Assert.Equal(screen, whole.LocalScale.X, 0.01f);
        Assert.Equal(popup, node.Find("popup")!.LocalScale.X, 0.01f);
        // The attribute with the prefix "wide" acts in wide windows. There the room is as large as
        // the whole window, so the factor is that of the popup; otherwise it stays at 1.
        Assert.Equal(width > height ? popup : 1f, node.Find("room/rewards")!.LocalScale.X, 0.01f);
        // A scaled element must still cover just its parent, so its own size has to shrink by the
        // factor by which it is scaled.
        Near(node.Find("room")!.Rect!.WorldBox.Size, node.Find("room/rewards")!.Rect!.WorldBox.Size);
        Near(node.Rect!.WorldBox.Size, whole.Rect!.WorldBox.Size);
        // This box sits off the middle: its upper edge is 170 + 350 = 520 above it before any
        // scaling. Growing must not push it out at the top.
        Assert.True(node.Find("beside")!.Find("high")!.Rect!.WorldBox.Max.Y <= node.Rect.WorldBox.Max.Y);
    }

    [Fact]
    public void States_can_be_written_before_the_tweens_that_they_play_and_a_used_file_keeps_its_ids()
    {
        // The file and the element inside it both use the id "bar", which gives the path "bar/bar"
        // below.
        Files["bar.xml"] = "<item size='50 50'><panel id='bar'/><state role='Active' hide='bar'/></item>";
        var view = ShowView("""
            <item>
              <use src="bar" id="bar" role="Self"/>
              <state role="Active" play="in" inner="bar:Active"><tween on="fly"/></state>
              <panel id="cards" at="center" layout="row"/>
              <deck-tween id="fly" on="cards" time="2"/> <tween name="in"><x on="cards" to="10" time="1"/></tween>
            </item>
            """);
        // The tweens take one and two seconds, so the result can't be complete yet. It would be if
        // the names written further down were not found.
        Assert.False(view.SetState(StateRole.Active).IsCompleted);
        Assert.False(view.Node.Find("bar/bar")!.ActiveSelf);
        Assert.Empty(Problems);
    }

    [Theory]
    [InlineData("<item>\n<panel>\n</item>", ".xml:3: ")]
    [InlineData("<item>\n<pannel/></item>", ".xml:2: <item> can't hold <pannel>")]
    [InlineData("<item>\n\n<text role='Tittle'/></item>", ".xml:3: TextRole has no Tittle")]
    [InlineData("<item><panel witdh='3'/></item>", ".xml:1: <panel> has no witdh")]
    [InlineData("<item>\n<state role='Active' hide='x'/></item>", ".xml:2: nothing here has the id \"x\"")]
    [InlineData("<item><panel id='a'/>\n<panel id='a'/></item>", ".xml:2: the id \"a\" stands here twice")]
    [InlineData("<item><view id='v'>\n<state role='Active' inner='v:Active'/></view></item>", ".xml:2: a state can't put its own view")]
    [InlineData("<!DOCTYPE a [<!ENTITY b SYSTEM 'file:///etc/passwd'>]><item/>", ".xml:1: ")]
    [InlineData("<item><use src='../../secret'/></item>", "there is no such file")]
    public void A_broken_file_is_reported_with_its_line_and_shown_as_a_notice(string markup, string problem)
    {
        var node = Show(markup);
        Assert.Contains(problem, Problems.First());
        // A used file that can't be read gives a second report, for the place that uses it. No
        // other follow-up reports are accepted.
        Assert.All(Problems.Skip(1), place => Assert.Contains(".xml:1: ../../secret.xml can't be used", place));
        Step();
        // Show doesn't throw: the same message appears on a label in the place of the screen.
        Assert.Contains(problem, node.GetInChildren<Label>()!.Text);
    }
}
