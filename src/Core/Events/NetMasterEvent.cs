namespace Kesh.Core.Events;

/// <summary>
/// Messages to the room's master. Each is transmitted as its numeric value, so these values must not change.
/// </summary>
[Channel(Delivery.Room)]
public enum NetMasterEvent
{
    Undefined = 0,
    [Carries("BuyCardUnitData")] BuyCardUnit = 1,
    [Carries("SellCardUnitData")] SellCardUnit = 2,
    [Carries("int")] FightNotReady = 3, // the player id
    [Carries("int")] OpponentEscape = 4, // the player id
    [Carries("int")] ReadyForBattle = 5, // the player id
    [Carries("MasterPingData")] MasterPing = 6,
}
