using Kesh.Client.Foundation.Pools;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.View;

/// <summary>An effect on a unit, with everybody who wants it there.</summary>
public sealed class FxInstance
{
    private readonly Action<Node> _onOver;

    public FxInstance() => _onOver = _ => IsOver = true;

    public Template Template { get; internal set; } = null!;

    public List<object> Owners { get; } = [];

    public FxCacheObserver Fx { get; private set; } = null!;

    /// <summary>It went back to the pool by itself, and may already shine for somebody else.</summary>
    public bool IsOver { get; private set; }

    /// <summary>Seconds left; −1 until it is removed.</summary>
    public float Timer { get; internal set; }

    internal void Show(FxCacheObserver fx)
    {
        Fx = fx;
        IsOver = false;
        fx.SetOnDisableAction(_onOver);
    }
}
