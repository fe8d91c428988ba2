using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;

namespace Kesh.Client.Foundation.Pools;

/// <summary>
/// Keeps every instance that was made of a template. An inactive one is free and is taken again, in the state in which
/// it was left.
/// </summary>
/// <param name="home">New instances begin under this node.</param>
public sealed class InstancePool(Node home)
{
    private readonly Dictionary<Template, List<Node>> _instances = [];

    /// <param name="template">What to make if none is free.</param>
    /// <param name="activator">Called with a new instance before it first becomes active.</param>
    public Node Get(Template template, Action<Node>? activator = null)
    {
        var instance = FindFree(template);
        if (instance == null)
        {
            instance = Create(template);
            activator?.Invoke(instance);
        }

        instance.ActiveSelf = true;
        return instance;
    }

    public T Get<T>(Template template, Action<Node>? activator = null)
        where T : class => Get(template, activator).Get<T>()
            ?? throw new InvalidOperationException($"{template} has no {typeof(T).Name}.");

    /// <summary>A new inactive instance.</summary>
    public Node Create(Template template)
    {
        if (!_instances.TryGetValue(template, out var list))
        {
            _instances[template] = list = [];
        }

        // The scene that they stood in took some along.
        list.RemoveAll(static node => node.IsDestroyed);
        var instance = template.Create(home, active: false);
        list.Add(instance);
        return instance;
    }

    /// <summary>How many are free, or how many there are.</summary>
    public int Count(Template template, bool all = false) => _instances.TryGetValue(template, out var list)
        ? list.Count(node => !node.IsDestroyed && (all || !node.ActiveSelf))
        : 0;

    public void ReleaseAll()
    {
        foreach (var instance in Existing())
        {
            instance.ActiveSelf = false;
        }
    }

    public void DestroyAll()
    {
        foreach (var instance in Existing())
        {
            instance.Destroy();
        }

        Clear();
    }

    /// <summary>Forgets all instances, which live on where they are.</summary>
    public void Clear() => _instances.Clear();

    private Node? FindFree(Template template)
    {
        if (_instances.TryGetValue(template, out var list))
        {
            foreach (var node in list)
            {
                if (!node.ActiveSelf && !node.IsDestroyed)
                {
                    return node;
                }
            }
        }

        return null;
    }

    private List<Node> Existing() => [.. _instances.Values.SelectMany(list => list).Where(node => !node.IsDestroyed)];
}
