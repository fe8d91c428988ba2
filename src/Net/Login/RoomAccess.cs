using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

/// <summary>How to reach the rooms' server.</summary>
public sealed class RoomAccess
{
    /// <summary>UDP port.</summary>
    [JsonPropertyName("port")]
    public int Port { get; set; }

    /// <summary>The secret that the game sends to the rooms' server.</summary>
    [JsonPropertyName("key")]
    public string Key { get; set; } = "";
}
