namespace Kesh.Engine.Ui.Lists;

/// <summary>Tells a <see cref="ListView"/> what it shows. Asked only for what is in sight, but for the sizes.</summary>
public interface IListSource
{
    int GetNumberOfCells(ListView list);

    /// <summary>The row's length along the list.</summary>
    float GetCellViewSize(ListView list, int dataIndex);

    /// <summary>Whether the cell has a line for itself in a list of several columns, such as a heading.</summary>
    bool FillsLine(ListView list, int dataIndex) => false;

    /// <summary>Takes a cell with <see cref="ListView.GetCell"/> and fills it.</summary>
    ListCell GetCellView(ListView list, int dataIndex, int cellIndex);
}
