/*
 * Checks which rows a scrolling list shows, how it reuses cells, and where jumps, snaps and
 * changes of shape leave it. The constructor puts a list 300 wide and 500 high on the canvas, with
 * rows 100 long and 10 apart, so row n starts at 110 * n. A test sets the number of rows, calls
 * Reload so that the list takes it over, moves the list and compares Shown() or the position. The
 * source is also the recorder: it counts built cells and clicks, and holds the log of row changes
 * that the constructor's handler fills.
 */
using System.Numerics;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Engine.Ui.Layout;
using Kesh.Engine.Ui.Lists;
using Kesh.Testing;

namespace Kesh.Engine.Tests.Ui;

public class ListTests : UiFixture
{
    private readonly Rows _rows = new();
    private readonly ListView _list;

    public ListTests()
    {
        _list = Picture(Canvas, "list", 0, 0, 300, 500).Add(new ListView { Source = _rows, Spacing = 10 });
        // The row is stored beside the cell because the same cell object gets other rows later. A
        // negative row means that the cell has just lost its row.
        _list.CellVisibilityChanged += cell => _rows.Changes.Add((cell, cell.DataIndex));
    }

    [Fact]
    public void Only_visible_cells_exist_and_each_is_reused_for_rows_of_its_own_kind()
    {
        _rows.Count = 10_000;
        _list.Reload();
        // Row 4 starts at 440, inside the 500 of the view, but row 5 would start at 550.
        Assert.Equal([0, 1, 2, 3, 4], Shown());
        Assert.Equal(500, _list.ShownCells[0].Node.Rect!.WorldBox.Max.Y, 2);
        _list.Padding = new Padding(5, 5, 30, 0);
        Assert.Equal(470, _list.ShownCells[0].Node.Rect!.WorldBox.Max.Y, 2);
        _list.Padding = default;
        _list.ScrollPosition += 115;
        // The view now spans 115 to 615. Row 0 ended at 100, row 1 lasts until 210, and row 5
        // starts at 550.
        Assert.Equal([1, 2, 3, 4, 5], Shown());
        // The argument is a share of the scroll range, so 1 reloads the list at its end, with the
        // last row on the lower edge.
        _list.Reload(1f);
        Assert.Equal(9999, Shown()[^1]);
        Assert.Equal(0, _list.ShownCells[^1].Node.Rect!.WorldBox.Min.Y, 1);
        for (var i = 0; i < 100; i++)
        {
            _list.ScrollPosition -= 333;
        }

        // The 100 steps of 333 pass about 300 rows, so a list that built a cell per row would go
        // far beyond this limit. It leaves room for a handful of cells of each of the two kinds.
        Assert.True(_rows.Made <= 14, $"{_rows.Made} cells made");
        Assert.All(_rows.Changes.Where(c => c.Row >= 0), c => Assert.Equal(c.Row % 2 == 0 ? "even" : "odd", c.Cell.CellIdentifier));

        // A cell is used for one row after the other. Before it gets a new row, it must report that it has lost the
        // previous one.
        Assert.All(
            _rows.Changes.GroupBy(c => c.Cell),
            cell => Assert.All(cell.Select((c, i) => (c.Row, i)), c => Assert.Equal(c.i % 2 == 1, c.Row < 0)));

        _rows.Count = 0;
        _list.Reload();
        Assert.Empty(_list.ShownCells);
        // Emptying the list must also tell the cells that they have lost their rows.
        Assert.Equal(-1, _rows.Changes[^1].Row);
    }

    [Fact]
    public void Scrolling_ten_thousand_rows_allocates_nothing()
    {
        _rows.Count = 10_000;
        // The log must not grow while allocations are measured. A pass covers 57,000 / 110, or
        // about 518 rows, with two entries for each.
        _rows.Changes.Capacity = 100_000;
        _list.Reload();
        Assert.Equal(0, Allocations.OfSteady(() =>
        {
            // Each pass starts from the same place, so repeated passes do the same work.
            _list.ScrollPosition = 0;
            for (var i = 0; i < 1000; i++)
            {
                _list.ScrollPosition += 57;
                Loop.Step(1.0 / 60.0);
            }
        }));
        Assert.Equal(57_000, _list.ScrollPosition);
    }

    [Fact]
    public void Jumping_and_snapping_stop_the_list_exactly_on_a_row()
    {
        _rows.Count = 50;
        _list.Reload();
        _list.JumpToDataIndex(10, usesSpacing: false);
        Assert.Equal(1100, _list.ScrollPosition, 2);
        var done = false;
        _list.JumpToDataIndex(20, 0.5f, 0.5f, seconds: 0.5f, completed: () => done = true);
        Run(Hand.Wait(0.3));
        Assert.InRange(_list.ScrollPosition, 1200, 1900);
        Run(Hand.Wait(0.3));
        Assert.True(done);
        // Row 20 starts at 2200. Its middle, 50 further on, must lie at the middle of the view,
        // 250 from the top, which gives 2000.
        Assert.Equal(2200 + 50 - 250, _list.ScrollPosition, 1);

        _list.Snaps = true;
        var rested = -1;
        _list.Snapped += row => rested = row;
        // Dragging 90 upwards takes the position from 2000 to about 2090. The middle of the view
        // is then near 2340, inside row 21, which spans 2310 to 2410.
        Run(Hand.Drag(new Vector2(100, 100), new Vector2(100, 190)));
        Run(Hand.Wait(1));
        Assert.Equal(21, rested);
        Assert.Equal(2310 + 50 - 250, _list.ScrollPosition, 1);
        Run(Hand.TurnWheel(new Vector2(100, 100), -1));
        Run(Hand.Wait(1));
        Assert.Equal(22, rested);
        Assert.Equal(2420 + 50 - 250, _list.ScrollPosition, 1);
    }

