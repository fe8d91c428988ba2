using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

/// <summary>The player's linked accounts in each social network; null or empty for networks without one.</summary>
public sealed class SocialLinks
{
    [JsonPropertyName("mob"), JsonConverter(typeof(DecodeArrayConverter))]
    public List<long>? Mob { get; set; }

    [JsonPropertyName("siwa")]
    public List<string>? Siwa { get; set; }

    [JsonPropertyName("gp")]
    public List<string>? Gp { get; set; }

    [JsonPropertyName("bn")]
    public List<string>? Bn { get; set; }
}
