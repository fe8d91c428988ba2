using System.Text.Json;
using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

public sealed class Settings
{
    [JsonPropertyName("authParams")]
    public List<JsonElement>? AuthParams { get; set; }

    /// <summary>First part of the address to which logs are uploaded; may be null.</summary>
    [JsonPropertyName("sendLogsUrl")]
    public Uri? SendLogsUrl { get; set; }
}