    /// <summary>
    /// Players can't aim at rows that slide past. At the second click of a double click, the cell under the pointer may
    /// show another row.
    /// </summary>
    [Fact]
    public void A_double_click_or_the_wheel_or_a_key_only_ends_a_slide()
    {
        _rows.Count = 50;
        _list.Reload();
        var place = new Vector2(100, 450);
        Func<Task>[] touches =
        [
            async () =>
            {
                await Hand.Click(place);
                await Hand.Click(place);
            },
            () => Hand.TurnWheel(place, -1),
            () =>
            {
                // Stands for a key: the call would scroll by 50, but during a slide it must not
                // add to the position.
                _list.Area.ScrollBy(50);
                return Task.CompletedTask;
            },
        ];
        foreach (var touch in touches)
        {
            var done = false;
            _list.ScrollPosition = 0;
            _list.JumpToDataIndex(20, usesSpacing: false, seconds: 1f, completed: () => done = true);
            Run(Hand.Wait(0.5));
            Run(touch());
            Run(Hand.Wait(0.1));
            // Only about 0.6 of the slide's 1 second has passed, so the touch itself must have
            // brought the list to its goal and run the callback.
            Assert.Equal((true, 2200f, 0), (done, _list.ScrollPosition, _rows.Clicks));
        }

        Run(Hand.Wait(0.5));
        Run(Hand.Click(place));
        Assert.Equal(1, _rows.Clicks);
    }

    /// <summary>
    /// A window may open in another shape than last time. Its list then changes its direction while it still shows the
    /// old rows.
    /// </summary>
    [Fact]
    public void A_list_that_changes_its_direction_keeps_its_first_row_and_loads_no_rows_before_the_next_update()
    {
        _rows.Count = 50;
        _list.Reload();
        _list.JumpToDataIndex(20, usesSpacing: false);
        // Without the turn, this tween would bring the list back to row 0 within a second.
        Tween.To(() => _list.ScrollPosition, place => _list.ScrollPosition = place, 0f, 1f).SetTarget(_list);
        var changes = _rows.Changes.Count;
        _list.Turn(isHorizontal: true);
        Assert.Equal(changes, _rows.Changes.Count);
        Loop.Step(1.0 / 60.0);
        Assert.True(_list.IsHorizontal);
        var first = Shown()[0];
        Assert.InRange(first, 19, 20);
        // Across the width of 300, cells start at 0, 110 and 220, so three fit.
        Assert.Equal([first, first + 1, first + 2], Shown());
        Assert.Equal(new Vector2(100, 500), _list.ShownCells[0].Node.Rect!.Size);
        Assert.Equal(0, _list.ShownCells[0].Node.Rect!.WorldBox.Min.X, 1);

        // The tween was started for the old direction, so it must not move the list any more.
        Run(Hand.Wait(1.5));
        Assert.Equal(first, Shown()[0]);

        // If the list is reloaded right after it has changed its direction, the rows must be in their new places at
        // once.
        _list.Turn(isHorizontal: false);
        _list.ReloadAt(30);
        // Just the last five are compared, so a cell for the row before 30 may still exist at the
        // edge.
        Assert.Equal([30, 31, 32, 33, 34], Shown().TakeLast(5));
        Assert.Equal(new Vector2(300, 100), _list.ShownCells[0].Node.Rect!.Size);
    }

    [Fact]
    public void A_list_that_gets_room_for_two_columns_keeps_its_first_row_in_sight()
    {
        _rows.Count = 50;
        _list.LeastColumn = 250;
        _list.Reload();
        _list.JumpToDataIndex(20, usesSpacing: false);
        var rect = _list.Node.Rect!;
        // Two columns of at least 250 don't fit into 300 but do fit into 600. Row 20 is even, so
        // it still begins a line, and five lines of two make ten cells.
        rect.SetLength(0, 600);
        Loop.Step(1.0 / 60.0);
        Assert.Equal([20, 21], Shown()[..2]);
        Assert.Equal(10, Shown().Length);
        rect.SetLength(0, 300);
        Loop.Step(1.0 / 60.0);
        Assert.Equal([20, 21, 22, 23, 24], Shown());
    }

    private int[] Shown() => [.. _list.ShownCells.Select(c => c.DataIndex)];

    private sealed class Rows : IListSource
    {
        private readonly Template _template;

        public Rows() => _template = new Template("row", node =>
        {
            // Runs when a cell is built and not when it is reused, so the count shows how well
            // reuse works.
            Made++;
            node.Add(new UiRect());
            node.Add(new Image());
            node.Add(new Button()).Clicked += () => Clicks++;
        });

        public int Count { get; set; }

        public int Made { get; private set; }

        public int Clicks { get; private set; }

        public List<(ListCell Cell, int Row)> Changes { get; } = [];

        public int GetNumberOfCells(ListView list) => Count;

        public float GetCellViewSize(ListView list, int dataIndex) => 100;

        /// <summary>
        /// The cell comes from the list, which can hand out a used one with the same identifier.
        /// Even and odd rows differ in nothing but this identifier, which lets a test notice a cell
        /// reused for the wrong kind.
        /// </summary>
        public ListCell GetCellView(ListView list, int dataIndex, int cellIndex) =>
            list.GetCell(_template, dataIndex % 2 == 0 ? "even" : "odd");
    }
}
