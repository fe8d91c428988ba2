using System.Text.Json;
using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

public sealed class Settings
{
    [JsonPropertyName("authParams")]
    public List<JsonElement>? AuthParams { get; set; }

    /// <summary>Where logs are uploaded to; may be missing.</summary>
    [JsonPropertyName("sendLogsUrl")]
    public Uri? SendLogsUrl { get; set; }
}
