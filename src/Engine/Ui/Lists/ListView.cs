using System.Numerics;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui.Controls;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Engine.Ui.Lists;

/// <summary>A list of any length in a scroll area. It has cells only for the visible rows and reuses them.</summary>
/// <remarks>Positions are distances from the left or upper end. Several cells may share a line.</remarks>
public sealed partial class ListView : Component, IUpdated
{
    /// <summary>Time without movement after which the wheel counts as stopped, in seconds.</summary>
    private const double WheelRest = 0.2;

    private readonly List<ListCell> _shown = [];
    private readonly Dictionary<string, Stack<ListCell>> _spare = [];

    // Position of each line, and index of its first row. One more entry says where another line would start.
    private float[] _starts = [0f];
    private int[] _firsts = [0];
    private int _lines;
    private int _columns = 1;

    /// <summary>
    /// Width of the list when its cells were measured, or its height if it is horizontal; null if they weren't
    /// measured. When it changes, the rows are loaded again.
    /// </summary>
    private float? _measuredAt;
    private int _count;
    private ScrollArea? _area;
    private Tween? _tween;
    private bool _isRefreshing;
    private bool _wasMoving;
    private bool _mustSnap;
    private double _snapsAt;
    private bool _mustReload;

    /// <summary>
    /// Direction that the list takes when its rows are next loaded: true for horizontal, false for vertical, null for
    /// no change.
    /// </summary>
    private bool? _turnsTo;

    /// <summary>Raised when a cell starts or stops showing a row.</summary>
    public event Action<ListCell>? CellVisibilityChanged;

    /// <summary>
    /// Raised with the index of a row when the list has come to rest there because of <see cref="Snaps"/>.
    /// </summary>
    public event Action<int>? Snapped;

    /// <summary>
    /// Raised with true when the list starts moving, and with false when it has stopped. Scrolling with the wheel or
    /// with keys doesn't count, but snapping to a row afterwards does.
    /// </summary>
    public event Action<bool>? ScrollingChanged;

    public event Action? Scrolled;

    /// <summary>
    /// Provides the rows. If the list is still empty, call <see cref="Reload"/> to show them. If the list already has
    /// rows, those of a new source replace them in the next update.
    /// </summary>
    public IListSource? Source
    {
        get;
        set
        {
            _mustReload |= field != value;
            field = value;
        }
    }

    public float Spacing
    {
        get;
        set
        {
            field = value;
            PlaceAnew();
        }
    }

    public Padding Padding
    {
        get;
        set
        {
            field = value;
            PlaceAnew();
        }
    }

    /// <summary>Number of cells in a line. Ignored if <see cref="LeastColumn"/> is set.</summary>
    public int Columns { get; set; } = 1;

    /// <summary>
    /// Minimum width of a cell, or minimum height in a horizontal list. Each line has as many cells as fit. 0 uses
    /// <see cref="Columns"/> instead.
    /// </summary>
    public float LeastColumn { get; set; }

    public ScrollArea Area => _area ??= Prepare();

    public bool IsHorizontal => Area.IsHorizontal;

    public int CellCount => _count;

    /// <summary>The visible cells, in order.</summary>
    public IReadOnlyList<ListCell> ShownCells => _shown;

    public float ScrollPosition
    {
        get => Area.Offset[Axis];
        set
        {
            var offset = Area.Offset;
            offset[Axis] = Math.Clamp(value, 0f, ScrollSize);
            Area.Offset = offset;
            ShowWhatIsInSight();
        }
    }

    /// <summary>Scroll position at the end of the list.</summary>
    public float ScrollSize => Math.Max(0f, Length - ViewLength);

    public float ViewLength => Node.Rect!.Size[Axis];

    private int Axis => IsHorizontal ? 0 : 1;

    private int Across => 1 - Axis;

    private float Length => _starts[_lines] - (_lines > 0 ? Spacing : 0f) + PaddingAfter;

    private float PaddingAfter => IsHorizontal ? Padding.Right : Padding.Bottom;

    /// <summary>Loads all rows again and scrolls to a position, from 0 for the start to 1 for the end.</summary>
    public void Reload(float factor = 0f)
    {
        AskAnew();
        ScrollPosition = ScrollSize * factor;
    }

