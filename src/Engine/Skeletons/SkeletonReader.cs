/*
 * Turns the JSON description of a skeleton into a SkeletonData in two stages. Load first resolves
 * the "like" references between files and between animations, working only on JSON trees. ReadRig
 * then sees one complete description and converts names to array indices. AddFigures drives both
 * and calls itself for the members of a group, passing down position, scale and delay. Groups and
 * inheritance share one depth count, and InFile wraps the work on a file so that an error carries
 * a path.
 */
using System.Numerics;
using System.Text.Json;
using System.Text.Json.Nodes;
using Kesh.Engine.Clips;

namespace Kesh.Engine.Skeletons;

/// <summary>Reads <c>NAME.skel.json</c>, which describes a figure or a group of figures.</summary>
/// <remarks>
/// A figure has bones, parts and animations of its own, or it is "like" another figure, with some changes. An animation
/// can also be "like" another one, which must be inherited or defined before it. Animations whose names start with an
/// underscore can only be inherited. A group consists of figures from other files. If the group names a drawing, its
/// figures use that drawing instead of their own.
/// </remarks>
/// <param name="readText">Returns the text of the file with this path.</param>
public sealed class SkeletonReader(Func<string, string> readText)
{
    /// <summary>
    /// Limits group nesting and "like" references together. The first file has depth 0, so a chain
    /// of nine files loads and a tenth is refused, which also stops a file that leads back to
    /// itself.
    /// </summary>
    private const int DeepestChain = 8;

    /// <exception cref="FormatException">
    /// A file is invalid. The message says why and names the file, or one that inherits from it.
    /// </exception>
    public SkeletonData Read(string path)
    {
        var figures = new List<Figure>();
        // The order of the list matters later: the pose lists the figures' parts from back to
        // front in this order, and the player raises the events of the first figure only.
        AddFigures(path, null, Vector2.Zero, 1f, 0f, figures, 0);
        return new SkeletonData(path, [.. figures]);
    }

    /// <param name="art">Drawing to use instead of the one that the file names, or null.</param>
    private void AddFigures(string path, string? art, Vector2 at, float scale, float delay, List<Figure> figures, int depth)
    {
        InFile(path, () =>
        {
            var (json, own) = Load(path, depth);
            art ??= json["art"]?.GetValue<string>();
            if (json["figures"] is not JsonArray group)
            {
                figures.Add(new Figure(ReadRig(path, art, json, own), at, scale, delay));
                return;
            }

            foreach (var member in group)
            {
                var figure = member as JsonObject ?? throw new FormatException("a figure should read { \"of\": … }");
                // The offset is scaled by the group, but not by the member's own scale. In a group
                // at (100, 0) with scale 0.5, a member at [40, 0] with scale 2 ends up at (120, 0)
                // with scale 1.
                AddFigures(
                    Beside(path, Text(figure["of"], "of")),
                    art,
                    at + (scale * Point(figure["at"], Vector2.Zero)),
                    scale * Number(figure["scale"], 1f),
                    delay + Number(figure["delay"], 0f),
                    figures,
                    depth + 1);
            }
        });
    }

    /// <summary>
    /// Wrong kinds of JSON values are reported too, since GetValue and AsObject throw
    /// InvalidOperationException for them. A SkeletonFormatException passes through unchanged, so
    /// with nested calls the innermost file is the one named.
    /// </summary>
    private static void InFile(string path, Action read)
    {
        try
        {
            read();
        }
        catch (Exception error) when (error is JsonException or InvalidOperationException or IOException
                                          or ArgumentException or UnauthorizedAccessException
                                          || (error is FormatException && error is not SkeletonFormatException))
        {
            throw new SkeletonFormatException($"{path}: {error.Message}", error);
        }
    }

