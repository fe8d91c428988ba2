namespace Kesh.Core.Events;

/// <summary>
/// Messages to all clients in the room, including the sender. Each is transmitted as its numeric value, so these values
/// must not change.
/// </summary>
[Channel(Delivery.Room)]
public enum NetGlobalEvent
{
    Undefined = 150,
    RoundPreparationFinished = 151,
    [Carries("PlayerReadyData")] PlayerReady = 152,
    [Carries("SquadUpdateData")] SquadUpdate = 153,
    [Carries("SendSmileData")] SendSmile = 154,
    [Carries("int")] FightReady = 155, // the player id
    [Carries("PlayerPickedData")] PlayerPicked = 156,
    [Carries("PlayerStartRoundData")] RoundStarted = 157,
    [Carries("PlayerFocusChangedData")] PlayerFocusChanged = 158,
    [Carries("UpdateRoomInfoData")] UpdateRoomInfo = 159,
}
