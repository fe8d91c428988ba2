using System.Text.Json.Serialization;
using Kesh.Client.Meta.Features.Profile;

namespace Kesh.Client.Meta.Features.Leaders;

/// <summary>The server's reply with a leaderboard.</summary>
public sealed class RatingUsersResponse
{
    [JsonPropertyName("rs")] public long Rs { get; set; }

    [JsonPropertyName("data"), JsonRequired] public RatingUsersData Data { get; set; } = null!;

    public sealed class RatingUsersData
    {
        /// <summary>The best players, starting with the first.</summary>
        [JsonPropertyName("list")] public List<UserData>? Users { get; set; }

        /// <summary>
        /// Position of the player who sent the request, even if the list doesn't reach that far; 0 if they aren't on
        /// the leaderboard.
        /// </summary>
        [JsonPropertyName("place")] public int UserPlace { get; set; }

        /// <summary>Whether the leaderboard isn't ready yet.</summary>
        [JsonPropertyName("already_not_copied")] public bool IsWaiting { get; set; }
    }
}

[JsonSerializable(typeof(RatingUsersResponse))]
internal sealed partial class LeadersJson : JsonSerializerContext;
