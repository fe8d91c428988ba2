using Kesh.Engine.Ui.Lists;

namespace Kesh.Client.Ui.Lists;

/// <summary>Gives the rows of a list to the <see cref="ListView"/> that shows them.</summary>
public sealed class ScrollerProcessor : IListSource, IDisposable
{
    private readonly ScrollerReference _reference;

    /// <summary>Measured lengths of rows, by <see cref="ScrollerRow.Shape"/> and the list's width.</summary>
    private readonly Dictionary<(object Shape, float Width), float> _lengths = [];

    public ScrollerProcessor(ScrollerReference reference)
    {
        _reference = reference;
        reference.Scroller.Source = this;
        reference.Scroller.CellVisibilityChanged += OnCellVisibilityChanged;
    }

    public int GetNumberOfCells(ListView list) => _reference.Data.Count;

    public float GetCellViewSize(ListView list, int dataIndex)
    {
        var row = _reference.Data[dataIndex];
        if (!row.Item.FitsContent || row.HasOwnSize || !list.Node.IsActive)
        {
            return row.CellSize;
        }

        var width = list.Node.Rect!.Size.X;
        if (row.Shape is { } known && _lengths.TryGetValue((known, width), out var length))
        {
            return length;
        }

        var cell = list.GetCell(row.Item.Template, row.Item.Identifier);
        length = list.Measure(cell, () => row.Show(cell));
        row.Hide();
        if (row.Shape is { } shape)
        {
            _lengths[(shape, width)] = length;
        }

        return length;
    }

    public bool FillsLine(ListView list, int dataIndex) => _reference.Data[dataIndex].Item.FillsLine;

    public ListCell GetCellView(ListView list, int dataIndex, int cellIndex)
    {
        var row = _reference.Data[dataIndex];
        var cell = (ScrollerItemView)list.GetCell(row.Item.Template, row.Item.Identifier);
        cell.Row = row;
        row.Show(cell);
        return cell;
    }

    public void Dispose()
    {
        _reference.Scroller.CellVisibilityChanged -= OnCellVisibilityChanged;
        foreach (var row in _reference.Data)
        {
            row.Dispose();
        }
    }

    /// <summary>
    /// Called when a cell appears or disappears. If it disappears, the subscriptions of its row are disposed before the
    /// cell is used for another row.
    /// </summary>
    private void OnCellVisibilityChanged(ListCell cell)
    {
        if (!cell.IsActive && cell is ScrollerItemView { Row: { } row } view)
        {
            view.Row = null;
            row.Hide();
        }
    }
}
