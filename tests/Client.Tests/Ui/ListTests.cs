/*
 * Checks scrolling lists and containers, which both fill reusable views with data. A list gets its
 * rows through AddItem, shows them after ReloadData, and runs a row's callback when the row comes
 * into view; a container runs its callback while FillWithItems works. Most tests therefore fill,
 * scroll or hide something and then check that a reused view has kept nothing of its former
 * content: no handler, timer or animation. The markup comes from Files, which has to hold a
 * template before the first item is made from it.
 */
using System.Numerics;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Ui;
using R3;

namespace Kesh.Client.Tests.Ui;

public class ListTests : ScreenFixture
{
    /// <summary>
    /// xUnit makes a new instance for each test case, so a test can add or replace files without
    /// affecting the others.
    /// </summary>
    public ListTests()
    {
        Files["even.xml"] = "<item size='400 100'><text role='Title'/><button role='Ok'/></item>";
        Files["odd.xml"] = "<item size='400 50'><text role='Title'/></item>";
        Files["heart.xml"] = "<item size='40 40'><text role='Count' phrase='heart'/></item>";
    }

    /// <summary>
    /// The window of the list is 300 high, so three Even rows of 100 fill it. Odd rows get 60 from
    /// the size attribute, which overrides the 50 of their template.
    /// </summary>
    private ScrollerReference MakeList()
    {
        var view = ShowView("""
            <item><list role="Items" at="center" size="400 300"><row role="Even" src="even"/><row role="Odd" src="odd" size="60"/></list></item>
            """);
        return view.GetScroller(ScrollerRole.Items)!;
    }

    [Fact]
    public void Rows_have_the_template_and_the_length_of_their_role()
    {
        var list = MakeList();
        Assert.Equal(100, list.AddItem(ScrollerItemRole.Even, "a", null)!.CellSize);
        Assert.Equal(60, list.AddItem(ScrollerItemRole.Odd, "b", null)!.CellSize);
        // A length given in the call overrides both the row's attribute and the template, even if
        // it is 0.
        Assert.Equal(0, list.AddItem(ScrollerItemRole.Odd, "c", null, 0)!.CellSize);
        // The markup has no row for Card, so nothing is added and the list below shows three
        // cells. The one with length 0 is among them.
        Assert.Null(list.AddItem(ScrollerItemRole.Card, "d", null));
        list.ReloadData();
        Assert.Equal(["Even", "Odd", "Odd"], list.Scroller.ShownCells.Select(cell => cell.CellIdentifier));
    }

    [Fact]
    public void The_outer_view_can_fill_a_list_that_an_inner_view_exports()
    {
        var view = ShowView("""
            <item><view><list role="Items" export="true" at="center" size="400 300"><row role="Even" src="even"/></list></view></item>
            """);
        // The list belongs to the inner view, and the outer one finds it because of the export
        // attribute.
        var list = view.GetScroller(ScrollerRole.Items)!;
        list.AddItem(ScrollerItemRole.Even, "a", row => row.View!.SetText(TextRole.Title, row.Data));
        list.ReloadData();
        Assert.Equal("a", Assert.Single(list.Scroller.ShownCells).Node.GetInChildren<Label>()!.Text);
    }

    /// <summary>
    /// Cells are 100 wide with gaps of 10. Three take 3 * 100 + 2 * 10 = 320, and a margin of 20 on
    /// both sides makes 360. Seven take 760 and fill the 800 with their margins, so nine need two
    /// lines; these are 210 high, and the margin below makes 230. One cell stays under the least
    /// size of 300 x 200, and forty are cut off at the panel's 800 x 400.
    /// </summary>
    [Theory]
    [InlineData(1, 300, 200)]
    [InlineData(3, 360, 200)]
    [InlineData(9, 800, 230)]
    [InlineData(40, 800, 400)]
    public void In_wide_windows_a_background_ends_with_its_content(int count, float width, float height)
    {
        Files["cell.xml"] = "<item size='100 100' wide-size='100 *'/>";
        var view = ShowView("""
            <item>
              <panel id="room" at="center" size="800 400">
                <panel id="ground"><component type="ContentGround" Content="#items" Least="300 200" Margin="20"/></panel>
                <scroll content="items">
                  <container id="items" role="Items" item="cell" at="top-left" size="* -" layout="grid cell 100 100 gap 10 align top"/>
                </scroll>
              </panel>
              <panel id="mail" at="center" size="800 400"><panel id="ground-2">
                <component type="ContentGround" Content="#letters" Least="300 200" Margin="20"/>
                <list id="letters" role="Items" gap="10" wide-horizontal="true"><row role="Item" src="cell"/></list>
              </panel></panel>
            </item>
            """);
        Assert.Empty(Problems);
        var (items, list) = (view.GetContainer(ContainerRole.Items)!, view.GetScroller(ScrollerRole.Items)!);
        items.FillWithItems(Enumerable.Range(0, count), null);
        for (var i = 0; i < count; i++)
        {
            list.AddItem(ScrollerItemRole.Item, i, null);
        }

        list.ReloadData();
        // Wide comes twice, so that the background also has to shrink again after it has covered
        // the whole panel in the upright window.
        foreach (var isWide in new[] { true, false, true })
        {
            Stage.Size = isWide ? new Vector2(1334, 750) : new Vector2(750, 1334);
            Step(2);
            Near(isWide ? new Vector2(width, height) : new Vector2(800, 400), SizeOf("room", "ground"));
            // In a wide window this list runs sideways, so its background follows the content in
            // width and keeps the full height.
            Near(isWide ? new Vector2(width, 400) : new Vector2(800, 400), SizeOf("mail", "ground-2"));
        }

        Vector2 SizeOf(string room, string ground) => view.Node.Find(room)!.Find(ground)!.Rect!.Size;
    }

