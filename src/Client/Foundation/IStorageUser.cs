using Kesh.Content;

namespace Kesh.Client.Foundation;

/// <summary>
/// An object of the process that keeps a reference to the content. Whoever lives shorter takes the content through the
/// constructor.
/// </summary>
public interface IStorageUser
{
    /// <summary>After every load of the content.</summary>
    void SetStorage(Storage storage);
}
