using Kesh.Content;

namespace Kesh.Client.App.Startup;

/// <summary>
/// An object of the process that keeps a reference to the content. Whoever lives shorter takes the content through the
/// constructor.
/// </summary>
public interface IStorageUser
{
    /// <summary>After every load of the content.</summary>
    void SetStorage(Storage storage);
}
