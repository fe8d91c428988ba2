using System.Text.Json.Serialization;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using R3;

namespace Kesh.Client.Meta.Features.Profile;

/// <summary>A player as leaderboards and profiles show them.</summary>
public sealed class UserData
{
    public UserData()
    {
    }

    /// <summary>Describes the player of this game. Their name, avatar and frame are always up to date.</summary>
    public UserData(UserInfo user)
    {
        Id = user.Id.Value;
        Follow(user);
        Rating = user.Rating.Value;
        Fill(user);
    }

    [JsonPropertyName("uid")] public int Id { get; set; }

    /// <summary>
    /// Position on the leaderboard, starting with 1; 0 if it is unknown or the player isn't on the leaderboard.
    /// </summary>
    [JsonIgnore] public int Place { get; set; }

    [JsonPropertyName("name")] public string Name { get; set; } = "";

    [JsonPropertyName("rating")] public int Rating { get; set; }

    [JsonPropertyName("ratingMax")] public int RatingMax { get; set; }

    /// <summary>
    /// For another player on the past season's leaderboard: their highest rating in that season, which decides the
    /// league in their profile. Otherwise null.
    /// </summary>
    [JsonIgnore] public int? PastRatingMax { get; private set; }

    [JsonPropertyName("avatarId")] public int AvatarId { get; set; }

    [JsonPropertyName("avatarFrameId")] public int AvatarFrameId { get; set; }

    [JsonIgnore] public ReadOnlyReactiveProperty<string> Nick { get; private set; } = new ReactiveProperty<string>("");

    [JsonIgnore] public ReadOnlyReactiveProperty<IAvatarPart?> Avatar { get; private set; } = new ReactiveProperty<IAvatarPart?>(null);

    [JsonIgnore] public ReadOnlyReactiveProperty<IAvatarPart?> AvatarFrame { get; private set; } = new ReactiveProperty<IAvatarPart?>(null);

    [JsonIgnore] public string FavoriteCardName { get; private set; } = "None";

    [JsonIgnore] public int UnlockedCards { get; private set; }

    [JsonIgnore] public int FlawlessFightsCount { get; private set; }

    [JsonIgnore] public int CastleLevel { get; private set; }

    [JsonIgnore] public int WinCount { get; private set; }

    [JsonIgnore] public int FightsCount { get; private set; }

    [JsonIgnore] public int SeasonLastRating { get; private set; }

    [JsonIgnore] public int SeasonBestRating { get; private set; }

    /// <summary>Time at which the details arrived from the server.</summary>
    [JsonIgnore] public DateTime RequestTime { get; private set; }

    /// <summary>Uses the player's current name, avatar and frame, so that changes appear at once.</summary>
    public void Follow(UserInfo user) => (Nick, Avatar, AvatarFrame) = (user.Nick, user.Avatar, user.AvatarFrame);

    /// <summary>Fills in the name, avatar and frame of another player, as the server sent them.</summary>
    /// <param name="isPast">Whether the ratings are those of a past season.</param>
    public void Fix(Storage storage, bool isPast)
    {
        PastRatingMax = isPast ? RatingMax : null;
        Nick = new ReactiveProperty<string>(Name);
        Avatar = new ReactiveProperty<IAvatarPart?>(storage.GetAvatar(AvatarId));
        AvatarFrame = new ReactiveProperty<IAvatarPart?>(storage.GetAvatarFrame(AvatarFrameId));
    }

    public void Fill(UserInfo user)
    {
        RatingMax = user.RatingMax.Value;
        SeasonLastRating = user.SeasonLastRating.Value;
        SeasonBestRating = user.SeasonBestRating.Value;
        CastleLevel = user.CastleLevel.Value;
        WinCount = user.WinCount.Value;
        FightsCount = user.FightsCount.Value;
        FlawlessFightsCount = user.FlawlessFightsCount.Value;
        UnlockedCards = user.AvailCards.Count;
        FavoriteCardName = FavoriteCardHelper.GetFavoriteCardName(user);
        AvatarId = user.Avatar.Value?.Id ?? 0;
        AvatarFrameId = user.AvatarFrame.Value?.Id ?? 0;
    }

    /// <param name="reply">The server's reply with the details of another player.</param>
    /// <param name="now">The current time, from which the age of the details is counted.</param>
    public UserData Parse(Amf reply, Storage storage, DateTime now)
    {
        var data = reply["data"];
        RatingMax = data.GetInt("maxRating");
        SeasonLastRating = data.GetInt("lastRating");
        SeasonBestRating = data.GetInt("bestRating");
        UnlockedCards = data.GetInt("collectedCards");
        CastleLevel = data.GetInt("castleLevel");
        WinCount = data.GetInt("winCount");
        FightsCount = data.GetInt("fightsCount");
        FlawlessFightsCount = data.GetInt("flawlessFightsCount");
        FavoriteCardName = storage.Cards.TryGetValue(data.GetInt("favoriteCard"), out var card) ? card.Title : "None";
        RequestTime = now;
        AvatarId = data.GetInt("avatarId");
        AvatarFrameId = data.GetInt("avatarFrameId");
        return this;
    }
}
