namespace Kesh.Client.Foundation.Assets;

/// <summary>Loads assets by type and path, such as pictures, templates or the bytes of a file.</summary>
public interface IAssetSource
{
    /// <summary>Returns null if there is no such asset.</summary>
    T? Load<T>(string path)
        where T : class;
}
