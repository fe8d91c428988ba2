/*
 * Checks rows, columns, grids and content fitting by the places their children end up in. Each
 * test gets its own loop, stage and panel of 400 × 300, adds a layout to the panel and steps a
 * frame, because changes are otherwise arranged with the next one. The panel's upper left corner
 * is the origin of the world and y grows upwards, so places below the top are negative.
 */
using System.Numerics;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Layout;
using Kesh.Runtime;

namespace Kesh.Engine.Tests.Ui;

public sealed class LayoutTests : IDisposable
{
    private readonly FrameLoop _loop = new();
    private readonly Stage _stage;
    private readonly UiRect _panel;

    public LayoutTests()
    {
        _stage = new Stage(_loop, 1000, 1000);
        _panel = UiRect.Create("panel", _stage.Root).Place(At.TopLeft, new Vector2(400, 300));
    }

    /// <summary>
    /// The stage was built on the loop and is therefore disposed first.
    /// </summary>
    public void Dispose()
    {
        _stage.Dispose();
        _loop.Dispose();
    }

    [Fact]
    public void A_row_places_its_active_children_with_margins_and_spacing()
    {
        // The left edges are 10, then 10 + 30 + 4 = 44 and 44 + 50 + 4 = 98. The ignored child
        // takes up no room, not even a gap.
        var row = _panel.Node.Add(new RowLayout { Padding = new Padding(10, 20, 5, 5), Spacing = 4, Align = At.TopLeft });
        var children = Children(30, 50, 70);
        var ignored = UiRect.Create("ignored", _panel.Node);
        ignored.Node.Add(new LayoutElement { IsIgnored = true });
        Assert.Equal([10, 44, 98], Lefts(children));
        Assert.Equal(-5, children[0].WorldBox.Max.Y);

        // The child of 70 now comes first at 10, followed by 84 and 138. The expected values stay
        // in the order of the array, not of the screen.
        row.IsReversed = true;
        Assert.Equal([138, 84, 10], Lefts(children));

        // The inactive child leaves no gap. The other two, still reversed, end at the right
        // padding: 400 - 20 - 30 = 350 for the first child.
        children[1].Node.ActiveSelf = false;
        row.Align = At.Right;
        Assert.Equal([350, 400 - 20 - 70 - 4 - 30], Lefts(children[0], children[2]));
    }

    [Fact]
    public void A_row_distributes_spare_space_and_shrinks_its_children_to_their_minimum_sizes()
    {
        _panel.Node.Add(new RowLayout { ControlsWidth = true, ControlsHeight = true, ExpandsHeight = true });
        var children = Children(10, 10, 10);
        children[0].Node.Add(new LayoutElement { PreferredWidth = 100 });
        children[1].Node.Add(new LayoutElement { PreferredWidth = 100, FlexibleWidth = 1 });
        children[2].Node.Add(new LayoutElement { PreferredWidth = 100, FlexibleWidth = 3, MinWidth = 60 });
        // The preferred widths take 300 of 400. The spare 100 is shared 1 to 3, so the widths
        // become 100, 125 and 175.
        Assert.Equal([0, 100, 225], Lefts(children));
        Assert.Equal(300, children[0].Size.Y);
        // Now 120 are missing. The children can give up 100, 100 and 40 before reaching their
        // minimum, and each gives half of that, which leaves 50, 50 and 80.
        _panel.Size = new Vector2(180, 300);
        Assert.Equal([0, 50, 100], Lefts(children));
    }