    /// <summary>
    /// The item is hidden while it still moves and fades out. When the container uses it again, the rest of these
    /// animations must not follow.
    /// </summary>
    [Fact]
    public void An_item_that_is_used_again_doesnt_continue_its_animations()
    {
        // The item leaves with a tween and a clip at once, because both kinds of animation have to
        // stop. Reset restores the three values that they change: alpha, position and rotation.
        Files["leaving.xml"] = """
            <item size="40 40">
              <panel id="all" size="40 40"/>
              <tween name="out"><alpha on="all" from="1" to="0" time="0.5"/><x on="all" to="70" time="0.5"/></tween>
              <clip name="turn" length="0.5"><rotation on="all" keys="0:0 0.5:90"/></clip>
              <state role="Reset"><group on="all" alpha="1"/><rect on="all" position="0 0" rotation="0"/></state>
              <state role="Disappear" play="out" clip="turn"/>
            </item>
            """;
        var container = ShowView("""<item><container role="Items" item="leaving"/></item>""").GetContainer(ContainerRole.Items)!;
        var item = container.AddReferenceView();
        item.SetState(StateRole.Disappear);
        Step(12);
        // Clear comes while the animations of half a second are still running. The steps after it
        // pass while the item is hidden.
        container.Clear();
        Step(60);
        Assert.Same(item, container.AddReferenceView());
        item.SetState(StateRole.Reset);
        // Without these steps the test would see just the values that Reset has set, and not a
        // leftover animation that changes them afterwards.
        Step(60);
        var all = item.Node.Find("all")!;
        Assert.Equal((1f, 0f, 0f), (all.Get<AlphaGroup>()!.Alpha, all.Rect!.AnchoredPosition.X, all.LocalRotation));
    }

    /// <summary>
    /// Whatever a row adds to WhileVisible has to be disposed when the row leaves the window, since
    /// its cell then goes to another row. The three lists record which rows were filled, which
    /// ended and which heard a click.
    /// </summary>
    [Fact]
    public void Subscriptions_of_a_row_end_when_it_leaves_the_view()
    {
        var list = MakeList();
        var (filled, ended, clicked) = (new List<int>(), new List<int>(), new List<int>());
        for (var i = 0; i < 100; i++)
        {
            list.AddItem(ScrollerItemRole.Even, i, row =>
            {
                filled.Add(row.Data);
                row.View!.SetText(TextRole.Title, row.Data);
                row.WhileVisible.Add(row.View.GetButton(ButtonRole.Ok)!.Subscribe(() => clicked.Add(row.Data)));
                row.WhileVisible.Add(Disposable.Create(() => ended.Add(row.Data)));
            });
        }

        list.ReloadData();
        Step();
        list.Scroller.ScrollPosition = 5000;
        // Row 3 begins exactly at the lower edge of the window, at 300, and counts as shown; so
        // four rows end. They do so as soon as the position is set, without a step.
        Assert.Equal([0, 1, 2, 3], ended.Order());
        Assert.Null(list.Data[0].CellView);
        var shown = list.Scroller.ShownCells[1];
        shown.Node.GetInChildren<Engine.Ui.Controls.Button>()!.Click();
        // A single entry shows that the handler of the cell's former row is gone.
        Assert.Equal([shown.DataIndex], clicked);
        Assert.Equal(shown.DataIndex.ToString(), shown.Node.GetInChildren<Label>()!.Text);
        // From here on, filled counts just the rows that are shown after scrolling back.
        filled.Clear();
        list.Scroller.ScrollPosition = 0;
        Assert.Contains(0, filled);
        list.Clear();
        Assert.Empty(list.Scroller.ShownCells);
        // Four rows ended when the list left the top and four when it left position 5000. The
        // others are those filled since then, which Clear has ended: every fill has one end.
        Assert.Equal(filled.Count, ended.Count - 4 - 4);
    }

