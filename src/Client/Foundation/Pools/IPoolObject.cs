namespace Kesh.Client.Foundation.Pools;

/// <summary>A component that wants to know when its pooled instance was made. It isn't told of later uses.</summary>
public interface IPoolObject
{
    void OnActivate();
}
