using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Core.Chance;

namespace Kesh.Client.Battle.Match.Rooms;

/// <content>Rooms that the client creates for offline battles.</content>
public sealed partial class EsrvRoomInfo
{
    private const string OfflineRegion = "us";
    private const int Seeds = 1000;

    public static EsrvRoomInfo CreateForDuelWithBot(UserInfo userInfo, Bot bot) =>
        Create(userInfo, FightMode.Duel, "DuelPve", GetOpponent(bot));

    /// <summary>Creates a room for a single adventure battle against the given opponent.</summary>
    public static EsrvRoomInfo CreateForPve(UserInfo userInfo, Bot bot) =>
        Create(userInfo, FightMode.Adventure, "Pve", GetOpponent(bot));

    /// <summary>
    /// Creates one room for a whole adventure run. Each battle's opponent is chosen when the battle begins.
    /// </summary>
    public static EsrvRoomInfo CreateForAdventure(UserInfo userInfo) => Create(
        userInfo, FightMode.Adventure, "AdventurePve", new RoomPlayerInfo { UserId = 1, BotId = int.Max(1, userInfo.BotId.Value), TeamId = 1 });

    public static EsrvRoomInfo CreateForCoopWithBot(UserInfo userInfo, IEnumerable<RoomPlayerInfo> bots) =>
        Create(userInfo, FightMode.Coop, "CoopPve", [.. bots]);

    private static RoomPlayerInfo GetOpponent(Bot bot) =>
        new() { UserId = 1, BotId = bot.Id, TeamId = 1, CastleLevel = bot.CastleLevel };

    private static EsrvRoomInfo Create(UserInfo userInfo, FightMode mode, string roomId, params RoomPlayerInfo[] bots)
    {
        var room = new EsrvRoomInfo
        {
            Seed = SharedRandom.Range(0, Seeds), FightMode = mode, RoomId = roomId, Region = OfflineRegion,
        };
        room.Players.Add(new RoomPlayerInfo { UserId = userInfo.Id.Value, CastleLevel = userInfo.CastleLevel.Value });
        room.Players.AddRange(bots);
        return room;
    }
}
