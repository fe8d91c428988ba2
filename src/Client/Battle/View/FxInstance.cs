using Kesh.Client.Foundation.Pools;
using Kesh.Engine.Scenes;

namespace Kesh.Client.Battle.View;

/// <summary>An effect on a unit, with everybody who wants it there.</summary>
public sealed class FxInstance
{
    public Template Template { get; internal set; } = null!;

    public List<object> Owners { get; } = [];

    public FxCacheObserver Fx { get; internal set; } = null!;

    /// <summary>Seconds left; −1 until it is removed.</summary>
    public float Timer { get; internal set; }
}
