/*
 * Decodes an AMF3 manifest once, in the constructor, into the entries that GetTemplate searches.
 * Empty bytes, or a manifest without the templates key, leave the list empty instead of throwing.
 */
using System.Text.RegularExpressions;
using Kesh.Core.Amf3;
using Kesh.Runtime;

namespace Kesh.Content.Store;

/// <summary>A manifest: the list of templates with the path and hash of each.</summary>
public sealed partial class ConfigFile
{
    public const string TEMPLATES_KEY = "templates";
    public const string MD5_KEY = "md5";

    private readonly byte[] _bytes;

    public ConfigFile(byte[] bytes, FilePlace place)
    {
        _bytes = bytes;
        if (bytes.Length == 0)
        {
            return;
        }

        var root = Amf.Decode(bytes);
        if (!root.Content.TryGetValue(TEMPLATES_KEY, out var templates))
        {
            return;
        }

        foreach (var (url, entry) in templates.Content)
        {
            var path = url.Split('?')[0];
            // For manifests from outside the package, "_md5" and the 32 characters after it are
            // cut from the path, so the entry's name is "cards" with or without the marker. The
            // url keeps the full key.
            if (place != FilePlace.Internal)
            {
                path = HashMarker().Replace(path, "");
            }

            var hash = entry.GetString(MD5_KEY, "");
            Files.Add(new FileInfo(Path.GetFileNameWithoutExtension(path), url, path, hash, place));
        }
    }

    public List<FileInfo> Files { get; } = [];

    /// <summary>
    /// Names must match in letter case, and the first of several equal names wins.
    /// </summary>
    public FileInfo? GetTemplate(string name) => Files.Find(file => file.Name == name);

    /// <summary>Writes the manifest's original bytes. Later changes to <see cref="Files"/> aren't included.</summary>
    public void Save(string path) => PatientFile.Write(path, _bytes);

    [GeneratedRegex("_md5.{32}")]
    private static partial Regex HashMarker();
}
