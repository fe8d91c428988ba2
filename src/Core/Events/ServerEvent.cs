namespace Kesh.Core.Events;

/// <summary>Events about the room and the rounds of a battle.</summary>
[Channel(Delivery.Queued)]
public enum ServerEvent
{
    Undefined,
    AbortBattleRound,
    ClientBecomeMaster,
    [Carries("string")] PlayerLeftRoom, // the leaving player's user id in the room
    [Carries("string")] MasterSwitched, // the new master's user id in the room
}
