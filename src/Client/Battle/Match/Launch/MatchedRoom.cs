/*
 * Turns the server's answer to a search into the room that MatchingController then enters. Each
 * entry under "players" becomes one seat, and an answer without that key gives a room without
 * seats.
 */
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Text;

namespace Kesh.Client.Battle.Match.Launch;

/// <summary>Reads the room that the server has found for a battle.</summary>
public static class MatchedRoom
{
    public static EsrvRoomInfo Read(Amf data, FightMode mode, Storage storage)
    {
        var room = new EsrvRoomInfo
        {
            FightMode = mode, RoomId = data.GetString("roomId"), Region = data.GetString("region", "us"), Seed = data.GetInt("seed"),
        };
        foreach (var (_, seat) in data.ContainsKey("players") ? data["players"].Content : [])
        {
            // Bot id 0, also used if the key is missing, means that no bot is looked up.
            var botId = seat.GetInt("botId");
            // Without a "uid", the number of seats read so far serves as the id: 0 for the first,
            // 1 for the second.
            room.Players.Add(new RoomPlayerInfo
            {
                UserId = seat.GetInt("uid", room.Players.Count), BotId = botId, Order = seat.GetInt("order"),

                // The server numbers teams from 1.
                TeamId = seat.GetInt("teamId", 1) - 1,
                CastleLevel = botId == 0 ? 0 : storage.Bots[botId].CastleLevel,
                Known = seat.ContainsKey("cards") ? ReadPlayer(seat) : null,
            });
        }

        return room;
    }

    /// <summary>
    /// ToDictionary throws if two card keys give the same number.
    /// </summary>
    private static KnownPlayer ReadPlayer(Amf seat) => new(
        seat.GetInt("rating"), seat.GetInt("ratingMax"), seat.GetInt("castleLevel"),
        seat["cards"].Content.ToDictionary(static card => card.Key.ToInt(), static card => card.Value.IntValue()));
}
