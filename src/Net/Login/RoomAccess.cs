using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

/// <summary>The way to the room service.</summary>
public sealed class RoomAccess
{
    /// <summary>UDP.</summary>
    [JsonPropertyName("port")]
    public int Port { get; set; }

    /// <summary>The secret that the room service asks for.</summary>
    [JsonPropertyName("key")]
    public string Key { get; set; } = "";
}
