using System.Numerics;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Views;

/// <summary>
/// Shows any number of items made from one template. Items that aren't needed are hidden and used again: an inactive
/// one is free.
/// </summary>
public sealed class ContainerView(Template? template) : Component
{
    /// <summary>Raised for items that only show what the container looks like.</summary>
    public event Action? OnAddTestItem;

    public event Action? OnClearTestItems;

    public Template? Template => template;

    /// <summary>Parent of the items; the container's own node unless set.</summary>
    public Node? ItemsRoot { get; set; }

    public Node Root => ItemsRoot ?? Node;

    /// <summary>In the order in which they were made or taken back.</summary>
    public List<Node> Instances { get; } = [];

    public UiRect? Rect => Node.Rect;

    public Node AddInstance()
    {
        var item = FindFree();
        if (item == null)
        {
            item = (template ?? throw new InvalidOperationException($"The container {Node} has no item template.")).Create(Root, active: false);
            Instances.Add(item);
        }
        else
        {
            item.Get<ReferenceView>()?.EndShown();
            if (item.Parent != Root)
            {
                item.SetParent(Root);
            }
        }

        item.LocalScale = Vector2.One;
        item.ActiveSelf = true;
        return item;
    }

    public T? AddInstance<T>()
        where T : class => AddInstance().Get<T>();

    /// <summary>An item in the player's language.</summary>
    public ReferenceView AddReferenceView()
    {
        var view = AddInstance().GetOrAdd<ReferenceView>();
        view.LocalizeWithInner();
        return view;
    }

    /// <param name="items">What to show.</param>
    /// <param name="fill">Fills an item's view.</param>
    /// <param name="keepItems">Adds to what is shown already.</param>
    public void FillWithItems<T>(IEnumerable<T> items, Action<ReferenceView, T>? fill, bool keepItems = false)
    {
        if (!keepItems)
        {
            Clear();
        }

        foreach (var item in items)
        {
            var view = AddReferenceView();
            fill?.Invoke(view, item);
        }
    }

    public void Clear()
    {
        Instances.RemoveAll(static item => item.IsDestroyed);
        foreach (var item in Instances)
        {
            item.ActiveSelf = false;
        }
    }

    /// <param name="item">Is hidden.</param>
    /// <param name="withDestroy">The container won't use it again, unless it is restored.</param>
    public void Remove(Node item, bool withDestroy)
    {
        item.ActiveSelf = false;
        if (withDestroy)
        {
            Instances.Remove(item);
        }
    }

    public void Restore(Node item)
    {
        Instances.Add(item);
        item.ActiveSelf = true;
    }

    public void ClearTransform()
    {
        foreach (var item in Instances)
        {
            item.DestroyNow();
        }

        Instances.Clear();
        OnClearTestItems?.Invoke();
    }

    public void AddTestItem()
    {
        AddInstance();
        OnAddTestItem?.Invoke();
    }

    private Node? FindFree()
    {
        foreach (var item in Instances)
        {
            if (!item.ActiveSelf && !item.IsDestroyed)
            {
                return item;
            }
        }

        return null;
    }
}
