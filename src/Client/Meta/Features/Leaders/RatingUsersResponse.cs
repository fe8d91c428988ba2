using System.Text.Json.Serialization;
using Kesh.Client.Meta.Features.Profile;

namespace Kesh.Client.Meta.Features.Leaders;

/// <summary>The server's answer about the best players.</summary>
public sealed class RatingUsersResponse
{
    [JsonPropertyName("rs")] public long Rs { get; set; }

    [JsonPropertyName("data"), JsonRequired] public RatingUsersData Data { get; set; } = null!;

    public sealed class RatingUsersData
    {
        /// <summary>The best first.</summary>
        [JsonPropertyName("list")] public List<UserData>? Users { get; set; }

        /// <summary>That of the player who asks.</summary>
        [JsonPropertyName("place")] public int UserPlace { get; set; }

        /// <summary>The list isn't ready yet.</summary>
        [JsonPropertyName("already_not_copied")] public bool IsWaiting { get; set; }
    }
}

[JsonSerializable(typeof(RatingUsersResponse))]
internal sealed partial class LeadersJson : JsonSerializerContext;
