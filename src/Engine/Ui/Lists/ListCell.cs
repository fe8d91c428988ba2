using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui.Lists;

/// <summary>Stands on the root of a cell. One cell shows many rows in the course of time.</summary>
public class ListCell : Component
{
    /// <summary>Cells are only reused among rows with the same one.</summary>
    public string CellIdentifier { get; internal set; } = "";

    /// <summary>The row that it shows, or -1.</summary>
    public int DataIndex { get; internal set; } = -1;

    /// <summary>Whether it shows a row now.</summary>
    public bool IsActive => DataIndex >= 0;
}
