using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Ui;

namespace Kesh.Engine.Tree;

/// <summary>
/// An element of the tree that UI and world share. It has a name, a position relative to its parent, children in their
/// default drawing order, and components that give it behaviour. y points up.
/// </summary>
public sealed partial class Node
{
    private readonly List<Node> _children = [];
    private readonly List<Component> _components = [];
    private Matrix3x2 _world;
    private bool _worldIsStale = true;
    private Vector2 _position;
    private Vector2 _scale = Vector2.One;
    private float _rotation;
    private bool _activeSelf = true;

    public Node(string name = "", Node? parent = null)
    {
        Name = name;
        if (parent != null)
        {
            SetParent(parent, keepWorldPlace: false);
        }
    }

    internal Node(Stage stage, string name)
    {
        Name = name;
        Stage = LastStage = stage;
        IsActive = true;
    }

    public string Name { get; set; }

    public string Tag { get; set; } = "";

    public Node? Parent { get; private set; }

    /// <summary>The node's rectangle if it is a UI element; otherwise null.</summary>
    public UiRect? Rect { get; private set; }

    /// <summary>The stage that the node is on, or null.</summary>
    public Stage? Stage { get; private set; }

    public bool IsDestroyed { get; private set; }

    /// <summary>The node's own switch. See <see cref="IsActive"/> for whether the node is really active.</summary>
    public bool ActiveSelf
    {
        get => _activeSelf;
        set
        {
            if (_activeSelf != value)
            {
                _activeSelf = value;
                RefreshActive();
                Parent?.Rect?.MarkForLayout();
            }
        }
    }

    /// <summary>Whether the node is on a stage and neither it nor a node above it is switched off.</summary>
    public bool IsActive { get; private set; }

    public IReadOnlyList<Node> Children => _children;

    public IReadOnlyList<Component> Components => _components;

    public int SiblingIndex
    {
        get => Parent?._children.IndexOf(this) ?? 0;
        set
        {
            if (Parent is { } parent)
            {
                parent._children.Remove(this);
                parent._children.Insert(Math.Clamp(value, 0, parent._children.Count), this);
                parent.Rect?.MarkForLayout();
                MarkChanged();
            }
        }
    }

    // These lists hold the same items as Children and Components. Use them in loops that run every frame, because
    // iterating over an interface would allocate.
    internal List<Node> ChildList => _children;

    internal List<Component> ComponentList => _components;

    /// <summary>
    /// The stage that the node is on or was last on. Use it in <see cref="Component.OnDisable"/>, where
    /// <see cref="Stage"/> can already be null.
    /// </summary>
    internal Stage? LastStage { get; private set; }

    public void MoveToLast() => SiblingIndex = int.MaxValue;

    public void MoveToFirst() => SiblingIndex = 0;

    /// <summary>Makes the node the last child of another one. A null parent takes it off the stage.</summary>
    public void SetParent(Node? parent, bool keepWorldPlace = true)
    {
        if (IsDestroyed || parent is { IsDestroyed: true })
        {
            throw new InvalidOperationException($"{this} can't move under {parent}: one of them is destroyed.");
        }

        if (parent?.IsUnder(this) == true)
        {
            throw new InvalidOperationException($"{this} can't move under itself.");
        }

        var (position, rotation, scale) = (WorldPosition, WorldRotation, WorldScale);
        MarkChanged();
        var before = Parent;
        Parent?._children.Remove(this);
        Parent = parent;
        parent?._children.Add(this);
        MarkMoved();
        Rect?.Follow();
        if (keepWorldPlace)
        {
            WorldPosition = position;
            WorldRotation = rotation;
            var above = parent?.WorldScale ?? Vector2.One;
            LocalScale = new Vector2(above.X == 0f ? 0f : scale.X / above.X, above.Y == 0f ? 0f : scale.Y / above.Y);
        }

        RefreshActive();
        before?.Rect?.MarkForLayout();
        parent?.Rect?.MarkForLayout();
        MarkChanged();
    }

    public T Add<T>()
        where T : Component, new() => Add(new T());

    public T Add<T>(T component)
        where T : Component
    {
        _components.Add(component);
        if (component is UiRect rect)
        {
            Rect = Rect == null ? rect : throw new InvalidOperationException($"{this} has a rectangle already.");
        }

        component.Attach(this);
        MarkChanged();
        return component;
    }

    public void Remove(Component component)
    {
        if (_components.Remove(component))
        {
            component.Detach();
            Rect = component == Rect ? null : Rect;
            MarkChanged();
        }
    }

    /// <summary>
    /// Switches the node off now and destroys it at the end of the frame. A node that isn't on a stage is destroyed at
    /// once.
    /// </summary>
    public void Destroy()
    {
        if (IsDestroyed)
        {
            return;
        }

        if (Stage == null)
        {
            DestroyNow();
            return;
        }

        Stage.DestroyAtEndOfFrame(this);
        ActiveSelf = false;
    }

    public void DestroyNow()
    {
        if (IsDestroyed)
        {
            return;
        }

        MarkChanged();
        while (_children.Count > 0)
        {
            _children[^1].DestroyNow();
        }

        while (_components.Count > 0)
        {
            Remove(_components[^1]);
        }

        Parent?._children.Remove(this);
        Parent?.Rect?.MarkForLayout();
        Parent = null;
        Stage = null;
        IsActive = false;
        IsDestroyed = true;
    }

    /// <summary>Makes the stage draw again, because what this node shows has changed.</summary>
    public void MarkChanged() => Stage?.MarkChanged();

    public override string ToString() => Parent == null ? Name : $"{Parent}/{Name}";

    /// <summary>Lets the node's components change how the node and everything below it are drawn.</summary>
    internal void ChangeScope(ref DrawScope scope)
    {
        foreach (var component in _components)
        {
            if (component is IDrawScope changes && component.IsRunning)
            {
                changes.Apply(ref scope);
            }
        }
    }

    private void RefreshActive()
    {
        var stage = Parent == null ? (IsStageRoot ? Stage : null) : Parent.Stage;
        var active = _activeSelf && stage != null && (Parent?.IsActive ?? true);
        if (stage == Stage && active == IsActive)
        {
            return;
        }

        MarkChanged();
        var moved = stage != Stage;
        if (moved && IsActive)
        {
            // First stop the components, so that they unregister from the old stage.
            IsActive = false;
            RefreshComponents();
        }

        Stage = stage;
        LastStage = stage ?? LastStage;
        IsActive = active;
        RefreshComponents();
        for (var i = 0; i < _children.Count; i++)
        {
            _children[i].RefreshActive();
        }

        MarkChanged();
    }

    private bool IsStageRoot => Stage?.Root == this;

    private void RefreshComponents()
    {
        for (var i = 0; i < _components.Count; i++)
        {
            _components[i].Refresh();
        }
    }
}