    [Fact]
    public void Nested_groups_that_fit_their_content_are_right_after_one_pass()
    {
        var column = _panel.Node.Add(new ColumnLayout { Spacing = 10, Padding = new Padding(5) });
        _panel.Node.Add(new ContentFit { Height = true });
        var inner = UiRect.Create("inner", _panel.Node);
        inner.Node.Add(new ColumnLayout());
        inner.Node.Add(new ContentFit { Height = true, Width = true });
        var leaf = UiRect.Create("leaf", inner.Node).Place(At.Center, new Vector2(40, 60));
        var last = UiRect.Create("last", _panel.Node).Place(At.Center, new Vector2(40, 20));
        _loop.Step(0.1);
        // 5 + 60 + 10 + 20 + 5 = 100. The inner group must have its size before the outer one adds
        // it up, or a second frame would be needed.
        Assert.Equal(100, _panel.Size.Y);
        Assert.Equal(new Vector2(40, 60), inner.Size);
        Assert.Equal(-75, last.WorldBox.Max.Y);
        leaf.Size = new Vector2(50, 100);
        // Rebuilds at once, without a frame. The leaf is 40 higher, so the panel grows and the
        // last child sinks by 40.
        column.Node.Rect!.RebuildLayout();
        Assert.Equal(140, _panel.Size.Y);
        Assert.Equal(-115, last.WorldBox.Max.Y);
    }

    [Fact]
    public void The_layout_is_only_rebuilt_after_a_size_has_changed()
    {
        _panel.Node.Add(new RowLayout());
        var children = Children(10, 20);
        _loop.Step(0.1);
        var before = _stage.Layout.RebuildCount;
        // Moving and rotating a child leaves its size alone, so neither may cause a rebuild.
        children[0].AnchoredPosition += Vector2.One;
        children[1].Node.LocalRotation = 90;
        _loop.Step(0.1);
        Assert.Equal(before, _stage.Layout.RebuildCount);
        children[0].Size = new Vector2(50, 10);
        _loop.Step(0.1);
        Assert.Equal(before + 1, _stage.Layout.RebuildCount);
        // The rebuild also takes back the shift made above.
        Assert.Equal(0, children[0].WorldBox.Min.X);
    }

    [Fact]
    public void A_row_that_appears_because_its_parent_grows_is_arranged_too()
    {
        _panel.Node.Add(new ColumnLayout { ControlsHeight = true, ExpandsHeight = true });
        var list = UiRect.Create("list", _panel.Node);
        var row = UiRect.Create("row", list.Node);
        row.Node.ActiveSelf = false;
        row.Node.Add(new RowLayout());
        var (first, second) = (UiRect.Create("first", row.Node), UiRect.Create("second", row.Node));
        // The row becomes active in the middle of the layout pass that stretches the list, so it
        // has to be taken into that pass. Without it, its two children would not lie edge to edge
        // after a single step.
        list.SizeChanged += () => row.Node.ActiveSelf = true;
        _loop.Step(0.1);
        Assert.Equal(first.WorldBox.Max.X, second.WorldBox.Min.X);
    }

    // The expected places are columns and rows, counted from the top left corner. Three cells of 100 pixels fit into a
    // line.
    [Theory]
    [InlineData(7, true, false, false, "0,0 1,0 2,0 0,1 1,1 2,1 1,2")]
    [InlineData(8, true, false, false, "0,0 1,0 2,0 0,1 1,1 2,1 0.5,2 1.5,2")]
    [InlineData(8, false, false, false, "0,0 1,0 2,0 0,1 1,1 2,1 0,2 1,2")]
    [InlineData(2, true, false, false, "0,0 1,0")]
    [InlineData(6, true, false, false, "0,0 1,0 2,0 0,1 1,1 2,1")]
    [InlineData(4, true, true, false, "2,1 1,1 0,1 1,0")]
    [InlineData(7, true, false, true, "0,0 0,1 0,2 1,0 1,1 1,2 2,1")]
    public void A_grid_fills_its_lines_and_can_center_the_last_one(
        int count, bool centers, bool fromLowerRight, bool fillsColumns, string expected)
    {
        _panel.Node.Add(new GridLayout
        {
            Cell = new Vector2(100, 100), Spacing = new Vector2(10, 10), CentersLastLine = centers,
            Corner = fromLowerRight ? At.BottomRight : At.TopLeft, FillsColumns = fillsColumns,
        });
        // Three cells and two gaps are exactly 3 × 100 + 2 × 10 = 320, so a line must not break
        // early by rounding.
        _panel.Size = new Vector2(320, 320);
        // The children start 5 wide, so the sizes checked at the end must come from the grid.
        var children = Children([.. Enumerable.Repeat(5, count)]);
        _loop.Step(0.1);
        // A cell and its gap take 110, so dividing by that gives columns and rows; 0.5 is a
        // centred cell between two columns. Subtracting from 0 avoids a negated zero, which would
        // be printed as "-0".
        Assert.Equal(
            expected,
            string.Join(' ', children.Select(c => FormattableString.Invariant($"{c.WorldBox.Min.X / 110},{0 - (c.WorldBox.Max.Y / 110)}"))));
        Assert.All(children, c => Assert.Equal(new Vector2(100, 100), c.Size));
    }