    /// <summary>
    /// Loads all rows again and scrolls to one of them, as <see cref="JumpToDataIndex"/> does. This is faster than
    /// <see cref="Reload"/> followed by a jump.
    /// </summary>
    public void ReloadAt(int dataIndex, float viewOffset = 0f, float cellOffset = 0f)
    {
        AskAnew();
        Area.Speed = Vector2.Zero;
        ScrollPosition = _count > 0 ? PositionOf(dataIndex, viewOffset, cellOffset, usesSpacing: true) : 0f;
    }

    /// <summary>
    /// Loads all rows again and keeps the scroll position, or the first visible row if the direction or the number of
    /// columns changes.
    /// </summary>
    public void ReloadInPlace()
    {
        var (position, first, turns, columns) = (ScrollPosition, IndexAt(ScrollPosition + Spacing), _turnsTo != null, _columns);
        AskAnew();

        // If the direction or the number of columns has changed, the same position would show other rows. Before the
        // first row, show the margin, too.
        ScrollPosition = (turns || columns != _columns) && _count > 0
            ? first > 0 ? PositionOf(first, 0f, 0f, usesSpacing: false) : 0f
            : position;
    }

    /// <summary>
    /// Changes the direction of the list when its rows are next loaded. If it has rows, they are loaded again in the
    /// next update at the latest. The delay lets a screen that is just opening change the rows first.
    /// </summary>
    public void Turn(bool isHorizontal)
    {
        _turnsTo = Area.IsHorizontal == isHorizontal ? null : isHorizontal;
        _mustReload |= _turnsTo != null;
    }

    /// <summary>
    /// Returns the length that a filled cell wants at the width of a line. The cell can then be reused.
    /// </summary>
    /// <param name="cell">A cell from <see cref="GetCell"/>.</param>
    /// <param name="fill">Fills the cell.</param>
    public float Measure(ListCell cell, Action fill)
    {
        var rect = cell.Node.Rect ?? cell.Node.Add(new UiRect());
        _measuredAt = Node.Rect!.Size[Across];
        Place(rect, 0f, rect.Size[Axis], 0, 1);
        fill();
        rect.RebuildLayout();
        var length = rect.PreferredSize[Axis];
        Free(cell);
        return length;
    }

    /// <summary>Returns an unused cell with this identifier, or creates one from the template.</summary>
    public ListCell GetCell(Template template, string identifier)
    {
        if (_spare.TryGetValue(identifier, out var spare) && spare.TryPop(out var cell))
        {
            cell.Node.ActiveSelf = true;
            return cell;
        }

        var node = template.Create(Area.Content!.Node);
        cell = node.Get<ListCell>() ?? node.Add(new ListCell());
        cell.CellIdentifier = identifier;
        return cell;
    }

    public void Update()
    {
        if (_mustReload)
        {
            _mustReload = false;
            PlaceAnew();
        }

        if (Area.IsDragged)
        {
            StopTween();
            _mustSnap = Snaps;
        }

        if (_mustSnap && !Area.IsDragged && Stage.Loop.Clock.RealTime >= _snapsAt && Math.Abs(Area.Speed[Axis]) < SnapSpeed)
        {
            _mustSnap = false;
            Snap();
        }

        var moves = Area.IsMoving || IsTweening;
        if (moves != _wasMoving)
        {
            _wasMoving = moves;
            ScrollingChanged?.Invoke(moves);
        }
    }

    protected override void OnDisable() => StopTween();

    private ScrollArea Prepare()
    {
        var area = Node.GetOrAdd<ScrollArea>();
        area.Content ??= UiRect.Create("Content", Node);
        AnchorContent(area);
        area.Scrolled += OnScrolled;
        area.WheelTurned += () =>
        {
            StopTween();
            _mustSnap = Snaps;
            _snapsAt = Stage.Loop.Clock.RealTime + WheelRest;
        };
        Node.Rect!.SizeChanged += () =>
        {
            if (CountColumns() != _columns || (_measuredAt is { } width && width != Node.Rect!.Size[Across]))
            {
                PlaceAnew();
            }
            else
            {
                ShowWhatIsInSight();
            }
        };
        return area;
    }

    private static void AnchorContent(ScrollArea area)
    {
        var content = area.Content!;
        (content.AnchorMin, content.AnchorMax, content.Pivot) =
            area.IsHorizontal ? (At.BottomLeft, At.TopLeft, At.Left) : (At.TopLeft, At.TopRight, At.Top);
        (content.AnchoredPosition, content.RelativeSize) = (Vector2.Zero, Vector2.Zero);
    }

