using Kesh.Client.Foundation.Pools;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.View;

/// <summary>
/// A visual effect on a unit. It can have several owners. When one of them removes it, it stays for the others.
/// </summary>
public sealed class FxInstance
{
    private readonly Action<Node> _onOver;

    public FxInstance() => _onOver = _ => IsOver = true;

    public Template Template { get; internal set; } = null!;

    public List<object> Owners { get; } = [];

    public FxCacheObserver Fx { get; private set; } = null!;

    /// <summary>Whether the effect has returned to the pool by itself. Another unit may already be using it.</summary>
    public bool IsOver { get; private set; }

    /// <summary>Whether the effect belongs to the unit's head, which is at another height for each unit.</summary>
    public bool IsAtHead { get; internal set; }

    /// <summary>Time left in seconds; -1 if the effect stays until it is removed.</summary>
    public float Timer { get; internal set; }

    internal void Show(FxCacheObserver fx)
    {
        Fx = fx;
        IsOver = false;
        fx.SetOnDisableAction(_onOver);
    }
}
