using Kesh.Engine.Tree;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Engine.Ui.Lists;

/// <content>Positions of the lines.</content>
public sealed partial class ListView
{
    public float StartOf(int dataIndex) => _starts[dataIndex >= _count ? _lines : LineOf(Math.Max(dataIndex, 0))];

    /// <summary>
    /// Returns the index of the first row in the line at a position, or -1 if the list is empty. A gap belongs to the
    /// line before it.
    /// </summary>
    public int IndexAt(float position) => _count == 0 ? -1 : _firsts[LineAt(position)];

    private int CountColumns()
    {
        var room = Node.Rect!.Size[Across] - Padding.Along(Across) + Spacing;
        return LeastColumn > 0f ? Math.Max(1, (int)(room / (LeastColumn + Spacing))) : Math.Max(1, Columns);
    }

    private void FillLines()
    {
        _columns = CountColumns();
        _lines = 0;
        _starts[0] = Padding.Before(Axis);
        var (inLine, length) = (0, 0f);
        for (var i = 0; i < _count; i++)
        {
            var isAlone = _columns > 1 && Source!.FillsLine(this, i);
            if (inLine > 0 && (isAlone || inLine >= _columns))
            {
                EndLine();
            }

            if (inLine == 0)
            {
                _firsts[_lines] = i;
            }

            inLine = isAlone ? _columns : inLine + 1;
            length = Math.Max(length, Source!.GetCellViewSize(this, i));
        }

        if (inLine > 0)
        {
            EndLine();
        }

        _firsts[_lines] = _count;

        void EndLine()
        {
            _starts[_lines + 1] = _starts[_lines] + length + Spacing;
            _lines++;
            (inLine, length) = (0, 0f);
        }
    }

    /// <summary>
    /// Returns the scroll position for a row. The parameters are those of <see cref="JumpToDataIndex"/>.
    /// </summary>
    private float PositionOf(int dataIndex, float viewOffset, float cellOffset, bool usesSpacing)
    {
        var line = LineOf(Math.Clamp(dataIndex, 0, _count - 1));
        var length = _starts[line + 1] - _starts[line] - Spacing;
        var (start, whole) = usesSpacing ? (_starts[line] - (Spacing / 2f), length + Spacing) : (_starts[line], length);
        return Math.Clamp(start + (whole * cellOffset) - (ViewLength * viewOffset), 0f, ScrollSize);
    }

    private int LineOf(int dataIndex)
    {
        var found = Array.BinarySearch(_firsts, 0, _lines, dataIndex);
        return found >= 0 ? found : Math.Max(~found - 1, 0);
    }

    private int LineAt(float position)
    {
        var found = Array.BinarySearch(_starts, 0, _lines, position);
        return Math.Min(found >= 0 ? found : Math.Max(~found - 1, 0), _lines - 1);
    }
}
