using System.Numerics;

namespace Kesh.Engine.Ui.Layout;

public enum GridLimit : byte
{
    /// <summary>Each line has as many cells as fit.</summary>
    Room,
    Columns,
    Rows,
}

/// <summary>Arranges children in cells of equal size, line after line.</summary>
public class GridLayout : LayoutGroup
{
    private Vector2 _cell = new(100f, 100f);
    private Vector2 _largestCell;
    private UiRect? _above;
    private Vector2 _spacing;
    private Vector2 _corner = At.TopLeft;
    private bool _fillsColumns;
    private GridLimit _limit;
    private int _limitCount = 2;
    private bool _centersLastLine;

    public Vector2 Cell
    {
        get => _cell;
        set => Set(ref _cell, value);
    }

    /// <summary>
    /// Size up to which cells grow to fill the available room; zero if they keep the size of <see cref="Cell"/>.
    /// </summary>
    /// <remarks>
    /// If the grid is as high as its content, for example in a scroll area, the cells fill the height of its parent.
    /// </remarks>
    public Vector2 LargestCell
    {
        get => _largestCell;
        set => Set(ref _largestCell, value);
    }

    public Vector2 Spacing
    {
        get => _spacing;
        set => Set(ref _spacing, value);
    }

    /// <summary>The corner in which the first child is; see <see cref="At"/>.</summary>
    public Vector2 Corner
    {
        get => _corner;
        set => Set(ref _corner, value);
    }

    /// <summary>
    /// Whether lines are columns instead of rows. Not meant for cells that grow, because their size is chosen for rows.
    /// </summary>
    public bool FillsColumns
    {
        get => _fillsColumns;
        set => Set(ref _fillsColumns, value);
    }

    public GridLimit Limit
    {
        get => _limit;
        set => Set(ref _limit, value);
    }

    /// <summary>Number of columns or rows, depending on <see cref="Limit"/>.</summary>
    public int LimitCount
    {
        get => _limitCount;
        set => Set(ref _limitCount, Math.Max(value, 1));
    }

    /// <summary>Whether to centre the last line if it isn't full. Has no effect on a single line.</summary>
    public bool CentersLastLine
    {
        get => _centersLastLine;
        set => Set(ref _centersLastLine, value);
    }

    /// <summary>Whether the height follows the content, so that the parent says how much room there is.</summary>
    private bool IsFitted => _above != null && Rect.Fit?.Fits(1) == true;

    /// <summary>The space for cells that grow.</summary>
    private Vector2 Room =>
        new Vector2(Rect.Size.X, IsFitted ? _above!.Size.Y : Rect.Size.Y) - new Vector2(Padding.Along(0), Padding.Along(1));

    public override LayoutWish Measure(int axis)
    {
        FindMembers();
        var count = Members.Count;
        var (least, wanted) = (_limit, axis) switch
        {
            (GridLimit.Columns, 0) or (GridLimit.Rows, 1) => (_limitCount, _limitCount),
            (GridLimit.Columns, _) or (GridLimit.Rows, _) => Twice(Lines(count, _limitCount)),
            (_, 0) => (1, (int)MathF.Ceiling(MathF.Sqrt(count))),
            _ when IsFitted && count > 0 => Twice(Lines(count, FindColumns(count))),
            _ => Twice(Lines(count, Fitting(0))),
        };
        var cell = axis == 1 && IsFitted ? FindCell(count)[axis] : _cell[axis];
        return new LayoutWish(Length(least), Length(wanted));

        float Length(int cells) =>
            Padding.Along(axis) + (Math.Max(cells, 0) * (cell + _spacing[axis])) - (cells > 0 ? _spacing[axis] : 0f);

        static (int, int) Twice(int value) => (value, value);
    }

