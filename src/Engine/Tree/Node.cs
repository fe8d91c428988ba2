using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Ui;

namespace Kesh.Engine.Tree;

/// <summary>
/// A place in the tree that UI and world share: a name, a position relative to its parent, children in drawing
/// order, and components that make it do something. y points up.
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

    /// <summary>The node's rectangle, if it is a piece of UI.</summary>
    public UiRect? Rect { get; private set; }

    /// <summary>The stage that shows this node, or none while its tree is detached.</summary>
    public Stage? Stage { get; private set; }

    public bool IsDestroyed { get; private set; }

    /// <summary>Own switch; see <see cref="IsActive"/> for whether the node is really active.</summary>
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

    /// <summary>On a stage, and no node up to the root is switched off.</summary>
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

    // As lists, so that walking them allocates nothing.
    internal List<Node> ChildList => _children;

    internal List<Component> ComponentList => _components;

    /// <summary>The last stage the node was on: where its components sign off when it leaves.</summary>
    internal Stage? LastStage { get; private set; }

    public void MoveToLast() => SiblingIndex = int.MaxValue;

    public void MoveToFirst() => SiblingIndex = 0;

    /// <summary>Puts the node under another one, as its last child; none takes it off the stage.</summary>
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

    /// <summary>Switches the node off now and destroys it when the frame ends.</summary>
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

    /// <summary>Says that what this node shows changed, so that the stage draws again.</summary>
    public void MarkChanged() => Stage?.MarkChanged();

    public override string ToString() => Parent == null ? Name : $"{Parent}/{Name}";

    /// <summary>What this node changes about how it and everything below is drawn.</summary>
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
            // Leaves the old stage first, so that its components sign off there.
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
