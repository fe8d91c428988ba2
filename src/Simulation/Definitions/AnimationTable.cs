using System.Text.Json;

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

    public static AnimationTable Parse(string json)
    {
        var table = JsonSerializer.Deserialize<Dictionary<string, Dictionary<string, float>>>(
            json, new JsonSerializerOptions { ReadCommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true })
            ?? [];
        return new(table.ToDictionary(
            unit => unit.Key,
            unit => new AnimationLengths(unit.Value, unit.Value.GetValueOrDefault(DeathName))));
    }
}
