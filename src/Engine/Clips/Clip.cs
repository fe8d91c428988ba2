using System.Text.Json.Nodes;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Clips;

/// <summary>
/// An animation of a node and the nodes below it: the values of their properties over time. A clip doesn't play by
/// itself: bind it to a node with <see cref="BoundClip"/> and sample it at any time. Positions are relative to the
/// parent node or, for UI elements, to their anchors. Y points up, and rotations are in degrees counter-clockwise.
/// </summary>
/// <example>
/// <code>
/// { "length": 1, "loop": false,
///   "tracks": { "": { "scale": "0:0.5~back 1:1" }, "Cells/Top": { "position": "0:0,3 1:0,0", "active": "0:1" } },
///   "events": "0.3:ShowNexuses 1:Finish=duel" }
/// </code>
/// </example>
public sealed class Clip
{
    /// <param name="name">Name for log messages.</param>
    /// <param name="length">Length in seconds. Null makes the clip end with its last key or event.</param>
    /// <param name="isLoop">Whether the clip starts again after its end.</param>
    /// <param name="tracks">The changes over time. Create them with <see cref="Track"/>.</param>
    /// <param name="events">Events in order of time.</param>
    public Clip(string name, float? length, bool isLoop, IReadOnlyList<ClipTrack> tracks, IReadOnlyList<ClipEvent> events)
    {
        Name = name;
        Length = length ?? tracks.Select(t => Math.Max(t.Curve.Length, t.WideCurve?.Length ?? 0f)).Concat(events.Select(e => e.Time)).DefaultIfEmpty().Max();
        IsLoop = isLoop;
        Tracks = tracks;
        Events = events;
    }

    public string Name { get; }

    public float Length { get; }

    public bool IsLoop { get; }

    public IReadOnlyList<ClipTrack> Tracks { get; }

    /// <summary>Events in order of time.</summary>
    public IReadOnlyList<ClipEvent> Events { get; }

    /// <param name="wideKeys">Keys for wide windows; null if they are the same.</param>
    /// <exception cref="FormatException">
    /// The property doesn't exist, or the keys are invalid. The message says why.
    /// </exception>
    public static ClipTrack Track(string path, string property, string keys, string? wideKeys = null)
    {
        var width = ClipProperty.Find(property).Width;
        return new ClipTrack(path, property, Curve.Parse(keys, width), wideKeys == null ? null : Curve.Parse(wideKeys, width));
    }

    /// <summary>Whether the node has the property, so that a track can change it.</summary>
    public static bool CanChange(Node node, string property) => ClipProperty.Find(property).Bind(node) != null;

    /// <exception cref="FormatException">The text is invalid. The message says why.</exception>
    public static Clip Parse(string name, string json) => AuthoredJson.Read(json, root => Read(name, root));

    internal static Clip Read(string name, JsonObject json)
    {
        var tracks = new List<ClipTrack>();
        foreach (var (path, properties) in json["tracks"] as JsonObject ?? [])
        {
            foreach (var (property, keys) in properties as JsonObject ?? throw new FormatException($"\"{path}\" should be {{ … }}"))
            {
                try
                {
                    tracks.Add(Track(path, property, keys?.GetValue<string>() ?? ""));
                }
                catch (FormatException error)
                {
                    throw new FormatException($"{path}.{property}: {error.Message}", error);
                }
            }
        }

        var events = KeyText.Split(json["events"]?.GetValue<string>() ?? "").Select(ClipEvent.From).ToArray();
        return new Clip(name, json["length"]?.GetValue<float>(), json["loop"]?.GetValue<bool>() ?? false, tracks, events);
    }
}

/// <param name="Path">
/// Path of the node that changes, which <see cref="BoundClip"/> looks up; empty for the bound node itself.
/// </param>
/// <param name="WideCurve">The values in wide windows; null if they are the same.</param>
public sealed record ClipTrack(string Path, string Property, Curve Curve, Curve? WideCurve = null);
