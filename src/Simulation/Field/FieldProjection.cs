using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Field;

/// <summary>
/// Converts positions on the field to positions in its picture, a trapezoid whose rows get narrower and flatter towards
/// the top. Blue's players see the field as it is (normal), Red's players see it turned by 180 degrees (inverted).
/// </summary>
public sealed class FieldProjection
{
    private readonly FieldGeometry _field;
    private readonly LogicPoint[,] _slots;
    private readonly LogicPoint _centre;
    private readonly float _bottomWidth;
    private readonly float _topWidth;
    private readonly float _height;
    private readonly float _widening;

    /// <param name="perspective">Factor by which the near rows are stretched and the far ones compressed.</param>
    /// <param name="narrowing">Width of the top row as a fraction of the bottom row's width.</param>
    /// <param name="widening">Factor by which cells are drawn wider than they are in the fight.</param>
    public FieldProjection(FieldGeometry field, float perspective = 1.2f, float narrowing = 0.8f, float widening = 1f)
    {
        _field = field;
        _height = field.SlotHeight * (field.Rows - 1);
        _widening = widening;
        _bottomWidth = field.SlotWidth * (field.Cols - 1) * widening;
        _topWidth = _bottomWidth * narrowing;
        _slots = new LogicPoint[field.Rows, field.Cols];
        for (var row = 0; row < field.Rows; row++)
        {
            var y = SlotY(row, perspective);
            for (var col = 0; col < field.Cols; col++)
            {
                var share = field.Cols == 1 ? 0.5f : (float)col / (field.Cols - 1);
                _slots[row, col] = new((_bottomWidth / 2f) + ((share - 0.5f) * WidthAt(y)), y);
            }
        }

        var half = field.Rows / 2;
        var lower = _slots[half - 1, field.Cols - 1];
        var upper = _slots[half, 0];
        var middle = (lower + upper) * 0.5f;
        // The two halves are stretched differently, so the border between them isn't in the middle of the picture.
        var border = _height * perspective / (1f + perspective);
        VerticalDistortion = border - middle.Y;
        _centre = new(middle.X, border);
        // The two cells' rows have different widths, so the point between the cells isn't exactly on the picture's
        // vertical axis. The offset corrects this.
        var offAxis = middle.X - (_bottomWidth / 2f);
        Offset = new(-offAxis * (1f + ((1f + narrowing) / 2f)), 0f);
    }

    /// <summary>Correction that is added to all positions converted from the field.</summary>
    public LogicPoint Offset { get; }

    public float VerticalDistortion { get; }

    /// <summary>Returns the middle of a cell in the picture. Row 0 is the viewer's back row, at the bottom.</summary>
    public LogicPoint SlotPosition(int row, int col) => _slots[row, col];

    /// <summary>
    /// Converts a position, given as the viewer sees the field, to the picture. Positions in a fight are given as
    /// Blue's players see the field. For Red's players, use <see cref="GetInvertViewPosition(LogicPoint)"/>.
    /// </summary>
    public LogicPoint GetNormalViewPosition(LogicPoint logic) =>
        GetInvertViewPosition(new((_bottomWidth / _widening) - logic.X, _height - logic.Y));

    public LogicPoint GetNormalViewPosition(int row, int col) =>
        GetNormalViewPosition(_field.GetLogicPosition(row, col));

    /// <summary>
    /// Converts a position in a fight to the picture of a viewer on Red's side, who sees the field turned by 180
    /// degrees.
    /// </summary>
    public LogicPoint GetInvertViewPosition(LogicPoint logic)
    {
        var below = _centre.Y;
        var above = _height - _centre.Y;
        var dy = logic.Y - _centre.Y;
        var y = _centre.Y - (dy > 0f ? dy * below / above : dy * above / below);
        var x = _bottomWidth > 0f
            ? _centre.X - (((logic.X * _widening) - _centre.X) / _bottomWidth * WidthAt(y))
            : _centre.X;
        return new LogicPoint(x, y) + Offset;
    }

    public LogicPoint GetInvertViewPosition(int row, int col) =>
        GetInvertViewPosition(_field.GetLogicPosition(row, col));

    /// <summary>
    /// Returns the cell at a point in the picture, as the viewer sees the field. Returns no cell if the point is
    /// outside the field.
    /// </summary>
    public Coords GetCoords(LogicPoint view)
    {
        var cellHeight = _height / (_field.Rows - 1);
        var last = _field.Cols - 1;
        var bottomCell = last == 0 ? _field.SlotWidth * _widening : _bottomWidth / last;
        var topCell = last == 0 ? _field.SlotWidth * _widening : _topWidth / last;
        var bottomLeft = _slots[0, 0] + new LogicPoint(-bottomCell / 2f, -cellHeight / 2f);
        var bottomRight = _slots[0, last] + new LogicPoint(bottomCell / 2f, -cellHeight / 2f);
        var topLeft = _slots[_field.Rows - 1, 0] + new LogicPoint(-topCell / 2f, cellHeight / 2f);
        var topRight = _slots[_field.Rows - 1, last] + new LogicPoint(topCell / 2f, cellHeight / 2f);
        if (!new Triangle(bottomLeft, bottomRight, topLeft).Contains(view)
            && !new Triangle(topRight, bottomRight, topLeft).Contains(view))
        {
            return default;
        }

        var best = default(Coords);
        var bestDistance = float.MaxValue;
        for (var row = 0; row < _field.Rows; row++)
        {
            for (var col = 0; col < _field.Cols; col++)
            {
                var distance = LogicPoint.Distance(GetNormalViewPosition(row, col), view);
                if (distance < bestDistance)
                {
                    bestDistance = distance;
                    best = new(row, col);
                }
            }
        }

        return best;
    }

    private float SlotY(int row, float perspective)
    {
        var half = _field.Rows / 2;
        var height = _field.SlotHeight;
        return row < half
            ? height * perspective * row
            : _height - (height / perspective * (_field.Rows - 1 - row));
    }

    private float WidthAt(float y) =>
        _bottomWidth + ((_topWidth - _bottomWidth) * float.Clamp(MathF.Abs(y) / _height, 0f, 1f));
}
