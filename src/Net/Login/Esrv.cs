using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

/// <summary>Where the game server is and how to connect to it.</summary>
public sealed class Esrv
{
    [JsonPropertyName("host")]
    public string? Host { get; set; }

    [JsonPropertyName("port")]
    public long Port { get; set; }

    [JsonPropertyName("http")]
    public Uri? Http { get; set; }

    /// <summary>The secret that the game sends when it logs in to the game server.</summary>
    [JsonPropertyName("key")]
    public string? Key { get; set; }

    [JsonPropertyName("eid")]
    public long Eid { get; set; }

    [JsonPropertyName("tag")]
    public string? Tag { get; set; }

    /// <summary>
    /// How to reach the rooms' server, which passes messages between the games of a battle. It runs on the same host as
    /// the game server.
    /// </summary>
    [JsonPropertyName("rooms")]
    public RoomAccess? Rooms { get; set; }

    [JsonPropertyName("connectionSettings")]
    public ConnectionSettings ConnectionSettings { get; set; } = new();
}
