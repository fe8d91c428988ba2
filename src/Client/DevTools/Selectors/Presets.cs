using System.Text.Json;
using System.Text.Json.Serialization;

namespace Kesh.Client.DevTools.Selectors;

/// <summary>Sets of player data that the server has prepared for tests.</summary>
public sealed class Presets
{
    private static readonly JsonSerializerOptions Options = new() { NumberHandling = JsonNumberHandling.AllowReadingFromString };

    [JsonPropertyName("presets")]
    public List<Preset> PresetsPresets { get; set; } = [];

    /// <summary>Returns the presets in the order in which they are shown.</summary>
    public static IEnumerable<Preset> Read(string json) =>
        (JsonSerializer.Deserialize<Presets>(json, Options)?.PresetsPresets ?? []).OrderBy(static preset => preset.Ord);
}

public sealed class Preset
{
    [JsonPropertyName("id")]
    public long Id { get; set; }

    [JsonPropertyName("title")]
    public string Title { get; set; } = "";

    [JsonPropertyName("ord")]
    public long Ord { get; set; }
}
