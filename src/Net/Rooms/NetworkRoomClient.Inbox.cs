/*
 * Turns the connection's state and incoming frames into changes of the room's state and callbacks
 * to the targets. Pump drives everything: it announces a ready connection, passes waiting frames
 * to Take, and finally reports a lost connection through Lose. Take reads from the shared _reader,
 * whose fields must be read in exactly the order in which they were sent. Callbacks may close or
 * replace the connection, so Pump compares _connection with its own copy after them.
 */
using Kesh.Core.Rooms;
using Kesh.Runtime;
using LiteNetLib.Utils;

namespace Kesh.Net.Rooms;

/// <content>Messages from the rooms' server.</content>
public sealed partial class NetworkRoomClient
{
    private readonly NetDataReader _reader = new();
    /// <summary>
    /// The latest scene load. Until it has completed, Pump takes no further frames, so later
    /// messages are handled after the load. A failed load counts as completed too.
    /// </summary>
    private Task? _loading;

    private void Pump()
    {
        if (_connection is not { } connection)
        {
            return;
        }

        connection.Touch();
        if (connection.IsReady && !_isAnnounced)
        {
            // Set before the callbacks, so that a nested call of Pump wouldn't announce the
            // connection again.
            _isAnnounced = true;
            _timeOrigin = connection.ServerTime;
            _regionPing = connection.Trip;
            Notify(static target => target.OnConnected());
            Notify(static target => target.OnRegionListReceived());

            // One of these callbacks may have closed the connection, for example because it was only needed to measure
            // the ping.
            if (_connection == connection)
            {
                Notify(static target => target.OnConnectedToMaster());
            }
        }

        while (_connection == connection && _loading is null or { IsCompleted: true } && connection.TryReceive(out var frame))
        {
            // Starts afresh with each frame, so bytes left over from an ignored or broken message
            // don't affect the next one.
            _reader.SetSource(frame);
            try
            {
                Take((RoomNotice)_reader.GetByte());
            }
            catch (Exception error) when (error is FormatException or ArgumentException or IndexOutOfRangeException or InvalidOperationException)
            {
                Log.Error($"#{NetworkUtils.Tag}# A broken message of the room service was dropped", error);
            }
        }

        // Checked after the loop, because Lose clears _connection and so would end the handling of
        // frames that can still be taken.
        if (_connection == connection && connection.Cause != DisconnectCause.None)
        {
            Lose(connection.Cause);
        }
    }

    private void Lose(DisconnectCause cause)
    {
        // Cleared before the callback. Otherwise a connection that a target opens in
        // OnDisconnected would be overwritten.
        _connection = null;
        ForgetRoom();
        Notify(target => target.OnDisconnected(cause));
    }

    private void Take(RoomNotice notice)
    {
        // Ignore messages about a room that the player has already left.
        var stay = _reader.GetByte();
        // For example, while _stay is 4, a message marked 3 is dropped, and so is one marked 4 if
        // the player is neither in a room nor joining one.
        if (stay != _stay || !(InRoom || _isJoining))
        {
            return;
        }

        switch (notice)
        {
            case RoomNotice.Joined:
                TakeJoined();
                break;
            case RoomNotice.Refused:
                _isJoining = false;
                Refuse((RoomRefusal)_reader.GetByte(), _reader.GetString());
                break;
            case RoomNotice.Entered:
                var newcomer = ReadMember();
                Notify(target => target.OnPlayerEnteredRoom(newcomer));
                break;
            case RoomNotice.Left:
                TakeLeft();
                break;
            case RoomNotice.PlayerProperty:
                var (player, key, value) = (_members[_reader.GetByte()], _reader.GetString(), _reader.GetValue());
                player.SetProperty(key, value);
                Notify(target => target.OnPlayerPropertiesUpdate(player, new Dictionary<string, object> { [key] = value }));
                break;
            case RoomNotice.RoomProperty:
                // C# evaluates the index before the assigned value, so the key is read first, as
                // the message requires.
                TakeRoomProperties(new Dictionary<string, object> { [_reader.GetString()] = _reader.GetValue() });
                break;
            case RoomNotice.Event:
                TakeEvent();
                break;
            default:
                throw new FormatException($"a notice {notice}");
        }
    }

