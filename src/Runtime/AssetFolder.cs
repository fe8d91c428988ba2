namespace Kesh.Runtime;

/// <summary>
/// Finds the assets folder: beside the program, or in the source tree that the program was built from.
/// </summary>
public static class AssetFolder
{
    public static string Root { get; } = Find();

    /// <summary>Returns the full path of a file or folder in the asset folder.</summary>
    public static string Path(params ReadOnlySpan<string> parts) => System.IO.Path.Combine([Root, .. parts]);

    private static string Find()
    {
        for (var folder = new DirectoryInfo(AppContext.BaseDirectory); folder != null; folder = folder.Parent)
        {
            var assets = System.IO.Path.Combine(folder.FullName, "assets");
            if (Directory.Exists(assets))
            {
                return assets;
            }
        }

        return System.IO.Path.Combine(AppContext.BaseDirectory, "assets");
    }
}
