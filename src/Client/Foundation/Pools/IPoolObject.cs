namespace Kesh.Client.Foundation.Pools;

/// <summary>
/// A component of a pooled instance that is notified once, when the instance is created. Later uses aren't reported.
/// </summary>
public interface IPoolObject
{
    void OnActivate();
}
