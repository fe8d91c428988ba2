using System.Text.Json;
using System.Xml;
using Kesh.Runtime;

namespace Kesh.Engine;

/// <summary>
/// Loads files by path, each only once. If a file is missing or broken, the library logs an error and returns a
/// placeholder.
/// </summary>
/// <param name="kind">What log messages call the loaded objects, such as "skeleton".</param>
/// <param name="load">
/// Loads a file. If the file's content is invalid, it must throw a <see cref="FormatException"/>,
/// <see cref="JsonException"/> or <see cref="XmlException"/>.
/// </param>
/// <param name="makeStandIn">Creates the placeholder for a file that can't be loaded.</param>
public sealed class Library<T>(string kind, Func<string, T> load, Func<string, T> makeStandIn)
    where T : class
{
    private readonly Dictionary<string, T> _known = [];

    public T Get(string path)
    {
        if (!_known.TryGetValue(path, out var item))
        {
            item = Load(path);
            _known.Add(path, item);
        }

        return item;
    }

    private T Load(string path)
    {
        try
        {
            return load(path);
        }
        catch (Exception error) when (error is FormatException or IOException or UnauthorizedAccessException
                                          or JsonException or XmlException)
        {
            // Add the path unless the error already contains it. The error may name only another file, which this one
            // refers to.
            var place = error.Message.Contains(path, StringComparison.Ordinal) ? "" : $" {path}";
            Log.Error($"#app# Can't load the {kind}{place}: {error.Message}");
            return makeStandIn(path);
        }
    }
}
