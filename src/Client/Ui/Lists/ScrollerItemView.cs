using Kesh.Engine.Ui.Lists;

namespace Kesh.Client.Ui.Lists;

/// <summary>Stands on the root of every cell and remembers the row that it shows.</summary>
public sealed class ScrollerItemView : ListCell
{
    internal ScrollerRow? Row { get; set; }
}
