using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Ui.Lists;

namespace Kesh.Client.Ui.Lists;

/// <summary>A list of any length. Add rows, then call <see cref="ReloadData"/>.</summary>
public sealed class ScrollerReference : BaseReference<ScrollerRole>
{
    public required ListView Scroller { get; init; }

    public List<ScrollerItemReference> Items { get; } = [];

    /// <summary>The rows in the order in which they are shown.</summary>
    public List<ScrollerRow> Data { get; } = [];

    /// <param name="role">
    /// The template that the row uses. If the list has no such template, no row is added and the result is null.
    /// </param>
    /// <param name="onUpdate">
    /// Fills the row's view. Called whenever the row becomes visible, is refreshed or is measured.
    /// </param>
    /// <param name="size">Length in the direction of the list, in units; null to let the template decide.</param>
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

    /// <param name="scrollPositionFactor">Where to scroll to: 0 is the start of the list, 1 the end.</param>
    public void ReloadData(float scrollPositionFactor = 0f) => Scroller.Reload(scrollPositionFactor);

    /// <summary>Fills the visible rows again without changing the scroll position.</summary>
    /// <param name="fill">Adds new rows. If it is given, the present rows are removed first.</param>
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