    [Fact]
    public void Rows_of_every_kind_and_height_reuse_their_cells_and_allocate_no_memory()
    {
        var list = MakeList();
        // One static delegate serves all rows and gets its number from row.Data, so no row needs a
        // closure of its own.
        Action<Client.Ui.Lists.ScrollerRow<int>> fill = static row => row.View!.SetText(TextRole.Title, row.Data);
        for (var i = 0; i < 200; i++)
        {
            // The lengths go from 60 to 120 in a cycle of four while the roles change in a cycle
            // of three, so both roles occur with all lengths.
            list.AddItem(i % 3 == 0 ? ScrollerItemRole.Odd : ScrollerItemRole.Even, i, fill, 60 + (i % 4 * 20));
        }

        list.ReloadData();
        // The first pass may create cells and allocate. It has to come before the cells are
        // counted and the memory is measured.
        Scroll();
        var cells = list.Scroller.Area.Content!.Node.Children.Count;
        Assert.Equal(0, Testing.Allocations.OfSteady(() => Step()));
        Assert.Equal(0, Testing.Allocations.OfSteady(Scroll));
        Assert.Equal(cells, list.Scroller.Area.Content.Node.Children.Count);
        Assert.InRange(cells, 5, 14);

        void Scroll()
        {
            // A step of 170 is longer than the longest row of 120 but shorter than the window, so
            // each move replaces some rows and keeps others.
            for (var place = 0; place < 12000; place += 170)
            {
                list.Scroller.ScrollPosition = place;
                Step();
            }
        }
    }

    [Fact]
    public void A_repeated_action_of_an_item_ends_when_the_item_shows_something_else()
    {
        Files["field.xml"] = "<item size='50 50'><text role='Timer'/></item>";
        var container = ShowView("<item><container role='Items' item='field'/></item>").GetContainer(ContainerRole.Items)!;
        var heard = new List<string>();
        IDisposable? second = null;
        // The action runs at once and then every second: 2.5 seconds give three calls at 0, 1 and
        // 2.
        container.FillWithItems(["a"], (item, name) => item.EverySecond(() => heard.Add(name)));
        Step(25, 0.1);
        // The container uses the same item for "b", which has to end the action for "a". The 1.5
        // seconds that follow give two calls, at 0 and 1.
        container.FillWithItems(["b"], (item, name) => second = item.EverySecond(() => heard.Add(name)));
        Step(15, 0.1);
        second!.Dispose();
        // Three more seconds must add nothing, because the returned subscription was disposed.
        Step(30, 0.1);
        Assert.Equal(["a", "a", "a", "b", "b"], heard);
    }

    [Fact]
    public void Rows_work_again_after_their_view_was_hidden()
    {
        var list = MakeList();
        var clicks = 0;
        for (var i = 0; i < 20; i++)
        {
            list.AddItem(ScrollerItemRole.Even, i, row => row.WhileVisible.Add(row.View!.GetButton(ButtonRole.Ok)!.Subscribe(() => clicks++)));
        }

        // The list starts half-way, so that a position lost by hiding the view would show up as a
        // difference.
        list.ReloadData(0.5f);
        var (position, view) = (list.Scroller.ScrollPosition, list.Scroller.Node.GetInParents<ReferenceView>()!.Node);
        view.ActiveSelf = false;
        view.ActiveSelf = true;
        Step();
        Assert.Equal(position, list.Scroller.ScrollPosition);
        list.Scroller.ShownCells[1].Node.GetInChildren<Engine.Ui.Controls.Button>()!.Click();
        // The count is 0 if the handlers are not added again after hiding, and more than 1 if the
        // old ones remain beside the new.
        Assert.Equal(1, clicks);
    }

