namespace Kesh.Core.Events;

/// <summary>
/// Messages to the room's master client. The numbers are codes on the wire.
/// The comment behind a member names its payload; without one it is raised bare.
/// </summary>
[Channel(Delivery.Room)]
public enum NetMasterEvent
{
    Undefined = 0,
    BuyCardUnit = 1, // BuyCardUnitData
    SellCardUnit = 2, // SellCardUnitData
    FightNotReady = 3, // int: the player id
    OpponentEscape = 4, // int: the user id of the player
    ReadyForBattle = 5, // int: the player id
    MasterPing = 6, // MasterPingData
}
