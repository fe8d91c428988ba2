namespace Kesh.Client.Foundation.Assets;

/// <summary>Loads authored things, such as a picture, a template or a file's bytes, by kind and path.</summary>
public interface IAssetSource
{
    /// <summary>None when there is no such thing.</summary>
    T? Load<T>(string path)
        where T : class;
}
