using Kesh.Core.Rooms;
using Kesh.Net.Rooms;

namespace Kesh.Server.Rooms;

/// <summary>Client of the rooms' server that records everything that happens in its room.</summary>
internal sealed class RoomGame : IRoomEvents
{
    public RoomGame(NetworkRoomClient client)
    {
        Client = client;
        client.AddCallbackTarget(this);
    }

    public NetworkRoomClient Client { get; }

    /// <summary>Times at which the server relayed the received events, by the room's clock in milliseconds.</summary>
    public List<int> Times { get; } = [];

    public List<string> Heard { get; } = [];

    /// <summary>Ids of the room's members, with an asterisk after the master's.</summary>
    public string Members => string.Join(' ', Client.Players.Select(static player => NameOf(player) + (player.IsMasterClient ? "*" : "")));

    /// <summary>Returns the events that have arrived since the last call.</summary>
    public string[] Take()
    {
        string[] heard = [.. Heard];
        Heard.Clear();
        return heard;
    }

    void IRoomEvents.OnConnectedToMaster() => Heard.Add("ready");

    void IRoomEvents.OnDisconnected(DisconnectCause cause) => Heard.Add($"{cause}");

    void IRoomEvents.OnCreatedRoom() => Heard.Add("created");

    void IRoomEvents.OnCreateRoomFailed(int code, string message) => Heard.Add($"not created: {(RoomRefusal)code}");

    void IRoomEvents.OnJoinedRoom() => Heard.Add("joined");

    void IRoomEvents.OnJoinRoomFailed(int code, string message) => Heard.Add($"not joined: {(RoomRefusal)code}");

    void IRoomEvents.OnLeftRoom() => Heard.Add("left");

    void IRoomEvents.OnPlayerEnteredRoom(RoomPlayer player) => Heard.Add($"{NameOf(player)} came");

    void IRoomEvents.OnPlayerLeftRoom(RoomPlayer player) => Heard.Add($"{NameOf(player)} went: {Members}");

    void IRoomEvents.OnMasterClientSwitched(RoomPlayer master) => Heard.Add($"{NameOf(master)} leads");

    void IRoomEvents.OnRoomPropertiesUpdate(IReadOnlyDictionary<string, object> changed) =>
        Heard.Add(string.Join(' ', changed.Select(static pair => $"{pair.Key}={pair.Value}")));

    void IRoomEvents.OnPlayerPropertiesUpdate(RoomPlayer player, IReadOnlyDictionary<string, object> changed) =>
        Heard.Add(string.Join(' ', changed.Select(pair => $"{NameOf(player)}.{pair.Key}={pair.Value}")));

    void IRoomEvents.OnEvent(RoomMessage message)
    {
        Heard.Add($"{message.Code}:{message.Content}{(message.IsFromMaster ? "*" : "")}");
        Times.Add(message.SaidAt);
    }

    private static string NameOf(RoomPlayer player) => $"{player.Properties.GetValueOrDefault(RoomProperties.UserId)}";
}
