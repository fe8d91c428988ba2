using Kesh.Runtime;

namespace Kesh.Content.Store;

/// <summary>Where a template's bytes come from.</summary>
public enum FilePlace
{
    None = 0,
    Internal = 1,
    External = 2,
    Remote = 3,
}

/// <summary>One template in a manifest.</summary>
public sealed class FileInfo(string name, string url, string path, string hash, FilePlace place)
{
    public string Name { get; } = name;

    /// <summary>The manifest's key as given, with its query part.</summary>
    public string Url { get; } = url;

    public string Path { get; } = path;

    /// <summary>The MD5 of the file in small hexadecimal letters.</summary>
    public string Hash { get; set; } = hash;

    public FilePlace Place { get; set; } = place;

    /// <summary>The bytes, once they were read or downloaded.</summary>
    public byte[]? FileBinary { get; set; }

    public bool IsInternal => Place == FilePlace.Internal;

    /// <summary>The file in that folder. Manifests come from outside: a path that leads out of the folder has none.</summary>
    public string? GetFullPath(string folder) => FolderPath.Find(folder, Path);

    public override string ToString() => $"Path {Path}, Name {Name}, Url {Url}, Hash {Hash}";
}
