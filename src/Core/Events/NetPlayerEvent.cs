namespace Kesh.Core.Events;

/// <summary>
/// Messages to one seat, sent by the battle's players. The numbers are codes on the wire.
/// The comment behind a member names its payload; without one it is raised bare.
/// </summary>
[Channel(Delivery.Received)]
public enum NetPlayerEvent
{
    Undefined = 100,
    BattleStarted = 101, // PlayerStartBattleData
    RoundFinished = 102, // PlayerEndRoundData
    BattleFinish = 103, // PlayerBattleFinishData
    TeammateDeck = 104, // not used
    ResetSharedState = 105, // ResetSharedStateData
    TeammatePing = 106, // PingData
    PingAccept = 107, // PlayerPingAcceptData
}
