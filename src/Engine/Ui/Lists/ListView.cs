using System.Numerics;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui.Controls;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Engine.Ui.Lists;

/// <summary>
/// A list of any length inside a scroll area that keeps only the cells in sight and uses them again. Positions count
/// along the list, from its left or upper end. Several cells may share a line.
/// </summary>
public sealed partial class ListView : Component, IUpdated
{
    /// <summary>Between two steps of a wheel that is still turning.</summary>
    private const double WheelRest = 0.2;

    private readonly List<ListCell> _shown = [];
    private readonly Dictionary<string, Stack<ListCell>> _spare = [];

    // By line: where it starts, and its first row of data. Behind the last line stands one more.
    private float[] _starts = [0f];
    private int[] _firsts = [0];
    private int _lines;
    private int _columns = 1;

    /// <summary>The width at which cells were measured; they may need another length at another one.</summary>
    private float? _measuredAt;
    private int _count;
    private ScrollArea? _area;
    private Tween? _tween;
    private bool _isRefreshing;
    private bool _wasMoving;
    private bool _mustSnap;
    private double _snapsAt;
    private bool _mustReload;

    /// <summary>Whether it is to run sideways, from the next time on that rows are loaded.</summary>
    private bool? _turnsTo;

    /// <summary>Raised when a cell gets a row and when it loses it, also if it gets the next one at once.</summary>
    public event Action<ListCell>? CellVisibilityChanged;

    /// <summary>Raised with the row on which the list came to rest.</summary>
    public event Action<int>? Snapped;

    /// <summary>Raised when the player's scrolling begins and when all has come to rest.</summary>
    public event Action<bool>? ScrollingChanged;

    public event Action? Scrolled;

    /// <summary>A new one fills the rows in sight anew, in the next frame.</summary>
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

    /// <summary>How many cells share a line.</summary>
    public int Columns { get; set; } = 1;

    /// <summary>As many cells share a line as are at least this wide; 0 leaves it to <see cref="Columns"/>.</summary>
    public float LeastColumn { get; set; }

    public ScrollArea Area => _area ??= Prepare();

    public bool IsHorizontal => Area.IsHorizontal;

    public int CellCount => _count;

    /// <summary>The cells in sight, in order.</summary>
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

    /// <summary>The largest position.</summary>
    public float ScrollSize => Math.Max(0f, Length - ViewLength);

    public float ViewLength => Node.Rect!.Size[Axis];

    private int Axis => IsHorizontal ? 0 : 1;

    private int Across => 1 - Axis;

    private float Length => _starts[_lines] - (_lines > 0 ? Spacing : 0f) + PaddingAfter;

    private float PaddingAfter => IsHorizontal ? Padding.Right : Padding.Bottom;

    /// <summary>Asks the source anew and shows this place: 0 is the start, 1 the end.</summary>
    public void Reload(float factor = 0f)
    {
        AskAnew();
        ScrollPosition = ScrollSize * factor;
    }

    /// <summary>Asks the source anew and shows this row, as <see cref="JumpToDataIndex"/> does. No others are filled for it.</summary>
    public void ReloadAt(int dataIndex, float viewOffset = 0f, float cellOffset = 0f)
    {
        AskAnew();
        Area.Speed = Vector2.Zero;
        ScrollPosition = _count > 0 ? PositionOf(dataIndex, viewOffset, cellOffset, usesSpacing: true) : 0f;
    }

    /// <summary>Asks the source anew and stays where it is.</summary>
    public void ReloadInPlace()
    {
        var (position, first, turns, columns) = (ScrollPosition, IndexAt(ScrollPosition + Spacing), _turnsTo != null, _columns);
        AskAnew();

        // In the other direction, or with more rows in a line, the same place shows something else.
        ScrollPosition = (turns || columns != _columns) && _count > 0 ? PositionOf(first, 0f, 0f, usesSpacing: false) : position;
    }

    /// <summary>
    /// Runs sideways, or down, from now on; the first row in sight stays so. The rows are loaded in the next update: a list
    /// that turns because its screen opens may still have old ones.
    /// </summary>
    public void Turn(bool isHorizontal)
    {
        _turnsTo = Area.IsHorizontal == isHorizontal ? null : isHorizontal;
        _mustReload |= _turnsTo != null;
    }

    /// <summary>How long a filled cell wants to be at the width of a line; then it is free again.</summary>
    /// <param name="cell">From <see cref="GetCell"/>.</param>
    /// <param name="fill">Fills it.</param>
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

    /// <summary>An unused cell with the identifier, or a new one from the template.</summary>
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

            // Whoever moves the list goes to a place that was measured in the old direction.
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

    /// <summary>Gives up the cells that left the area and fills the gaps.</summary>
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

    /// <summary>Its share of the line follows the list's width.</summary>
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

        // Margins and gaps take the same from every column.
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