    /// <summary>
    /// Three columns of 100 with two gaps of 20 fill the width of 340. The data is a title, four
    /// cards, a title and four cards, so index 5 is the long title.
    /// </summary>
    [Fact]
    public void Rows_can_share_a_line_or_stand_alone_and_can_be_as_high_as_their_text()
    {
        Files["card.xml"] = "<item size='100 80'/>";
        Files["head.xml"] = "<item size='100 -' layout='column control expand-width pad 0 10'><text role='Title' font='h1'/></item>";
        var view = ShowView("""
            <item><list role="Items" at="center" size="340 1000" gap="20" column="100">
              <row role="Card" src="card"/> <row role="Separator" src="head" alone="true"/>
            </list></item>
            """);
        var list = view.GetScroller(ScrollerRole.Items)!;
        foreach (var title in new[] { "short", "so long that it needs some more lines than one" })
        {
            list.AddItem(ScrollerItemRole.Separator, title, row => row.View!.SetText(TextRole.Title, row.Data));
            for (var i = 0; i < 4; i++)
            {
                list.AddItem(ScrollerItemRole.Card, i, null);
            }
        }

        list.ReloadData();
        Step();
        var cells = list.Scroller.ShownCells.Select(cell => cell.Node.Rect!.WorldBox).ToList();
        Assert.Equal(10, cells.Count);
        Assert.Equal([340, 100, 100, 100, 100], cells[..5].Select(box => MathF.Round(box.Size.X)));
        Assert.Equal(cells[1].Min.Y, cells[3].Min.Y);
        // The fourth card no longer fits into the line. It stands below the first one, by its
        // height of 80 and the gap of 20.
        Near(cells[1].Min - new Vector2(0, 100), cells[4].Min);
        Near(cells[1].Min + new Vector2(240, 0), cells[3].Min);
        Assert.True(cells[5].Size.Y > cells[0].Size.Y * 1.8f, $"{cells[5].Size.Y} is not much more than {cells[0].Size.Y}");

        list.Scroller.Node.Rect!.Size = new Vector2(230, 1000);
        Step();
        // The cell is looked up by its DataIndex, and compared with the box that was saved before
        // the list became narrower.
        Assert.True(list.Scroller.ShownCells.First(cell => cell.DataIndex == 5).Node.Rect!.Size.Y > cells[5].Size.Y, "Less room needs more lines.");
        list.Scroller.Node.Rect!.Size = new Vector2(230, 300);
        list.Scroller.ScrollPosition = 120;
        list.RefreshData(() =>
        {
            for (var i = 0; i < 50; i++)
            {
                list.AddItem(ScrollerItemRole.Card, i, null);
            }
        });
        // The new cards replace the old rows, and a width of 230 holds two of them in a line. The
        // first line ends at 80, above the position 120, so the first card shown is index 2, which
        // begins the second line.
        Assert.Equal((120f, 2), (list.Scroller.ScrollPosition, list.Scroller.ShownCells[0].DataIndex));
    }

    [Fact]
    public void Handlers_for_an_items_previous_content_are_removed()
    {
        var view = ShowView("<item><container role='Items' item='field'/></item>");
        // The container needs this file when FillWithItems makes the first item, so it can still
        // be added after the view is shown.
        Files["field.xml"] = "<item size='50 50'><button role='Ok'/><slider role='Progress' handle='h'><panel id='h'/></slider></item>";
        var container = view.GetContainer(ContainerRole.Items)!;
        var heard = new List<string>();
        foreach (var content in new[] { 1, 2 })
        {
            container.FillWithItems([content], (item, n) =>
            {
                item.OnClick(ButtonRole.Ok, () => heard.Add($"click {n}"));
                item.OnChange(SliderRole.Progress, value => heard.Add($"{n}: {value}"));
            });
        }

        var shown = container.Instances[0].Get<ReferenceView>()!;
        shown.GetButton(ButtonRole.Ok)!.Button.Click();
        shown.GetSlider(SliderRole.Progress)!.Value = 1;
        // Both rounds use the same item. Handlers left from the first would add "click 1" and "1:
        // 1".
        Assert.Equal(["click 2", "2: 1"], heard);
    }

    [Fact]
    public void A_container_uses_its_items_again()
    {
        var view = ShowView("<item><container role='Items' item='heart' layout='row gap 10' at='bottom'/></item>");
        var hearts = view.GetContainer(ContainerRole.Items)!;
        hearts.FillWithItems([1, 2, 3], (item, n) => item.SetText(TextRole.Count, n));
        var first = hearts.Instances[0];
        hearts.FillWithItems([4], (item, n) => item.SetText(TextRole.Count, n));
        // The instances that are not needed are switched off but stay in the list for later use.
        Assert.Equal([true, false, false], hearts.Instances.Select(i => i.ActiveSelf));
        hearts.FillWithItems([5], (item, n) => item.SetText(TextRole.Count, n), keepItems: true);
        // With keepItems the 4 remains, and the 5 goes to the second instance, which was idle; so
        // there are still three.
        Assert.Equal((3, "4", "5"), (hearts.Instances.Count, TextOf(0), TextOf(1)));

        hearts.Remove(first, withDestroy: true);
        hearts.Clear();
        // A removed instance must not be handed out again, even though it was the first in the
        // list.
        Assert.NotSame(first, hearts.AddInstance());
        hearts.Restore(first);
        Assert.Same(first, hearts.Instances[^1]);
        Step();
        // Two hearts of 40 and a gap of 10 make 90. The idle instance takes no room.
        Near(new Vector2(90, 40), hearts.Rect!.Size);

        string TextOf(int index) => hearts.Instances[index].GetInChildren<Label>()!.Text;
    }
}
