namespace Kesh.Engine.Tree;

/// <summary>
/// What a node does. A component lives on one node and is called in this order: <see cref="Awake"/> once, when its
/// node is first active on a stage; <see cref="OnEnable"/> and <see cref="OnDisable"/> as often as it becomes active
/// or stops being so; <see cref="OnDestroy"/> once, if it was ever awake.
/// A component that wants a call every frame implements <see cref="IUpdated"/> or <see cref="ILateUpdated"/>.
/// </summary>
public abstract class Component
{
    private bool _enabled = true;
    private Node? _node;

    public Node Node => _node ?? throw new InvalidOperationException($"{GetType().Name} isn't on a node yet.");

    public Stage Stage => Node.Stage ?? throw new InvalidOperationException($"{Node} isn't on a stage.");

    public bool IsDestroyed { get; private set; }

    /// <summary>Own switch; see <see cref="IsRunning"/> for whether the component really runs.</summary>
    public bool Enabled
    {
        get => _enabled;
        set
        {
            if (_enabled != value)
            {
                _enabled = value;
                Refresh();
            }
        }
    }

    /// <summary>Enabled, on an active node, on a stage.</summary>
    public bool IsRunning { get; private set; }

    /// <summary>False while the component is being made.</summary>
    protected bool HasNode => _node != null;

    internal bool IsAwake { get; private set; }

    public void Destroy() => _node?.Remove(this);

    /// <summary>Says that what the component shows changed, so that the stage draws again.</summary>
    protected void MarkChanged() => _node?.MarkChanged();

    /// <summary>Sets a field behind a visible property; true when the value is a new one.</summary>
    protected bool SetShown<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
        {
            return false;
        }

        field = value;
        MarkChanged();
        return true;
    }

    protected virtual void Awake()
    {
    }

    protected virtual void OnEnable()
    {
    }

    protected virtual void OnDisable()
    {
    }

    protected virtual void OnDestroy()
    {
    }

    /// <summary>Called after the component came onto its node, also on a node that isn't on a stage.</summary>
    protected virtual void OnAttached()
    {
    }

    internal void Attach(Node node)
    {
        if (_node != null)
        {
            throw new InvalidOperationException($"{GetType().Name} is already on {_node}.");
        }

        _node = node;
        OnAttached();
        Refresh();
    }

    internal void Refresh()
    {
        var node = _node;
        if (node == null || IsDestroyed)
        {
            return;
        }

        if (node.IsActive && !IsAwake)
        {
            IsAwake = true;
            Awake();
        }

        var run = _enabled && node.IsActive && !IsDestroyed;
        if (run == IsRunning)
        {
            return;
        }

        IsRunning = run;
        if (run)
        {
            node.Stage!.Register(this);
            OnEnable();
        }
        else
        {
            node.LastStage!.Unregister(this);
            OnDisable();
        }
    }

    internal void Detach()
    {
        if (IsDestroyed)
        {
            return;
        }

        if (IsRunning)
        {
            IsRunning = false;
            Node.LastStage!.Unregister(this);
            OnDisable();
        }

        IsDestroyed = true;
        if (IsAwake)
        {
            OnDestroy();
        }
    }
}
