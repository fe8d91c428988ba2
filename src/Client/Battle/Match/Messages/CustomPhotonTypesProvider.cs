using System.Reflection;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>Registers the messages of a battle with a room client.</summary>
public static class CustomPhotonTypesProvider
{
    /// <summary>
    /// Types of the messages, by event code. Events that carry only a number or nothing aren't included.
    /// </summary>
    /// <remarks>
    /// The types are listed here, because searching all classes for them would delay the start of the game.
    /// </remarks>
    public static IReadOnlyDictionary<byte, Type> Records { get; } = new[]
    {
        typeof(BuyCardUnitData), typeof(MasterPingData), typeof(PingData), typeof(PlayerBattleFinishData), typeof(PlayerEndRoundData),
        typeof(PlayerFocusChangedData), typeof(PlayerPickedData), typeof(PlayerPingAcceptData), typeof(PlayerReadyData),
        typeof(PlayerStartBattleData), typeof(PlayerStartRoundData), typeof(ResetSharedStateData), typeof(SellCardUnitData),
        typeof(SendSmileData), typeof(SquadUpdateData), typeof(UpdateRoomInfoData),
    }.ToDictionary(static type => type.GetCustomAttribute<NetworkEventAttribute>()!.Type);

    public static void Register(IRoomClient room)
    {
        foreach (var (code, type) in Records)
        {
            room.Payloads.Register(code, type);
        }
    }

    /// <summary>
    /// Writes and reads each kind of message once, because the first time takes some milliseconds. During a battle,
    /// this would delay a frame. Can run on another thread.
    /// </summary>
    public static void WarmUp()
    {
        var (writer, reader) = (new NetworkWriter(), new NetworkReader());
        foreach (var record in (IEnumerable<BaseData>)
            [.. Records.Values.Select(static type => (BaseData)Activator.CreateInstance(type)!), SquadUpdateData.Create(0, 0, [default])])
        {
            _ = record.ToString();
            writer.SeekZero();
            record.Serialize(writer);
            reader.Replace([.. writer.AsArraySegment()]);
            record.Deserialize(reader);
        }
    }
}
