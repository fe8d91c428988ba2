namespace Kesh.Core.Events;

/// <summary>Events about the room and the rounds of a battle.</summary>
[Channel(Delivery.Queued)]
public enum ServerEvent
{
    Undefined,
    AbortBattleRound,
    ClientBecomeMaster,
    [Carries("string")] PlayerLeftRoom, // the room user id of the player who left
    [Carries("string")] MasterSwitched, // the room user id of the new master client
}
