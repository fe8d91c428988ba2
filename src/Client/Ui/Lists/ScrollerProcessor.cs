using Kesh.Engine.Ui.Lists;

namespace Kesh.Client.Ui.Lists;

/// <summary>Gives the rows of a list to the <see cref="ListView"/> that shows them.</summary>
public sealed class ScrollerProcessor : IListSource, IDisposable
{
    private readonly ScrollerReference _reference;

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

        var cell = list.GetCell(row.Item.Template, row.Item.Identifier);
        var length = list.Measure(cell, () => row.Show(cell));
        row.Hide();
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
