using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Ui.Lists;
using R3;

namespace Kesh.Client.Ui.Lists;

/// <summary>One row of a list. Out of sight it holds only its data.</summary>
public class ScrollerRow(ScrollerItemReference item, float? size) : IDisposable
{
    private CompositeDisposable? _whileVisible;

    public ScrollerItemRole Role => item.Role;

    /// <summary>None while the row is out of sight.</summary>
    public ListCell? CellView { get; private set; }

    /// <summary>Of the cell that showed the row last.</summary>
    public ReferenceView? View { get; private set; }

    /// <summary>What lives until the row leaves the view.</summary>
    public CompositeDisposable WhileVisible => _whileVisible ??= [];

    /// <summary>Where rows are as long as their content: of those that are equal here only one is measured.</summary>
    public object? Shape { get; set; }

    public float CellSize => size ?? item.Size;

    internal bool HasOwnSize => size != null;

    internal ScrollerItemReference Item => item;

    public virtual void Dispose()
    {
        _whileVisible?.Dispose();
        _whileVisible = null;
    }

    /// <summary>Fills the cell.</summary>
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
