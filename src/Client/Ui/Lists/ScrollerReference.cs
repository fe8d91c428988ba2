using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Ui.Lists;

namespace Kesh.Client.Ui.Lists;

/// <summary>A list of any length. Add the rows, then call <see cref="ReloadData"/>.</summary>
public sealed class ScrollerReference : BaseReference<ScrollerRole>
{
    public required ListView Scroller { get; init; }

    public List<ScrollerItemReference> Items { get; } = [];

    /// <summary>In the order in which they are shown.</summary>
    public List<ScrollerRow> Data { get; } = [];

    /// <param name="role">Which of the list's templates the row takes; without such a template there is no row.</param>
    /// <param name="data">What the row shows.</param>
    /// <param name="onUpdate">Called whenever the row comes into sight.</param>
    /// <param name="size">Along the list; the template's unless given.</param>
    public ScrollerRow<T>? AddItem<T>(ScrollerItemRole role, T data, Action<ScrollerRow<T>>? onUpdate, float? size = null)
    {
        foreach (var item in Items)
        {
            if (item.Role == role)
            {
                var row = new ScrollerRow<T>(item, size, data, onUpdate);
                Data.Add(row);
                return row;
            }
        }

        return null;
    }

    /// <param name="scrollPositionFactor">0 shows the start, 1 the end.</param>
    public void ReloadData(float scrollPositionFactor = 0f) => Scroller.Reload(scrollPositionFactor);

    /// <summary>Shows the rows anew and stays where the player has scrolled to.</summary>
    /// <param name="fill">Adds other rows in place of the present ones.</param>
    public void RefreshData(Action? fill = null)
    {
        if (fill != null)
        {
            DropRows();
            fill();
        }

        Scroller.ReloadInPlace();
    }

    public void Clear()
    {
        DropRows();
        ReloadData();
    }

    public void CopyUniversalLink() => Streams.Raise(EditorEvent.CopyScrollerLink, this);

    private void DropRows()
    {
        foreach (var row in Data)
        {
            row.Dispose();
        }

        Data.Clear();
    }
}