    // The grid is in a scroll area of 400 × 300 pixels. Its cells have 90 × 80 to 150 × 200 pixels and gaps of 10.
    [Theory]
    [InlineData(1, "125", 150, 200, 200)]
    [InlineData(3, "0 136.67 273.33", 126.67, 200, 200)]
    [InlineData(5, "0 136.67 273.33 68.33 205", 126.67, 145, 300)]
    [InlineData(16, "0 102.5 205 307.5 0 102.5 205 307.5 0 102.5 205 307.5 0 102.5 205 307.5", 92.5, 80, 350)]
    public void Cells_grow_to_fill_the_room_and_the_lines_have_similar_numbers_of_them(
        int count, string lefts, float width, float height, float length)
    {
        var grid = UiRect.Create("grid", _panel.Node);
        (grid.AnchorMin, grid.AnchorMax, grid.Pivot, grid.RelativeSize) = (At.TopLeft, At.TopRight, At.TopLeft, default);
        grid.Node.Add(new ContentFit { Height = true });
        // Five cells form lines of 3 and 2 rather than 4 and 1: (400 - 20) / 3 = 126.67 wide and
        // (300 - 10) / 2 = 145 high. Sixteen would get only 67.5 of height in four lines, so they
        // keep the minimum of 80 and the grid grows to 4 × 80 + 30 = 350, longer than the area.
        grid.Node.Add(new GridLayout
        {
            Cell = new Vector2(90, 80), LargestCell = new Vector2(150, 200), Spacing = new Vector2(10), Align = At.Top, CentersLastLine = true,
        });
        var children = Enumerable.Range(0, count).Select(_ => UiRect.Create("child", grid.Node)).ToList();
        // The expected sizes hold for a height of 300. A grid that didn't react to its parent's
        // height would keep those worked out for 100.
        _panel.Size = new Vector2(400, 100);
        _loop.Step(0.1);

        // This changes only the height of the scroll area.
        _panel.Size = new Vector2(400, 300);
        _loop.Step(0.1);
        Assert.Equal(lefts, string.Join(' ', children.Select(static c => FormattableString.Invariant($"{c.WorldBox.Min.X:0.##}"))));
        Assert.All(children, c => Assert.Equal((width, height), (MathF.Round(c.Size.X, 2), MathF.Round(c.Size.Y, 2))));
        Assert.Equal(length, grid.Size.Y, 1);
    }

    /// <summary>
    /// The array creates the children once and keeps their order. Their place in the centre is
    /// overwritten by the layout, and so is their size where it controls it.
    /// </summary>
    private UiRect[] Children(params int[] widths) =>
        [.. widths.Select(w => UiRect.Create("child", _panel.Node).Place(At.Center, new Vector2(w, 20)))];

    /// <summary>
    /// Steps a frame first so that pending changes are arranged, then returns the left edges in the
    /// order of the arguments.
    /// </summary>
    private float[] Lefts(params UiRect[] rects)
    {
        _loop.Step(0.1);
        return [.. rects.Select(r => r.WorldBox.Min.X)];
    }
}
