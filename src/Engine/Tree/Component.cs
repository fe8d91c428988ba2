namespace Kesh.Engine.Tree;

/// <summary>
/// A part that gives its node behaviour, such as drawing a picture or reacting to clicks. To be called every frame,
/// implement <see cref="IUpdated"/> or <see cref="ILateUpdated"/>.
/// </summary>
/// <remarks>
/// <see cref="Awake"/> is called once, as soon as the node is active on a stage. <see cref="OnEnable"/> and
/// <see cref="OnDisable"/> are called each time the component starts and stops running. <see cref="OnDestroy"/> is
/// called at the end, if the component was ever awake.
/// </remarks>
public abstract class Component
{
    private bool _enabled = true;
    private Node? _node;

    public Node Node => _node ?? throw new InvalidOperationException($"{GetType().Name} isn't on a node yet.");

    public Stage Stage => Node.Stage ?? throw new InvalidOperationException($"{Node} isn't on a stage.");

    public bool IsDestroyed { get; private set; }

    /// <summary>The component's own switch. See <see cref="IsRunning"/> for whether it really runs.</summary>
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

    /// <summary>Whether the component is enabled and on an active node of a stage.</summary>
    public bool IsRunning { get; private set; }

    /// <summary>Whether the component has been added to a node. False in its constructor.</summary>
    protected bool HasNode => _node != null;

    internal bool IsAwake { get; private set; }

    public void Destroy() => _node?.Remove(this);

    /// <summary>Makes the stage draw again, because what the component shows has changed.</summary>
    protected void MarkChanged() => _node?.MarkChanged();

    /// <summary>
    /// Sets the field of a property that changes what the component shows. If the value is new, makes the stage draw
    /// again and returns true.
    /// </summary>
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

    /// <summary>Called after the component was added to its node, even if the node isn't on a stage.</summary>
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
