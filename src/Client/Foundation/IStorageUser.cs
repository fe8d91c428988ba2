using Kesh.Content;

namespace Kesh.Client.Foundation;

/// <summary>
/// A service that needs the content and exists as long as the process. Services of a login or a scene get the content
/// through the constructor instead.
/// </summary>
public interface IStorageUser
{
    /// <summary>Called after each load of the content.</summary>
    void SetStorage(Storage storage);
}
