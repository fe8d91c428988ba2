/*
 * Takes a node from the pool and restarts its effect through FxCacheObserver, which switches the
 * node off when the effect ends.
 */
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;

namespace Kesh.Client.Foundation.Pools;

/// <summary>Takes effects from a pool and starts them.</summary>
public static class FxPoolExt
{
    public static Node GetFx(this SharedPool pool, Template template) => pool.GetFxObserver(template).Node;

    public static FxCacheObserver GetFxObserver(this SharedPool pool, Template template)
    {
        var observer = pool.Get(template).GetOrAdd<FxCacheObserver>();
        // A reused instance still has the WaitTime of -1 from its last release, so without this it
        // would never end by itself.
        observer.Init();
        return observer;
    }
}
