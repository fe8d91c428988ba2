using System.Text.Json;
using Kesh.Client.Battle.Match;
using Kesh.Client.Foundation.Container;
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
        ConsoleCommands.Tell(
            Describe("Name", info?.RoomId),
            Describe("Players", JsonSerializer.Serialize(room.Players, Indented)),
            Describe("ExpectedUsers", JsonSerializer.Serialize(expected ?? [], Indented)),
            Describe("IsOffline", room.OfflineMode),
            Describe("PlayerCount", room.Players.Count),
            Describe("MasterClientId", room.Players.FirstOrDefault(static player => player.IsMasterClient)?.UserId));
    }

    private static string Describe(string property, object? value) => $"PhotonNetwork.CurrentRoom.{property} = {value}";
}
