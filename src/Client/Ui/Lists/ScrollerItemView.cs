using Kesh.Engine.Ui.Lists;

namespace Kesh.Client.Ui.Lists;

/// <summary>The root of a list's cell. It remembers the row that it shows.</summary>
public sealed class ScrollerItemView : ListCell
{
    internal ScrollerRow? Row { get; set; }
}