    private void TakeJoined()
    {
        _isJoining = false;
        var hasCreated = _reader.GetBool();

        // Timestamps count from the start of the room, so that they stay small however long the server has been
        // running.
        _timeOrigin = _reader.GetDouble();
        // Number of the master among the members. ShowMaster can apply it only after the loop
        // below has filled _members.
        _master = _reader.GetByte();
        for (var left = _reader.GetByte(); left > 0; left--)
        {
            ReadMember();
        }

        ShowMaster();
        // Read before the callbacks, so that damaged properties throw before any target hears of
        // the room.
        var properties = _reader.GetProperties();
        if (hasCreated)
        {
            Notify(static target => target.OnCreatedRoom());
        }

        Notify(static target => target.OnJoinedRoom());
        // Reported after OnJoinedRoom, since they may start loading a scene.
        if (properties.Count > 0)
        {
            TakeRoomProperties(properties);
        }
    }

    private RoomPlayer ReadMember()
    {
        var (number, userId, properties) = (_reader.GetByte(), _reader.GetString(), _reader.GetProperties());
        // Reuses the LocalPlayer object for the player's own entry, so that changes to it are
        // visible wherever LocalPlayer is used.
        var player = userId == LocalPlayer.UserId ? LocalPlayer : new RoomPlayer(userId);
        foreach (var (key, value) in properties)
        {
            player.SetProperty(key, value);
        }

        _members[number] = player;
        _players.Add(player);
        return player;
    }

    private void TakeLeft()
    {
        var (number, master) = (_reader.GetByte(), _reader.GetByte());
        if (!_members.Remove(number, out var player))
        {
            return;
        }

        _players.Remove(player);
        // Compared before _master is overwritten. If _master is 1 and the message holds 1 and 2,
        // player 1 is removed and targets hear of the departure, then of the switch to player 2.
        // With 3 and 1, they hear only of the departure.
        var isOtherMaster = master != _master;
        _master = master;
        ShowMaster();
        Notify(target => target.OnPlayerLeftRoom(player));
        if (isOtherMaster && _members.TryGetValue(master, out var successor))
        {
            Notify(target => target.OnMasterClientSwitched(successor));
        }
    }

    /// <summary>
    /// Sets the flag on all members, not just the new master, so that the previous one loses it.
    /// </summary>
    private void ShowMaster()
    {
        foreach (var (number, player) in _members)
        {
            player.IsMasterClient = number == _master;
        }
    }

    private void TakeRoomProperties(Dictionary<string, object> changed)
    {
        Notify(target => target.OnRoomPropertiesUpdate(changed));
        // InRoom is tested after the callback, which may have left the room. A scene is loaded
        // only if this change contains the scene's property and a SceneLoader is set.
        if (InRoom && changed.GetValueOrDefault(RoomProperties.Scene) is string scene && SceneLoader is { } load)
        {
            _loading = load(scene);
            _loading.Forget($"#{NetworkUtils.Tag}# Loading the scene {scene}");
        }
    }

    private void TakeEvent()
    {
        var (code, sender, isFromMaster, saidAt) = (_reader.GetByte(), _members[_reader.GetByte()], _reader.GetBool(), _reader.GetInt());
        // The payload is the rest of the frame, so it must be read last. If it can't be decoded,
        // the event is dropped without a log entry.
        if (Payloads.TryDecode(_reader.GetRemainingBytesSpan(), out var content))
        {
            var message = new RoomMessage(code, content, sender.UserId, isFromMaster, sender.Uid, saidAt);
            Notify(target => target.OnEvent(message));
        }
    }
}
