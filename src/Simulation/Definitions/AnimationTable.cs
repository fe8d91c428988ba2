using System.Globalization;
using System.Text.Json;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Definitions;

/// <summary>
/// Lengths of all units' animations, in seconds. The file lists them by the prefab path in the unit's card:
/// {"units/archer": {"death": 0.5, "atack": 0.8, …}}.
/// </summary>
public sealed class AnimationTable(IReadOnlyDictionary<string, AnimationLengths> units)
{
    /// <summary>Key for the length of a unit's death animation in the table's file.</summary>
    public const string DeathName = "death";

    public AnimationLengths this[string? prefab] =>
        units.GetValueOrDefault(prefab ?? "") ?? AnimationLengths.None;

    /// <summary>
    /// Returns a short text that differs if any length differs. Games with different lengths can't fight each other,
    /// because each could see another winner.
    /// </summary>
    public string GetFingerprint()
    {
        var hash = default(StateHasher);
        foreach (var (prefab, lengths) in units.OrderBy(static entry => entry.Key, StringComparer.Ordinal))
        {
            hash.Add(prefab);
            lengths.AddTo(ref hash);
        }

        return hash.Value.ToString("x16", CultureInfo.InvariantCulture);
    }

    public static AnimationTable Parse(string json)
    {
        using var file = JsonDocument.Parse(json, new JsonDocumentOptions { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true });
        var units = new Dictionary<string, AnimationLengths>();
        foreach (var unit in file.RootElement.EnumerateObject())
        {
            var lengths = new Dictionary<string, float>();
            foreach (var animation in unit.Value.EnumerateObject())
            {
                lengths[animation.Name] = animation.Value.GetSingle();
            }

            units[unit.Name] = new AnimationLengths(lengths, lengths.GetValueOrDefault(DeathName));
        }

        return new(units);
    }
}
