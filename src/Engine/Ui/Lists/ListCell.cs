using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui.Lists;

/// <summary>Component on the root of a cell. A cell can show many different rows over time.</summary>
public class ListCell : Component
{
    /// <summary>Identifier of the kind of cell. A cell is reused only for rows with the same identifier.</summary>
    public string CellIdentifier { get; internal set; } = "";

    /// <summary>Index of the row that the cell shows, or -1.</summary>
    public int DataIndex { get; internal set; } = -1;

    /// <summary>Whether the cell currently shows a row.</summary>
    public bool IsActive => DataIndex >= 0;
}
