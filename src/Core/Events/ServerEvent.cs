namespace Kesh.Core.Events;

/// <summary>
/// What happens to the room and to a battle's rounds.
/// The comment behind a member names its payload; without one it is raised bare.
/// </summary>
[Channel(Delivery.Queued)]
public enum ServerEvent
{
    Undefined,
    AbortBattleRound,
    ClientBecomeMaster,
    PlayerLeftRoom, // string: the room user id of the player who left
    MasterSwitched, // string: the room user id of the new master client
}
