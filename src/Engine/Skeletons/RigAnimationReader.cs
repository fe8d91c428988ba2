/*
 * Turns the JSON of one animation into a RigAnimation. Read goes through the properties once: a
 * few fixed names have their own readers, and every other name is taken for a bone. Names become
 * indexes through Find, which either throws or lets the caller skip the entry. Along the way,
 * ReadCurve and Keys push up the shared time of the last key, which becomes the length if the JSON
 * gives none.
 */
using System.Text.Json.Nodes;
using Kesh.Engine.Clips;

namespace Kesh.Engine.Skeletons;

/// <param name="isStrict">
/// Whether unknown names are errors. They are allowed in inherited animations, which may move parts that this drawing
/// doesn't have.
/// </param>
internal sealed class RigAnimationReader(Dictionary<string, int> bones, Dictionary<string, int> parts, bool isStrict)
{
    /// <summary>
    /// Latest key time that this reader has met, in seconds. Keys of skipped bones and parts don't
    /// count, because their text isn't parsed.
    /// </summary>
    private float _lastKey;

    public RigAnimation Read(JsonObject json)
    {
        var tracks = new List<BoneTrack>();
        ShowTrack[] shows = [];
        OrderKey[] orders = [];
        EventKey[] events = [];
        foreach (var (name, value) in json)
        {
            switch (name)
            {
                // Both are read after the loop, since the default length needs the keys of all
                // tracks. Without this case, they would be looked up as bones.
                case "length" or "loop":
                    break;
                case "show":
                    shows = ReadShows(value as JsonObject ?? throw new FormatException("\"show\" should be { part: keys }"));
                    break;
                case "order":
                    orders = [.. Keys(value).Select(k => new OrderKey(k.Time, ReadOrder(k.Value)))];
                    break;
                case "events":
                    events = [.. Keys(value).Select(k => new EventKey(k.Time, k.Value))];
                    break;
                default:
                    // Null means an unknown bone that may be skipped. A bone that shares its name
                    // with a case above can't be animated.
                    if (Find(bones, name, "bone") is { } bone)
                    {
                        tracks.Add(ReadBone(bone, name, value as JsonObject));
                    }

                    break;
            }
        }

        return new RigAnimation
        {
            Length = json["length"]?.GetValue<float>() ?? _lastKey,
            IsLoop = json["loop"]?.GetValue<bool>() ?? false,
            Bones = [.. tracks],
            Shows = shows,
            Orders = orders,
            Events = events,
        };
    }

    private BoneTrack ReadBone(int bone, string name, JsonObject? json)
    {
        Curve? turn = null, move = null, size = null, alpha = null;
        foreach (var (kind, value) in json ?? throw new FormatException($"bone \"{name}\" should be {{ \"turn\": … }}"))
        {
            try
            {
                _ = kind switch
                {
                    "turn" => turn = ReadCurve(value, 1),
                    "move" => move = ReadCurve(value, 2),
                    "size" => size = ReadCurve(value, 2),
                    "alpha" => alpha = ReadCurve(value, 1),
                    _ => throw new FormatException("only turn, move, size and alpha have keys"),
                };
            }
            catch (FormatException error)
            {
                // Puts the place in front of the message, such as "armL.spin: only turn, move,
                // size and alpha have keys".
                throw new FormatException($"{name}.{kind}: {error.Message}", error);
            }
        }

        return new BoneTrack(bone, turn, move, size, alpha);
    }

    private Curve ReadCurve(JsonNode? text, int width)
    {
        var curve = Curve.Parse(text?.GetValue<string>() ?? "", width);
        _lastKey = Math.Max(_lastKey, curve.Length);
        return curve;
    }

    private ShowTrack[] ReadShows(JsonObject json)
    {
        var tracks = new List<ShowTrack>();
        foreach (var (name, value) in json)
        {
            if (Find(parts, name, "part") is { } part)
            {
                tracks.Add(new ShowTrack(part, [.. Keys(value).Select(k => new ShowKey(k.Time, k.Value switch
                {
                    "on" => true,
                    "off" => false,
                    _ => throw new FormatException($"show.{name}: \"{k.Value}\" should be on or off"),
                }))]));
            }
        }

        return [.. tracks];
    }

    /// <summary>
    /// Reads the drawing order at one keyframe. The text lists all differences from the rest pose:
    /// <c>armL&gt;head,legL&lt;body</c> draws the arm in front of the head and the leg behind the body.
    /// </summary>
    private int[] ReadOrder(string text)
    {
        // Starts from the rest order, in which each part's index is its position, so the indexes
        // must run from 0 to the count minus 1.
        var order = Enumerable.Range(0, parts.Count).ToList();
        foreach (var move in text.Split(',', StringSplitOptions.RemoveEmptyEntries))
        {
            var sign = move.IndexOfAny(['>', '<']);
            // Rejects a missing sign (-1) and a missing first name (0).
            if (sign <= 0)
            {
                throw new FormatException($"order: \"{move}\" should read part>part (in front of) or part<part (behind)");
            }

            // A part can't be placed relative to itself: once removed, it would no longer be
            // found.
            if (Find(parts, move[..sign], "part") is { } part && Find(parts, move[(sign + 1)..], "part") is { } other
                && part != other)
            {
                order.Remove(part);
                // Looks up the other part after the removal, which may have shifted it. With body
                // 0, head 1 and armL 2, "body>armL" leaves 1, 2 and inserts at 1 + 1, giving 1, 2,
                // 0; "body<armL" gives 1, 0, 2. Later moves work on this result, so their order
                // matters.
                order.Insert(order.IndexOf(other) + (move[sign] == '>' ? 1 : 0), part);
            }
        }

        return [.. order];
    }

    private List<(float Time, string Value)> Keys(JsonNode? text)
    {
        var keys = KeyText.Split(text?.GetValue<string>() ?? "");
        if (keys.Count > 0)
        {
            // Takes the last key for the latest, which relies on keys in ascending time.
            _lastKey = Math.Max(_lastKey, keys[^1].Time);
        }

        return keys;
    }

    private int? Find(Dictionary<string, int> names, string name, string kind)
    {
        if (names.TryGetValue(name, out var index))
        {
            return index;
        }

        return isStrict ? throw new FormatException($"no {kind} is called \"{name}\"") : null;
    }
}
