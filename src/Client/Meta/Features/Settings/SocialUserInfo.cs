using System.Text.Json.Serialization;
using System.Text.Json;

namespace Kesh.Client.Meta.Features.Settings;

/// <summary>The player to whom an account leads already.</summary>
public sealed record SocialUserInfo
{
    [JsonPropertyName("uid")]
    public int UserId { get; init; }

    [JsonPropertyName("name")]
    public string Nick { get; init; } = "";

    /// <summary>In Unix seconds.</summary>
    [JsonPropertyName("registerTime")]
    public int RegisterTime { get; init; }

    [JsonPropertyName("castleLevel")]
    public int CastleLevel { get; init; }

    [JsonPropertyName("rating")]
    public int Rating { get; init; }

    /// <summary>Also whether an account of the same network leads back to the player who asks.</summary>
    /// <exception cref="JsonException">The reply names nobody.</exception>
    public static (SocialUserInfo Other, bool HasOwn) Read(string reply) =>
        JsonSerializer.Deserialize<SocialUserWrapper>(reply) is { SocialUserInfo: { } other } conflict
            ? (other, conflict.HasOwn)
            : throw new JsonException("The conflict is with nobody");

    private sealed record SocialUserWrapper(
        [property: JsonPropertyName("conflict_user")] SocialUserInfo? SocialUserInfo, [property: JsonPropertyName("has_own")] bool HasOwn);
}
