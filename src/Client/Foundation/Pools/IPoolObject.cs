namespace Kesh.Client.Foundation.Pools;

/// <summary>
/// A component that is notified once, when a <see cref="SharedPool"/> creates the instance that contains it. If an
/// instance contains several such components, only the first one is notified.
/// </summary>
public interface IPoolObject
{
    void OnActivate();
}
