using System.Text.Json;
using System.Text.Json.Nodes;

namespace Kesh.Engine.Clips;

/// <summary>
/// How properties of a node and of those below it change over time. It plays nothing by itself: bind it to a node and
/// sample it at any time. Values are the node's own: y points up and degrees turn counter-clockwise.
/// </summary>
/// <example>
/// <code>
/// { "length": 1, "loop": false,
///   "tracks": { "": { "scale": "0:0.5 1:1~back" }, "Cells/Top": { "position": "0:0,3 1:0,0", "active": "0:1" } },
///   "events": "0.3:ShowNexuses 1:Finish=duel" }
/// </code>
/// </example>
public sealed class Clip
{
    private Clip(string name, float length, bool isLoop, ClipTrack[] tracks, ClipEvent[] events)
    {
        Name = name;
        Length = length;
        IsLoop = isLoop;
        Tracks = tracks;
        Events = events;
    }

    public string Name { get; }

    public float Length { get; }

    public bool IsLoop { get; }

    public IReadOnlyList<ClipTrack> Tracks { get; }

    /// <summary>In order of time.</summary>
    public IReadOnlyList<ClipEvent> Events { get; }

    /// <exception cref="FormatException">Says what is wrong.</exception>
    public static Clip Parse(string name, string json)
    {
        try
        {
            return Read(name, AuthoredJson.Parse(json));
        }
        catch (Exception error) when (error is JsonException or InvalidOperationException)
        {
            throw new FormatException(error.Message, error);
        }
    }

    internal static Clip Read(string name, JsonObject json)
    {
        var tracks = new List<ClipTrack>();
        foreach (var (path, properties) in json["tracks"] as JsonObject ?? [])
        {
            foreach (var (property, keys) in properties as JsonObject ?? throw new FormatException($"\"{path}\" should be {{ … }}"))
            {
                try
                {
                    var width = ClipProperty.Find(property).Width;
                    tracks.Add(new ClipTrack(path, property, Curve.Parse(keys?.GetValue<string>() ?? "", width)));
                }
                catch (FormatException error)
                {
                    throw new FormatException($"{path}.{property}: {error.Message}", error);
                }
            }
        }

        var events = KeyText.Split(json["events"]?.GetValue<string>() ?? "").Select(ClipEvent.From).ToArray();
        var last = tracks.Select(t => t.Curve.Length).Concat(events.Select(e => e.Time)).DefaultIfEmpty().Max();
        return new Clip(
            name,
            json["length"]?.GetValue<float>() ?? last,
            json["loop"]?.GetValue<bool>() ?? false,
            [.. tracks],
            events);
    }
}

/// <param name="Path">Names from the bound node down to the one that changes; empty for itself.</param>
public sealed record ClipTrack(string Path, string Property, Curve Curve);
