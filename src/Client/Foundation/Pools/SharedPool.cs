using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Foundation.Pools;

/// <summary>
/// A pool of instances, such as units, bullets and effects. <see cref="UiSharedPool"/> is the one for the UI.
/// </summary>
public class SharedPool : Component
{
    private static readonly Template Empty = new("Empty", static _ => { });

    private readonly Action<Node> _activate;
    private InstancePool? _pool;
    private Action<Node>? _prepare;

    public SharedPool() => _activate = OnActivate;

    private InstancePool Pool => _pool ??= new InstancePool(Node);

    /// <summary>Sets a callback that passes services to the components of each new instance.</summary>
    public void Init(Action<Node>? prepare) => _prepare = prepare;

    public Node Get(Template template) => Pool.Get(template, _activate);

    public T Get<T>(Template template)
        where T : class => Pool.Get<T>(template, _activate);

    /// <summary>Creates instances in advance, even if some are free.</summary>
    public void Reserve(Template template, int count = 1)
    {
        for (; count > 0; count--)
        {
            OnActivate(Pool.Create(template));
        }
    }

    public int Count(Template template, bool all = false) => Pool.Count(template, all);

    public Node GetEmptyObject() => Get(Empty);

    public void ReleaseAll() => Pool.ReleaseAll();

    public void Clear() => Pool.Clear();

    protected override void OnDestroy()
    {
        Clear();
        Log.Info($"Destroyed singleton {Node}");
    }

    private void OnActivate(Node instance)
    {
        _prepare?.Invoke(instance);
        instance.GetInChildren<IPoolObject>(includeInactive: true)?.OnActivate();
    }
}
