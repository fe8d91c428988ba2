using System.Text.Json;
using System.Text.Json.Serialization;
using Kesh.Core.Time;
using Kesh.Net.Rooms;

namespace Kesh.Net.Login;

/// <summary>The answer to a login, with the player's id and the addresses of the content and the game server.</summary>
public sealed class Session
{
    [JsonPropertyName("error")]
    public string? Error { get; set; }

    [JsonPropertyName("lang")]
    public string? Lang { get; set; }

    [JsonPropertyName("content")]
    public Content? Content { get; set; }

    [JsonPropertyName("platform")]
    public Platform? Platform { get; set; }

    [JsonPropertyName("uid"), JsonConverter(typeof(ParseStringConverter))]
    public long Uid { get; set; }

    /// <summary>
    /// Lasting id of the server, which it keeps when it restarts or moves to another address. Null if the server is of
    /// an earlier version.
    /// </summary>
    [JsonPropertyName("serverId")]
    public string? ServerId { get; set; }

    [JsonPropertyName("version"), JsonConverter(typeof(ParseStringConverter))]
    public long Version { get; set; }

    [JsonPropertyName("flags"), JsonConverter(typeof(ParseStringConverter))]
    public long Flags { get; set; }

    [JsonPropertyName("action")]
    public string? Action { get; set; }

    [JsonPropertyName("esrv")]
    public Esrv? Esrv { get; set; }

    [JsonPropertyName("stime_offset")]
    public long StimeOffset { get; set; }

    [JsonPropertyName("settings")]
    public Settings? Settings { get; set; }

    [JsonPropertyName("socialLinks")]
    public SocialLinks? SocialLinks { get; set; }

    [JsonPropertyName("isMaintenance")]
    public bool IsMaintenance { get; set; }

    /// <summary>
    /// Start of the maintenance, in Unix seconds. Its end and the current time are in Unix seconds too.
    /// </summary>
    [JsonPropertyName("maintenanceStartTime")]
    public long TechWorksStartTimestamp { get; set; }

    [JsonPropertyName("maintenanceEndTime")]
    public long TechWorksEndTimestamp { get; set; }

    [JsonPropertyName("currentTime")]
    public long CurrentTime { get; set; }

    /// <summary>Returns how to reach the rooms' server, or null if the login answer doesn't say.</summary>
    public RoomDoor? FindRoomDoor() =>
        Esrv is { Host: { } host, Rooms: { } rooms } ? new RoomDoor(host, rooms.Port, Uid, rooms.Key) : null;

    /// <summary>
    /// Reads a login answer. Throws a <see cref="JsonException"/> if the text is damaged or contains values of the
    /// wrong type.
    /// </summary>
    public static Session FromJson(string text) =>
        JsonSerializer.Deserialize(text, LoginJson.Default.Session)
        ?? throw new JsonException("The login answer is null");

    public string ToJson() => JsonSerializer.Serialize(this, LoginJson.Default.Session);

    public bool TechWorksStarted(DateTime serverTime) => TechWorksStartTimestamp < serverTime.GetUnixTimeStampUtc();

    public bool TechWorksFinished(DateTime serverTime) => TechWorksEndTimestamp < serverTime.GetUnixTimeStampUtc();
}
