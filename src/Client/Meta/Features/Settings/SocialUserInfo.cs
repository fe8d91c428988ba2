using System.Text.Json;
using System.Text.Json.Serialization;

namespace Kesh.Client.Meta.Features.Settings;

/// <summary>The player to whom an account already belongs.</summary>
public sealed record SocialUserInfo
{
    [JsonPropertyName("uid")]
    public int UserId { get; init; }

    [JsonPropertyName("name")]
    public string Nick { get; init; } = "";

    /// <summary>Time of the player's registration, in Unix seconds.</summary>
    [JsonPropertyName("registerTime")]
    public int RegisterTime { get; init; }

    [JsonPropertyName("castleLevel")]
    public int CastleLevel { get; init; }

    [JsonPropertyName("rating")]
    public int Rating { get; init; }

    /// <summary>
    /// Reads the server's reply: the player to whom the account belongs, and whether the current player has another
    /// account of the same kind.
    /// </summary>
    /// <exception cref="JsonException">The reply contains no player.</exception>
    public static (SocialUserInfo Other, bool HasOwn) Read(string reply) =>
        JsonSerializer.Deserialize<SocialUserWrapper>(reply) is { SocialUserInfo: { } other } conflict
            ? (other, conflict.HasOwn)
            : throw new JsonException("The conflict is with nobody");

    private sealed record SocialUserWrapper(
        [property: JsonPropertyName("conflict_user")] SocialUserInfo? SocialUserInfo, [property: JsonPropertyName("has_own")] bool HasOwn);
}
