using System.Numerics;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui.Controls;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Engine.Ui.Lists;

/// <summary>
/// A list of any length inside a scroll area that keeps only the cells in sight and uses them again. Positions count
/// along the list, from its left or upper end.
/// </summary>
public sealed class ListView : Component, IUpdated
{
    /// <summary>Between two steps of a wheel that is still turning.</summary>
    private const double WheelRest = 0.2;

    private readonly List<ListCell> _shown = [];
    private readonly Dictionary<string, Stack<ListCell>> _spare = [];
    private float[] _starts = [0f];
    private int _count;
    private ScrollArea? _area;
    private Tween? _tween;
    private bool _isRefreshing;
    private bool _wasMoving;
    private bool _mustSnap;
    private double _snapsAt;
    private bool _mustReload;

    /// <summary>Raised when a cell gets a row and when it loses it, also if it gets the next one at once.</summary>
    public event Action<ListCell>? CellVisibilityChanged;

    /// <summary>Raised with the row on which the list came to rest.</summary>
    public event Action<int>? Snapped;

    /// <summary>Raised when the player's scrolling begins and when all has come to rest.</summary>
    public event Action<bool>? ScrollingChanged;

    /// <summary>Raised when a jump that takes time begins and ends.</summary>
    public event Action<bool>? TweenChanged;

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

    public ScrollArea Area => _area ??= Prepare();

    public bool IsHorizontal => Area.IsHorizontal;

    public int CellCount => _count;

    /// <summary>The cells in sight, in order.</summary>
    public IReadOnlyList<ListCell> ShownCells => _shown;

    public bool IsTweening => _tween != null;

    /// <summary>Comes to rest on a row.</summary>
    public bool Snaps { get; set; }

    /// <summary>The row at this share of the area is the one to rest on.</summary>
    public float SnapWatchOffset { get; set; } = 0.5f;

    /// <summary>Where in the area, as a share of it, that row comes to rest with its middle.</summary>
    public float SnapTargetOffset { get; set; } = 0.5f;

    /// <summary>Slower than this, in units a second, the list looks for its row.</summary>
    public float SnapSpeed { get; set; } = 300f;

    public float SnapSeconds { get; set; } = 0.25f;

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

    private float Length => _starts[_count] - (_count > 0 ? Spacing : 0f) + PaddingAfter;

    private float PaddingAfter => IsHorizontal ? Padding.Right : Padding.Bottom;

