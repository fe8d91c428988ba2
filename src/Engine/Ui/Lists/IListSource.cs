namespace Kesh.Engine.Ui.Lists;

/// <summary>
/// Provides the rows of a <see cref="ListView"/>. The list asks for the sizes of all rows, but gets cells only for the
/// visible ones.
/// </summary>
public interface IListSource
{
    int GetNumberOfCells(ListView list);

    /// <summary>Returns the height of a row in a vertical list, or its width in a horizontal one.</summary>
    float GetCellViewSize(ListView list, int dataIndex);

    /// <summary>Whether the cell, such as a heading, fills a whole line in a list with several columns.</summary>
    bool FillsLine(ListView list, int dataIndex) => false;

    /// <summary>Gets a cell from <see cref="ListView.GetCell"/>, fills it and returns it.</summary>
    ListCell GetCellView(ListView list, int dataIndex, int cellIndex);
}