    /// <summary>
    /// Reads a file and everything it inherits. "Own" contains the names of the animations that this file defines
    /// without "like".
    /// </summary>
    private (JsonObject Json, HashSet<string> Own) Load(string path, int depth)
    {
        if (depth > DeepestChain)
        {
            throw new FormatException("refers to itself");
        }

        var json = AuthoredJson.Parse(readText(path));
        // Must be collected before the animations are merged below, because merging removes "like"
        // and the difference would be lost.
        var own = (json["animations"] as JsonObject)?.Where(p => p.Value?["like"] == null).Select(p => p.Key).ToHashSet() ?? [];
        if (json["like"] is not { } like)
        {
            // The path of the drawing is relative to the file that names it, even if a file in another folder inherits
            // it.
            if (json["art"] is { } art)
            {
                json["art"] = Beside(path, Text(art, "art"));
            }

            if (json["animations"] is { } animations)
            {
                // Merging into an empty object resolves references within this file. Entries are
                // handled in order, so "run" can be like "walk" only if "walk" comes first.
                json["animations"] = MergeAnimations([], animations);
            }

            return (json, own);
        }

        var model = Beside(path, Text(like, "like"));
        JsonObject result = null!;
        // The model's own set is dropped, because animations that are merely inherited don't count
        // as this file's own.
        InFile(model, () => (result, _) = Load(model, depth + 1));
        foreach (var (name, value) in json)
        {
            switch (name)
            {
                case "like":
                    break;
                case "art":
                    result[name] = Beside(path, Text(value, name));
                    break;
                case "bones":
                    Merge(Child(result, name), value, (old, change) => Merge(old, change, null));
                    break;
                case "animations":
                    MergeAnimations(Child(result, name), value);
                    break;
                default:
                    // Other entries, such as "parts", replace the inherited value as a whole. The
                    // copy is needed because a JsonNode can have only one parent.
                    result[name] = value?.DeepClone();
                    break;
            }
        }

        return (result, own);
    }

    private static JsonObject Child(JsonObject parent, string name)
    {
        if (parent[name] is not JsonObject child)
        {
            parent[name] = child = [];
        }

        return child;
    }

    private static JsonObject MergeAnimations(JsonObject target, JsonNode? changes)
    {
        foreach (var (name, value) in changes as JsonObject ?? throw new FormatException("expected { name: … }"))
        {
            var animation = value?.DeepClone();
            if (animation?["like"] is { } like)
            {
                // The model is looked up before the entry is overwritten, so in an inheriting file
                // "walk" can be like "walk" and change the inherited one.
                var model = target[Text(like, "like")]
                    ?? throw new FormatException($"animation \"{name}\" is like \"{like}\", which isn't known there");
                animation.AsObject().Remove("like");
                var result = model.DeepClone().AsObject();
                Merge(result, animation, (old, change) => Merge(old, change, null));
                animation = result;
            }

            target[name] = animation;
        }

        return target;
    }

    /// <summary>
    /// Objects on both sides go to "within", if given, instead of being replaced. When that merges
    /// them in turn, { a: { x: 1, y: 2 } } changed by { a: { y: 3 } } gives { a: { x: 1, y: 3 } };
    /// without it, a becomes { y: 3 }. A null in the changes overwrites the old value.
    /// </summary>
    private static void Merge(JsonObject target, JsonNode? changes, Action<JsonObject, JsonNode>? within)
    {
        foreach (var (name, value) in changes as JsonObject ?? throw new FormatException("expected { name: … }"))
        {
            if (within != null && target[name] is JsonObject old && value is JsonObject)
            {
                within(old, value);
            }
            else
            {
                target[name] = value?.DeepClone();
            }
        }
    }

    private static Rig ReadRig(string path, string? art, JsonObject json, HashSet<string> own)
    {
        var bones = ReadBones(json["bones"] as JsonObject ?? throw new FormatException("has no \"bones\""));
        var boneIndex = new Dictionary<string, int>();
        for (var i = 0; i < bones.Length; i++)
        {
            boneIndex[bones[i].Name] = i;
        }

        var parts = (json["parts"] as JsonArray ?? throw new FormatException("has no \"parts\""))
            .Select(p => ReadPart(Text(p, "parts"), boneIndex)).ToArray();
        var partIndex = new Dictionary<string, int>();
        for (var i = 0; i < parts.Length; i++)
        {
            if (!partIndex.TryAdd(parts[i].Name, i))
            {
                throw new FormatException($"part \"{parts[i].Name}\" stands twice in \"parts\"");
            }
        }

        var animations = new Dictionary<string, RigAnimation>();
        foreach (var (name, value) in json["animations"] as JsonObject ?? [])
        {
            if (name.StartsWith('_'))
            {
                continue;
            }

            var text = value as JsonObject ?? throw new FormatException($"animation \"{name}\" should be {{ … }}");
            try
            {
                animations[name] = new RigAnimationReader(boneIndex, partIndex, own.Contains(name)).Read(text);
            }
            catch (FormatException error)
            {
                throw new FormatException($"animation \"{name}\": {error.Message}", error);
            }
        }

        return new Rig
        {
            Path = path,
            ArtPath = art ?? throw new FormatException("has no \"art\""),
            Scale = Number(json["scale"], 1f),
            Origin = Point(json["origin"], Vector2.Zero),
            Bones = bones,
            Parts = parts,
            Animations = animations,
        };
    }

