using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Ui.Lists;
using R3;

namespace Kesh.Client.Ui.Lists;

/// <summary>A row of a list. While the row is visible, a cell shows it.</summary>
public class ScrollerRow(ScrollerItemReference item, float? size) : IDisposable
{
    private CompositeDisposable? _whileVisible;

    public ScrollerItemRole Role => item.Role;

    /// <summary>The cell that shows the row; null while the row isn't visible.</summary>
    public ListCell? CellView { get; private set; }

    /// <summary>View of the latest cell that showed the row; null if there was none yet.</summary>
    public ReferenceView? View { get; private set; }

    /// <summary>
    /// Subscriptions and other objects that are disposed when the row scrolls out of view or is filled again.
    /// </summary>
    public CompositeDisposable WhileVisible => _whileVisible ??= [];

    public float CellSize => size ?? item.Size;

    internal bool HasOwnSize => size != null;

    internal ScrollerItemReference Item => item;

    public virtual void Dispose()
    {
        _whileVisible?.Dispose();
        _whileVisible = null;
    }

    /// <summary>Fills the row's cell.</summary>
    public virtual void UpdateView()
    {
    }

    internal void Show(ListCell cell)
    {
        CellView = cell;
        View = cell.Node.Get<ReferenceView>();
        View?.EndShown();
        View?.LocalizeWithInner();
        UpdateView();
    }

    internal void Hide()
    {
        Dispose();
        View?.EndShown();
        CellView = null;
    }
}

public sealed class ScrollerRow<T>(ScrollerItemReference item, float? size, T data, Action<ScrollerRow<T>>? onUpdate)
    : ScrollerRow(item, size)
{
    public T Data => data;

    public override void UpdateView() => onUpdate?.Invoke(this);
}
