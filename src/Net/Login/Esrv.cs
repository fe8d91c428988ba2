using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

/// <summary>Where and how to reach the game server.</summary>
public sealed class Esrv
{
    [JsonPropertyName("host")]
    public string? Host { get; set; }

    [JsonPropertyName("port")]
    public long Port { get; set; }

    [JsonPropertyName("http")]
    public Uri? Http { get; set; }

    /// <summary>The secret that the game server asks for at its own login.</summary>
    [JsonPropertyName("key")]
    public string? Key { get; set; }

    [JsonPropertyName("eid")]
    public long Eid { get; set; }

    [JsonPropertyName("tag")]
    public string? Tag { get; set; }

    /// <summary>Where battles of several players meet, on the same host.</summary>
    [JsonPropertyName("rooms")]
    public RoomAccess? Rooms { get; set; }

    [JsonPropertyName("connectionSettings")]
    public ConnectionSettings ConnectionSettings { get; set; } = new();
}