    private void AskAnew()
    {
        _mustReload = false;
        _measuredAt = null;
        StopTween();
        while (_shown.Count > 0)
        {
            Recycle(_shown.Count - 1);
        }

        if (_turnsTo is { } isHorizontal)
        {
            _turnsTo = null;
            (Area.IsHorizontal, Area.IsVertical, Area.Speed) = (isHorizontal, !isHorizontal, Vector2.Zero);

            // Stop all tweens that scroll the list, because their goals were calculated for the old direction.
            TweenRunner.Current.Kill(this);
            _count = 0;
            AnchorContent(Area);
        }

        _count = Source?.GetNumberOfCells(this) ?? 0;
        if (_starts.Length <= _count)
        {
            _starts = new float[Math.Max(_count + 1, _starts.Length * 2)];
            _firsts = new int[_starts.Length];
        }

        FillLines();
        Area.Content!.SetLength(Axis, Math.Max(Length, 0f));
    }

    private void PlaceAnew()
    {
        if (_count > 0)
        {
            ReloadInPlace();
        }
    }

    private void OnScrolled()
    {
        ShowWhatIsInSight();
        Scrolled?.Invoke();
    }

    /// <summary>Frees the cells that have left the area, and fills cells for the rows that have entered it.</summary>
    private void ShowWhatIsInSight()
    {
        if (_isRefreshing || _count == 0 || Source == null)
        {
            return;
        }

        _isRefreshing = true;
        try
        {
            var position = ScrollPosition;
            var (first, last) = (IndexAt(position), _firsts[LineAt(position + ViewLength) + 1] - 1);
            for (var i = _shown.Count - 1; i >= 0; i--)
            {
                if (_shown[i].DataIndex < first || _shown[i].DataIndex > last)
                {
                    Recycle(i);
                }
            }

            var next = _shown.Count > 0 ? _shown[0].DataIndex : first;
            for (var index = next - 1; index >= first; index--)
            {
                Show(index, 0);
            }

            for (var index = first + _shown.Count; index <= last; index++)
            {
                Show(index, _shown.Count);
            }
        }
        finally
        {
            _isRefreshing = false;
        }
    }

    private void Show(int index, int place)
    {
        var cell = Source!.GetCellView(this, index, place);
        cell.DataIndex = index;
        _shown.Insert(place, cell);
        if (place == 0)
        {
            cell.Node.MoveToFirst();
        }
        else
        {
            cell.Node.MoveToLast();
        }

        var rect = cell.Node.Rect ?? cell.Node.Add(new UiRect());
        var line = LineOf(index);
        var isAlone = _columns > 1 && Source!.FillsLine(this, index);
        Place(rect, _starts[line], _starts[line + 1] - Spacing, index - _firsts[line], isAlone ? 1 : _columns);
        CellVisibilityChanged?.Invoke(cell);
    }

    /// <summary>
    /// Places a cell in its line and column. If the list later becomes wider, or higher if it is horizontal, the cell
    /// grows with it.
    /// </summary>
    private void Place(UiRect rect, float start, float end, int column, int columns)
    {
        var (min, max) = ((float)column / columns, (column + 1f) / columns);
        if (IsHorizontal)
        {
            var (from, to) = Offsets(Padding.Top, Padding.Bottom);
            (rect.AnchorMin, rect.AnchorMax) = (new Vector2(0f, 1f - max), new Vector2(0f, 1f - min));
            rect.SetOffsets(new Vector2(start, -to), new Vector2(end, -from));
        }
        else
        {
            var (from, to) = Offsets(Padding.Left, Padding.Right);
            (rect.AnchorMin, rect.AnchorMax) = (new Vector2(min, 1f), new Vector2(max, 1f));
            rect.SetOffsets(new Vector2(from, -end), new Vector2(to, -start));
        }

        // Margins and gaps reduce all columns by the same width.
        (float From, float To) Offsets(float before, float after)
        {
            var lost = (before + after + ((columns - 1) * Spacing)) / columns;
            var from = before + (column * (Spacing - lost));
            return (from, from - lost);
        }
    }

    private void Recycle(int place)
    {
        var cell = _shown[place];
        _shown.RemoveAt(place);
        cell.DataIndex = -1;
        CellVisibilityChanged?.Invoke(cell);
        if (!cell.Node.IsDestroyed)
        {
            Free(cell);
        }
    }

    private void Free(ListCell cell)
    {
        cell.Node.ActiveSelf = false;
        if (!_spare.TryGetValue(cell.CellIdentifier, out var spare))
        {
            _spare[cell.CellIdentifier] = spare = new Stack<ListCell>();
        }

        spare.Push(cell);
    }
}
