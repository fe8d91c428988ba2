namespace Kesh.Client.Foundation.Assets;

/// <summary>Loads pictures, templates, the bytes of files and other assets by their path.</summary>
public interface IAssetSource
{
    /// <summary>Returns null if it finds no such asset.</summary>
    T? Load<T>(string path)
        where T : class;
}