    /// <summary>
    /// Puts parents before their children, which the pose relies on when it places the bones in a
    /// single pass. If hand hangs on arm and arm on body, and they are written in that order, three
    /// rounds give body 0, arm 1, hand 2.
    /// </summary>
    private static Bone[] ReadBones(JsonObject json)
    {
        var sorted = new List<Bone>();
        while (sorted.Count < json.Count)
        {
            var before = sorted.Count;
            foreach (var (name, value) in json)
            {
                var parent = value?["parent"]?.GetValue<string>();
                var at = parent == null ? -1 : sorted.FindIndex(b => b.Name == parent);
                if ((parent == null || at >= 0) && !sorted.Exists(b => b.Name == name))
                {
                    // The position is required. It is in the drawing's coordinates, not relative
                    // to the parent, since a bone at rest adds no offset.
                    sorted.Add(new Bone(name, at, Point(value?["at"], null)));
                }
            }

            // A round without progress means that the remaining bones hang on each other or on an
            // unknown name. Without this check the loop would never end.
            if (sorted.Count == before)
            {
                var lost = json.First(b => !sorted.Exists(s => s.Name == b.Key));
                throw new FormatException($"bone \"{lost.Key}\" hangs on \"{lost.Value?["parent"]}\", which hangs nowhere");
            }
        }

        return [.. sorted];
    }

    /// <summary>
    /// A final minus hides the part until an animation shows it. "arm" is a part on the bone of the
    /// same name, as a single name is both first and last; "glove:hand-" is a hidden glove on the
    /// bone hand.
    /// </summary>
    private static Part ReadPart(string text, Dictionary<string, int> bones)
    {
        var isShown = !text.EndsWith('-');
        var names = (isShown ? text : text[..^1]).Split(':');
        return bones.TryGetValue(names[^1], out var bone)
            ? new Part(names[0], bone, isShown)
            : throw new FormatException($"part \"{text}\": no bone is called \"{names[^1]}\"; write \"{names[0]}:BONE\"");
    }

    /// <summary>
    /// Turns "orc.png", named in "units/orc.skel.json", into "units/orc.png".
    /// </summary>
    private static string Beside(string path, string name)
    {
        var folder = Path.GetDirectoryName(path);
        return string.IsNullOrEmpty(folder) ? name : Path.Combine(folder, name).Replace('\\', '/');
    }

    private static string Text(JsonNode? node, string what) =>
        node?.GetValue<string>() ?? throw new FormatException($"has no \"{what}\"");

    private static float Number(JsonNode? node, float otherwise) => node?.GetValue<float>() ?? otherwise;

    /// <summary>
    /// If "otherwise" is null, the place is required. A null inside the pair counts as 0, so [3,
    /// null] is (3, 0).
    /// </summary>
    private static Vector2 Point(JsonNode? node, Vector2? otherwise) => node switch
    {
        JsonArray { Count: 2 } pair => new Vector2(Number(pair[0], 0f), Number(pair[1], 0f)),
        null when otherwise is { } value => value,
        _ => throw new FormatException("a place should read [x, y]"),
    };

    /// <summary>
    /// An error that already names the broken file. Files that refer to that file don't add their own names.
    /// </summary>
    private sealed class SkeletonFormatException(string message, Exception inner) : FormatException(message, inner);
}
