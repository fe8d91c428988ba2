using Kesh.Runtime;

namespace Kesh.Content.Store;

/// <summary>Where a template's bytes come from: the game's package, an earlier download or the server.</summary>
public enum FilePlace
{
    None = 0,
    Internal = 1,
    External = 2,
    Remote = 3,
}

/// <summary>An entry of a manifest: one template.</summary>
public sealed class FileInfo(string name, string url, string path, string hash, FilePlace place)
{
    public string Name { get; } = name;

    /// <summary>
    /// The template's key in the manifest: its address relative to the content's address. It may have a query part.
    /// </summary>
    public string Url { get; } = url;

    public string Path { get; } = path;

    /// <summary>MD5 hash of the file, in lower-case hexadecimal digits.</summary>
    public string Hash { get; set; } = hash;

    public FilePlace Place { get; set; } = place;

    /// <summary>The bytes of the file, or null if they aren't in memory.</summary>
    public byte[]? FileBinary { get; set; }

    public bool IsInternal => Place == FilePlace.Internal;

    /// <summary>
    /// Returns the path of the file in a folder, or null if it would be outside. Manifests are outside input and can't
    /// be trusted.
    /// </summary>
    public string? GetFullPath(string folder) => FolderPath.Find(folder, Path);

    public override string ToString() => $"Path {Path}, Name {Name}, Url {Url}, Hash {Hash}";
}
