using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;

namespace Kesh.Client.Foundation.Pools;

/// <summary>
/// Keeps all instances of templates for reuse. An inactive instance counts as free. It is reused in the state in which
/// it was left.
/// </summary>
/// <param name="home">Parent of new instances.</param>
public sealed class InstancePool(Node home)
{
    private readonly Dictionary<Template, List<Node>> _instances = [];

    /// <param name="activator">Called with each new instance before it becomes active.</param>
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

    /// <summary>Creates an instance, which is inactive at first.</summary>
    public Node Create(Template template)
    {
        if (!_instances.TryGetValue(template, out var list))
        {
            _instances[template] = list = [];
        }

        // Instances that were moved to another scene are destroyed together with that scene.
        list.RemoveAll(static node => node.IsDestroyed);
        var instance = template.Create(home, active: false);
        list.Add(instance);
        return instance;
    }

    /// <summary>Returns the number of free instances, or of all instances.</summary>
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

    /// <summary>Removes all instances from the pool without destroying them.</summary>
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
