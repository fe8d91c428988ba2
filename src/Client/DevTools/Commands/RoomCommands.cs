using System.Text.Json;
using Kesh.Client.Battle.Match;
using Kesh.Client.Foundation.Container;
using Kesh.Content;
using Kesh.Core.Rooms;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Commands that describe the battle's room or leave it.</summary>
internal static class RoomCommands
{
    private static readonly JsonSerializerOptions Indented = new() { WriteIndented = true };

    public static void Register()
    {
        ConsoleCommands.Add("room", "photon room info", () => InRoom(Report));
        ConsoleCommands.Add("leaveroom", "leave photon room", () => InRoom(static room => room.LeaveRoom()));
        ConsoleCommands.Add("closeroom", "leave photon room", () => InRoom(static room =>
        {
            room.SetMaxPlayers(1);
            room.LeaveRoom();
        }));
    }

    private static void InRoom(Action<IRoomClient> action) => action(
        ConsoleCommands.Get<IRoomClient>() is { InRoom: true } room ? room : throw new CommandRefused("There is no room"));

    private static void Report(IRoomClient room)
    {
        var info = ConsoleCommands.GetOfLogin<Slot<BattleContext>>().Value?.RoomInfo;
        var expected = info?.Players.Where(static seat => seat.BotId == 0).Select(static seat => seat.UserId);

        // When a player leaves a duel, nobody can take their seat. In co-op battles, the seats of players stay open.
        var seats = info is { FightMode: FightMode.Coop } ? info.AlivePlayersCount : room.Players.Count;
        ConsoleCommands.Tell(
            Describe("Name", info?.RoomId),
            Describe("Players", JsonSerializer.Serialize(room.Players, Indented)),
            Describe("ExpectedUsers", JsonSerializer.Serialize(expected ?? [], Indented)),
            Describe("IsOffline", room.OfflineMode),
            Describe("IsOpen", room.Players.Count < seats),
            Describe("MaxPlayers", seats),
            Describe("PlayerCount", room.Players.Count),

            // These properties are the same for all rooms. A player who leaves is forgotten at once, and so is an empty
            // room. All members receive all notifications, and there is no list of rooms to choose from.
            Describe("PlayerTtl", 0),
            Describe("AutoCleanUp", true),
            Describe("DeleteNullProperties", false),
            Describe("EmptyRoomTtl", 0),
            Describe("MasterClientId", room.Players.FirstOrDefault(static player => player.IsMasterClient)?.UserId),
            Describe("PublishUserId", true),
            Describe("SuppressPlayerInfo", false),
            Describe("SuppressRoomEvents", false),
            Describe("PropertiesListedInLobby", "[]"),
            Describe("BroadcastPropertiesChangeToAll", true));
    }

    private static string Describe(string property, object? value) => $"PhotonNetwork.CurrentRoom.{property} = {value}";
}
