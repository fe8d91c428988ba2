using System.Numerics;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Views;

/// <summary>
/// Shows any number of items that are made from one template. Items that aren't needed are deactivated and used again
/// later.
/// </summary>
public sealed class ContainerView(Template? template) : Component
{
    /// <summary>Raised when a sample item was added to show what the container looks like.</summary>
    public event Action? OnAddTestItem;

    public event Action? OnClearTestItems;

    public Template? Template => template;

    /// <summary>The parent of the items; null for the container's own node.</summary>
    public Node? ItemsRoot { get; set; }

    public Node Root => ItemsRoot ?? Node;

    /// <summary>All items, whether they are visible or not.</summary>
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
            var view = item.Get<ReferenceView>();
            view?.EndShown();
            view?.FinishAnimations();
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

    /// <summary>Adds an item and writes its texts in the player's language.</summary>
    public ReferenceView AddReferenceView()
    {
        var view = AddInstance().GetOrAdd<ReferenceView>();
        view.LocalizeWithInner();
        return view;
    }

    /// <param name="fill">Called for each item to fill its view.</param>
    /// <param name="keepItems">Whether to add to the present items instead of replacing them.</param>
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

    /// <param name="withDestroy">
    /// Whether to remove the item from the container, so that it isn't used again. <see cref="Restore"/> adds it again.
    /// </param>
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
