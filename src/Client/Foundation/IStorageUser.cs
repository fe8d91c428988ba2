using Kesh.Content;

namespace Kesh.Client.Foundation;

/// <summary>
/// A service of the process that needs the content. Services of a login or a scene get it through the constructor
/// instead.
/// </summary>
public interface IStorageUser
{
    /// <summary>Called after each load of the content.</summary>
    void SetStorage(Storage storage);
}