    protected internal override void Arrange(int axis)
    {
        FindMembers();
        var count = Members.Count;
        if (count == 0)
        {
            return;
        }

        var cell = FindCell(count);
        if (axis == 0)
        {
            foreach (var child in Members)
            {
                child.SetAlong(0, 0f, cell.X);
                child.SetAlong(1, 0f, cell.Y);
            }

            return;
        }

        var (columns, rows) = _limit switch
        {
            GridLimit.Columns => (_limitCount, Lines(count, _limitCount)),
            GridLimit.Rows => (Lines(count, _limitCount), _limitCount),
            _ => (Fitting(0), Fitting(1)),
        };
        if (_largestCell != Vector2.Zero)
        {
            columns = FindColumns(count);
            rows = Lines(count, columns);
        }

        var perLine = _fillsColumns ? rows : columns;
        var usedColumns = Math.Clamp(columns, 1, _fillsColumns ? Lines(count, rows) : count);
        var usedRows = Math.Clamp(rows, 1, _fillsColumns ? count : Lines(count, columns));
        if (Members[0].Size.X != cell.X)
        {
            // The width depends on the height of the grid, which has changed since the widths were calculated. Arrange
            // the content of the cells again.
            Rect.MarkForLayout();
        }

        var step = cell + _spacing;
        var start = new Vector2(
            StartOf(0, (usedColumns * step.X) - _spacing.X), StartOf(1, (usedRows * step.Y) - _spacing.Y));
        var rest = count % perLine;
        for (var i = 0; i < count; i++)
        {
            float place = i % perLine;
            if (_centersLastLine && i >= perLine && i + rest >= count)
            {
                place += (perLine - rest) * 0.5f;
            }

            float line = i / perLine;
            var (x, y) = _fillsColumns ? (line, place) : (place, line);
            x = _corner.X > 0.5f ? usedColumns - 1 - x : x;
            y = _corner.Y < 0.5f ? usedRows - 1 - y : y;
            Members[i].SetAlong(0, start.X + (x * step.X), cell.X);
            Members[i].SetAlong(1, start.Y + (y * step.Y), cell.Y);
        }
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        if (_largestCell.Y > _cell.Y && Node.Parent?.Rect is { } above)
        {
            _above = above;
            above.SizeChanged += Rect.MarkForLayout;
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        if (_above != null)
        {
            _above.SizeChanged -= Rect.MarkForLayout;
            _above = null;
        }
    }

    private static int Lines(int count, int perLine) => (int)Math.Max(1, ((long)count + perLine - 1) / perLine);

    private Vector2 FindCell(int count) => _largestCell == Vector2.Zero || count == 0 ? _cell : Grow(count, FindColumns(count));

    /// <summary>Returns how large the cells become with this number of columns.</summary>
    private Vector2 Grow(int count, int columns)
    {
        var fitting = ((Room + _spacing) / new Vector2(columns, Lines(count, columns))) - _spacing;
        return Vector2.Max(Vector2.Min(fitting, _largestCell), _cell);
    }

    /// <summary>
    /// Returns the number of columns with which cells that grow become largest. If there is too little room for all
    /// lines, returns the largest number of columns that fits.
    /// </summary>
    private int FindColumns(int count)
    {
        var most = Math.Min(_limit == GridLimit.Columns ? _limitCount : Fitting(0), count);
        var (best, area) = (most, 0f);
        for (var columns = most; columns > 0 && HasRoom(count, columns); columns--)
        {
            var cell = Grow(count, columns);
            if (cell.X * cell.Y > area)
            {
                (best, area) = (columns, cell.X * cell.Y);
            }
        }

        return best;
    }

    /// <summary>Returns whether the room is high enough for all lines.</summary>
    private bool HasRoom(int count, int columns) =>
        Lines(count, columns) * (_cell.Y + _spacing.Y) <= Room.Y + _spacing.Y + 0.001f;

    /// <summary>Returns how many cells fit along an axis, but at least 1.</summary>
    private int Fitting(int axis)
    {
        var step = _cell[axis] + _spacing[axis];
        var room = Rect.Size[axis] - Padding.Along(axis) + _spacing[axis] + 0.001f;
        return step <= 0f ? int.MaxValue : Math.Max(1, (int)MathF.Floor(room / step));
    }
}
