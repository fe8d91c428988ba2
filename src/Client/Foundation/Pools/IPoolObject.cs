namespace Kesh.Client.Foundation.Pools;

/// <summary>
/// A component that is notified once, when a <see cref="SharedPool"/> creates its instance. If an instance has several
/// such components, only the first one is notified.
/// </summary>
public interface IPoolObject
{
    void OnActivate();
}
