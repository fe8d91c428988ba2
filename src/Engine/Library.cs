using System.Text.Json;
using System.Xml;
using Kesh.Runtime;

namespace Kesh.Engine;

/// <summary>Authored things by path, each loaded once. A broken or missing one is one log line and a stand-in.</summary>
/// <param name="kind">What the log calls them.</param>
/// <param name="load">Reads one; what goes wrong with the file is thrown.</param>
/// <param name="makeStandIn">Made in place of one that can't be loaded.</param>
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
            // Files that name other files say themselves which one is wrong.
            var place = error.Message.Contains(path, StringComparison.Ordinal) ? "" : $" {path}";
            Log.Error($"#app# Can't load the {kind}{place}: {error.Message}");
            return makeStandIn(path);
        }
    }
}
