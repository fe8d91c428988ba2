using Kesh.Client.User;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>
/// Profile and deck of a participant. Players announce themselves with this message. For bots, each client creates it
/// without sending it.
/// </summary>
[NetworkEvent(NetGlobalEvent.PlayerReady)]
public sealed class PlayerReadyData : BaseData
{
    public int PlayerId { get; set; }

    /// <summary>
    /// Id of the bot that takes over if the player leaves. If the participant is a bot, this is the id of its own
    /// record in the content.
    /// </summary>
    public int ReplaceBotId { get; set; }

    public int FightsCount { get; set; }

    public int WinCount { get; set; }

    public int Rating { get; set; }

    public int RatingMax { get; set; }

    public Team Team { get; set; }

    public int CoopOrder { get; set; }

    public int CastleLevel { get; set; }

    public string AvatarPath { get; set; } = "";

    public string AvatarFramePath { get; set; } = "";

    public string Nick { get; set; } = "";

    public string Version { get; set; } = "";

    /// <summary>Id on the rooms' server; empty for bots.</summary>
    public string PhotonUserId { get; set; } = "";

    public bool IsHost { get; set; }

    public bool IsBot { get; set; }

    public List<CardLevelInfo> CardInfos { get; init; } = [];

    /// <summary>Creates the message for the local player.</summary>
    public static PlayerReadyData Create(UserInfo user, IEnumerable<CardInfo> deck, Team team, int order, IRoomClient rooms) => new()
    {
        PlayerId = user.Id.Value, ReplaceBotId = user.BotId.Value, Nick = user.Nick.Value,
        FightsCount = user.FightsCount.Value, WinCount = user.WinCount.Value,
        Rating = user.Rating.Value, RatingMax = user.RatingMax.Value, CastleLevel = user.CastleLevel.Value,
        Team = team, CoopOrder = order, IsHost = rooms.IsMasterClient,
        AvatarPath = user.Avatar.Value?.Path ?? "", AvatarFramePath = user.AvatarFrame.Value?.Path ?? "",
        PhotonUserId = rooms.LocalPlayer.UserId, Version = rooms.GameVersion,
        CardInfos =
        [
            .. deck.Select(card => new CardLevelInfo { Id = card.CardId, LevelIndex = card.LevelIndex, Count = card.Count }),
        ],
    };

    /// <summary>
    /// Returns a copy that stays valid when the received message is reused in the next battle. Only the copy's list of
    /// cards is still shared with the message, so don't keep that list.
    /// </summary>
    public PlayerReadyData Copy() => (PlayerReadyData)MemberwiseClone();

    public override void Serialize(NetworkWriter writer)
    {
        writer.WritePacked(PlayerId);
        writer.WritePacked(ReplaceBotId);
        writer.WritePacked(FightsCount);
        writer.WritePacked(WinCount);
        writer.WritePacked(Rating);
        writer.WritePacked(RatingMax);
        writer.WritePacked((int)Team);
        writer.WritePacked(CoopOrder);
        writer.WritePacked(CastleLevel);
        writer.Write(AvatarPath);
        writer.Write(AvatarFramePath);
        writer.Write(Nick);
        writer.Write(Version);
        writer.Write(PhotonUserId);
        writer.Write(IsHost);
        writer.Write(IsBot);
        writer.Write(CardInfos);
    }

    public override void Deserialize(NetworkReader reader)
    {
        PlayerId = reader.ReadPacked();
        ReplaceBotId = reader.ReadPacked();
        FightsCount = reader.ReadPacked();
        WinCount = reader.ReadPacked();
        Rating = reader.ReadPacked();
        RatingMax = reader.ReadPacked();
        Team = (Team)reader.ReadPacked();
        CoopOrder = reader.ReadPacked();
        CastleLevel = reader.ReadPacked();
        AvatarPath = reader.ReadString();
        AvatarFramePath = reader.ReadString();
        Nick = reader.ReadString();
        Version = reader.ReadString();
        PhotonUserId = reader.ReadString();
        IsHost = reader.ReadBoolean();
        IsBot = reader.ReadBoolean();
        reader.Read(CardInfos);
    }
}
