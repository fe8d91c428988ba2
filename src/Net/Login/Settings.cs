using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

public sealed class Settings
{
    [JsonPropertyName("authParams")]
    public List<object>? AuthParams { get; set; }

    /// <summary>Where logs are uploaded to; may be missing.</summary>
    [JsonPropertyName("sendLogsUrl")]
    public Uri? SendLogsUrl { get; set; }
}
