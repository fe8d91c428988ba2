using System.Text.Json;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Foundation.Debugging;

/// <summary>
/// Named values for developers, such as the window on top. This class reads them from the log, to which
/// <see cref="Log.Watch"/> writes them.
/// </summary>
public static class WatchValues
{
    private static IDisposable? _listening;

    /// <summary>All values by name. They are never removed.</summary>
    public static Dictionary<string, ReactiveProperty<string>> All { get; } = [];

    /// <summary>Starts to read the values from the log.</summary>
    internal static void Start(MainThread main)
    {
        _listening?.Dispose();
        _listening = Log.AddSink((_, line) =>
        {
            if (line.Contains(Log.WatchMark, StringComparison.Ordinal))
            {
                main.InvokeAsync(() => OnLogMessageReceived(line));
            }
        });
    }

    internal static void OnLogMessageReceived(string line)
    {
        var at = line.IndexOf(Log.WatchMark, StringComparison.Ordinal);
        if (at < 0 || ReadName(line[(at + Log.WatchMark.Length)..]) is not { } name)
        {
            return;
        }

        var start = line.IndexOf($"{name} : ", StringComparison.Ordinal) + name.Length + 3;
        var end = line.IndexOf("\n" + Log.WatchMark, StringComparison.Ordinal);
        var value = start >= name.Length + 3 && end > start ? line[start..end] : "";
        if (All.TryGetValue(name, out var watched))
        {
            watched.Value = value;
        }
        else
        {
            All[name] = new ReactiveProperty<string>(value);
        }
    }

    /// <summary>Reads the name of a watched value. Returns null if the text doesn't describe one.</summary>
    private static string? ReadName(string json)
    {
        try
        {
            using var document = JsonDocument.Parse(json);
            var root = document.RootElement;
            return root.ValueKind == JsonValueKind.Object
                && root.TryGetProperty("cmd", out var cmd) && cmd.ValueKind == JsonValueKind.String && cmd.GetString() == "Watch"
                && root.TryGetProperty("name", out var name) && name.ValueKind == JsonValueKind.String
                ? name.GetString()
                : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }
}
