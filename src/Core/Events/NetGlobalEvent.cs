namespace Kesh.Core.Events;

/// <summary>
/// Messages to every client of the room, the sender included. The numbers are codes on the wire.
/// The comment behind a member names its payload; without one it is raised bare.
/// </summary>
[Channel(Delivery.Room)]
public enum NetGlobalEvent
{
    Undefined = 150,
    RoundPreparationFinished = 151,
    PlayerReady = 152, // PlayerReadyData
    SquadUpdate = 153, // SquadUpdateData
    SendSmile = 154, // SendSmileData
    FightReady = 155, // int: the player id
    PlayerPicked = 156, // PlayerPickedData
    RoundStarted = 157, // PlayerStartRoundData
    PlayerFocusChanged = 158, // PlayerFocusChangedData
    UpdateRoomInfo = 159, // UpdateRoomInfoData
}
