using System.Text.Json;
using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

/// <summary>The content's version, and the addresses of its files and of the JSON interface.</summary>
public sealed class Content
{
    [JsonPropertyName("build_ts"), JsonConverter(typeof(ParseStringConverter))]
    public long BuildTs { get; set; }

    [JsonPropertyName("server_url")]
    public Uri? ServerUrl { get; set; }

    [JsonPropertyName("content_url")]
    public Uri? ContentUrl { get; set; }

    /// <summary>Path of the manifest. Its address is <see cref="ContentUrl"/> followed directly by this path.</summary>
    [JsonPropertyName("config_url")]
    public string? ConfigUrl { get; set; }

    [JsonPropertyName("downloadRestrictions")]
    public List<JsonElement>? DownloadRestrictions { get; set; }
}