    /// <summary>Asks the source anew and shows this place: 0 is the start, 1 the end.</summary>
    public void Reload(float factor = 0f)
    {
        _mustReload = false;
        StopTween();
        while (_shown.Count > 0)
        {
            Recycle(_shown.Count - 1);
        }

        _count = Source?.GetNumberOfCells(this) ?? 0;
        if (_starts.Length <= _count)
        {
            _starts = new float[Math.Max(_count + 1, _starts.Length * 2)];
        }

        _starts[0] = Padding.Before(Axis);
        for (var i = 0; i < _count; i++)
        {
            _starts[i + 1] = _starts[i] + Source!.GetCellViewSize(this, i) + Spacing;
        }

        Area.Content!.SetLength(Axis, Math.Max(Length, 0f));
        ScrollPosition = ScrollSize * factor;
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

    public float StartOf(int dataIndex) => _starts[Math.Clamp(dataIndex, 0, _count)];

    /// <summary>The row at the position, or the nearest; -1 in an empty list.</summary>
    public int IndexAt(float position)
    {
        var found = Array.BinarySearch(_starts, 0, _count, position);
        return Math.Min(found >= 0 ? found : Math.Max(~found - 1, 0), _count - 1);
    }

    /// <summary>Scrolls so that a place of the row lies on a place of the area, both given as shares of their lengths.</summary>
    /// <param name="usesSpacing">Half the gaps around the row count as a part of it.</param>
    /// <param name="seconds">0 jumps at once.</param>
    public void JumpToDataIndex(
        int dataIndex, float viewOffset = 0f, float cellOffset = 0f, bool usesSpacing = true, float seconds = 0f,
        Ease ease = Ease.Linear, Action? completed = null)
    {
        if (_count == 0)
        {
            completed?.Invoke();
            return;
        }

        dataIndex = Math.Clamp(dataIndex, 0, _count - 1);
        var length = _starts[dataIndex + 1] - _starts[dataIndex] - Spacing;
        var (start, whole) = usesSpacing ? (_starts[dataIndex] - (Spacing / 2f), length + Spacing) : (_starts[dataIndex], length);
        var goal = Math.Clamp(start + (whole * cellOffset) - (ViewLength * viewOffset), 0f, ScrollSize);
        StopTween();
        Area.Speed = Vector2.Zero;
        if (seconds <= 0f)
        {
            ScrollPosition = goal;
            completed?.Invoke();
            return;
        }

        TweenChanged?.Invoke(true);
        _tween = Tween.To(() => ScrollPosition, value => ScrollPosition = value, goal, seconds)
            .SetEase(ease).SetTarget(this).UseRealTime().OnComplete(() =>
            {
                _tween = null;
                TweenChanged?.Invoke(false);
                completed?.Invoke();
            });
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
        var content = area.Content ??= UiRect.Create("Content", Node);
        (content.AnchorMin, content.AnchorMax, content.Pivot) =
            area.IsHorizontal ? (At.BottomLeft, At.TopLeft, At.Left) : (At.TopLeft, At.TopRight, At.Top);
        (content.AnchoredPosition, content.RelativeSize) = (Vector2.Zero, Vector2.Zero);
        area.Scrolled += OnScrolled;
        area.WheelTurned += () =>
        {
            StopTween();
            _mustSnap = Snaps;
            _snapsAt = Stage.Loop.Clock.RealTime + WheelRest;
        };
        Node.Rect!.SizeChanged += ShowWhatIsInSight;
        return area;
    }

    private void PlaceAnew()
    {
        if (_count > 0)
        {
            var position = ScrollPosition;
            Reload();
            ScrollPosition = position;
        }
    }

    private void OnScrolled()
    {
        ShowWhatIsInSight();
        Scrolled?.Invoke();
    }

    private void Snap()
    {
        var index = IndexAt(ScrollPosition + (ViewLength * SnapWatchOffset));
        if (index >= 0)
        {
            JumpToDataIndex(index, SnapTargetOffset, 0.5f, false, SnapSeconds, Ease.OutQuad, () => Snapped?.Invoke(index));
        }
    }

    private void StopTween()
    {
        if (_tween is { } tween)
        {
            _tween = null;
            tween.Kill();
            TweenChanged?.Invoke(false);
        }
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
            var (first, last) = (IndexAt(position), IndexAt(position + ViewLength));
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
        var (start, end) = (_starts[index], _starts[index + 1] - Spacing);
        if (IsHorizontal)
        {
            (rect.AnchorMin, rect.AnchorMax) = (At.BottomLeft, At.TopLeft);
            rect.SetOffsets(new Vector2(start, Padding.Bottom), new Vector2(end, -Padding.Top));
        }
        else
        {
            (rect.AnchorMin, rect.AnchorMax) = (At.TopLeft, At.TopRight);
            rect.SetOffsets(new Vector2(Padding.Left, -end), new Vector2(-Padding.Right, -start));
        }

        CellVisibilityChanged?.Invoke(cell);
    }

    private void Recycle(int place)
    {
        var cell = _shown[place];
        _shown.RemoveAt(place);
        cell.DataIndex = -1;
        CellVisibilityChanged?.Invoke(cell);
        if (cell.Node.IsDestroyed)
        {
            return;
        }

        cell.Node.ActiveSelf = false;
        if (!_spare.TryGetValue(cell.CellIdentifier, out var spare))
        {
            _spare[cell.CellIdentifier] = spare = new Stack<ListCell>();
        }

        spare.Push(cell);
    }
}
