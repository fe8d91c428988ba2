using Kesh.Client.Battle.Match;
using Kesh.Client.Foundation.Container;
using Kesh.Core.Rooms;
using Kesh.Runtime;
using System.Text.Json;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Look at the battle's room, and leave it as if something had gone wrong.</summary>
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

    private static void InRoom(Action<IRoomClient> action)
    {
        if (ConsoleCommands.Get<IRoomClient>() is { InRoom: true } room)
        {
            action(room);
        }
        else
        {
            Log.Info("There is no room");
        }
    }

    private static void Report(IRoomClient room)
    {
        Tell("Name", ConsoleCommands.GetOfLogin<Slot<BattleContext>>().Value?.RoomInfo.RoomId);
        Tell("Players", JsonSerializer.Serialize(room.Players, Indented));
        Tell("IsOffline", room.OfflineMode);
        Tell("PlayerCount", room.Players.Count);
        Tell("MasterClientId", room.Players.FirstOrDefault(static player => player.IsMasterClient)?.UserId);
    }

    private static void Tell(string property, object? value) => Log.Info($"PhotonNetwork.CurrentRoom.{property} = {value}");
}
