using System.Numerics;
using System.Text.Json.Nodes;
using Kesh.Engine.Clips;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Particles;

/// <summary>
/// Describes a particle effect: how many particles there are, and how they start, move and fade. Distances and sizes
/// are in hundredths of a world unit or, on a canvas, in canvas units. Durations are in seconds. Angles are in degrees
/// counter-clockwise from the right. If a value is a range, each particle gets a random value from it.
/// </summary>
/// <example>
/// <code>
/// { "picture": "effects/spark", "length": 0.6, "loop": false, "burst": 12, "rate": 0, "life": [0.3, 0.5],
///   "area": [20, 0], "angle": [45, 135], "speed": [100, 200], "gravity": [0, -400], "drag": 1,
///   "size": [10, 20], "turn": [0, 360], "spin": [-90, 90], "colors": ["#ffcc00", "#ff6600"],
///   "grow": "0:1~linear 1:0", "alpha": "0:1 0.7:1 1:0" }
/// </code>
/// The times of "grow" and "alpha" are shares of a particle's life, from 0 to 1.
/// </example>
public sealed class ParticleRecipe
{
    private const int MaxParticles = 2000;

    private static readonly HashSet<string> Names =
    [
        "picture", "length", "loop", "burst", "rate", "life", "area", "angle", "speed", "gravity", "drag", "size", "turn",
        "spin", "colors", "grow", "alpha", "follow",
    ];

    /// <summary>Placeholder for a recipe that can't be read: one bright square.</summary>
    public static ParticleRecipe StandIn { get; } = Parse("""{ "burst": 1, "size": 40, "colors": ["#ff00ff"] }""");

    /// <summary>Name of the picture; empty for plain squares.</summary>
    public string Picture { get; private init; } = "";

    /// <summary>Time over which particles are emitted, in seconds. A looping recipe repeats it.</summary>
    public float Length { get; private init; } = 1f;

    public bool IsLoop { get; private init; }

    /// <summary>
    /// Number of particles that are emitted at once at the start. A looping recipe emits them each time it repeats.
    /// </summary>
    public int Burst { get; private init; }

    /// <summary>Number of particles per second.</summary>
    public float Rate { get; private init; }

    public Span Life { get; private init; }

    /// <summary>Size of the rectangle in which particles start. Its centre is the node's position.</summary>
    public Vector2 Area { get; private init; }

    public Span Angle { get; private init; }

    public Span Speed { get; private init; }

    public Vector2 Gravity { get; private init; }

    /// <summary>How quickly particles lose speed. With 1, they keep 37 % of it after a second.</summary>
    public float Drag { get; private init; }

    public Span Size { get; private init; }

    public Span Turn { get; private init; }

    public Span Spin { get; private init; }

    public Rgba[] Colors { get; private init; } = [Rgba.White];

    public Curve Grow { get; private init; } = Curve.Parse("0:1");

    public Curve Alpha { get; private init; } = Curve.Parse("0:1");

    /// <summary>Whether particles move with the node. If not, later movements of the node don't affect them.</summary>
    public bool IsFollowing { get; private init; }

    /// <summary>Maximum number of particles at the same time.</summary>
    internal int Capacity { get; private init; }

    /// <exception cref="FormatException">The text is invalid. The message says why.</exception>
    public static ParticleRecipe Parse(string text) => AuthoredJson.Read(text, Read);

    private static ParticleRecipe Read(JsonObject json)
    {
        if (json.FirstOrDefault(p => !Names.Contains(p.Key)).Key is { } unknown)
        {
            throw new FormatException($"\"{unknown}\" means nothing here; there are {string.Join(", ", Names)}");
        }

        var length = Math.Max(Number(json["length"], 1f), 0.01f);
        var life = ReadSpan(json["life"], 1f);
        var (burst, rate) = ((int)Number(json["burst"], 0f), Number(json["rate"], 0f));
        var rounds = MathF.Ceiling(life.To / length) + 1f;
        var most = (burst * rounds) + (rate * life.To) + 1f;
        return new ParticleRecipe
        {
            Picture = json["picture"]?.GetValue<string>() ?? "",
            Length = length,
            IsLoop = json["loop"]?.GetValue<bool>() ?? false,
            Burst = burst,
            Rate = rate,
            Life = life,
            Area = ReadPair(json["area"]),
            Angle = ReadSpan(json["angle"], 90f),
            Speed = ReadSpan(json["speed"], 0f),
            Gravity = ReadPair(json["gravity"]),
            Drag = Number(json["drag"], 0f),
            Size = ReadSpan(json["size"], 10f),
            Turn = ReadSpan(json["turn"], 0f),
            Spin = ReadSpan(json["spin"], 0f),
            Colors = json["colors"] is JsonArray { Count: > 0 } colors ? [.. colors.Select(ReadColor)] : [Rgba.White],
            Grow = Curve.Parse(json["grow"]?.GetValue<string>() ?? "0:1"),
            Alpha = Curve.Parse(json["alpha"]?.GetValue<string>() ?? "0:1"),
            IsFollowing = json["follow"]?.GetValue<bool>() ?? false,
            Capacity = (int)Math.Clamp(most, 1f, MaxParticles),
        };
    }

    private static float Number(JsonNode? node, float otherwise) => node?.GetValue<float>() ?? otherwise;

    private static Span ReadSpan(JsonNode? node, float otherwise) => node is JsonArray
        ? ReadPair(node) is var pair ? new Span(pair.X, pair.Y) : default
        : new Span(Number(node, otherwise), Number(node, otherwise));

    private static Vector2 ReadPair(JsonNode? node) => node switch
    {
        null => Vector2.Zero,
        JsonArray { Count: 2 } pair => new Vector2(Number(pair[0], 0f), Number(pair[1], 0f)),
        _ => throw new FormatException($"{node.GetPath()} should be two numbers"),
    };

    private static Rgba ReadColor(JsonNode? node) => Rgba.TryParse(node?.GetValue<string>(), out var color)
        ? color
        : throw new FormatException($"\"{node}\" is no colour");

    public readonly record struct Span(float From, float To)
    {
        public float Draw(Random random) => From == To ? From : From + ((To - From) * random.NextSingle());
    }
}
