using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

/// <summary>Login data for the player's platform, such as the game's store page and minimum version.</summary>
public sealed class Platform
{
    [JsonPropertyName("appStoreURL")]
    public Uri? AppStoreUrl { get; set; }

    [JsonPropertyName("minClientVersion"), JsonConverter(typeof(ParseStringConverter))]
    public long MinClientVersion { get; set; }

    [JsonPropertyName("lastClientVersion"), JsonConverter(typeof(ParseStringConverter))]
    public long LastClientVersion { get; set; }

    [JsonPropertyName("socIcon")]
    public string? SocIcon { get; set; }

    [JsonPropertyName("socURL")]
    public string? SocUrl { get; set; }

    [JsonPropertyName("bnPaymentsEnable")]
    public bool IsBnPaymentsEnable { get; set; }
}
