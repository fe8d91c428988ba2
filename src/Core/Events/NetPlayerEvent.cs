namespace Kesh.Core.Events;

/// <summary>
/// Messages to the player in one seat of the battle, sent by <see cref="Rooms.NetworkUtils"/>. Each is transmitted as
/// its numeric value, so these values must not change.
/// </summary>
[Channel(Delivery.Received)]
public enum NetPlayerEvent
{
    Undefined = 100,
    [Carries("PlayerStartBattleData")] BattleStarted = 101,
    [Carries("PlayerEndRoundData")] RoundFinished = 102,
    [Carries("PlayerBattleFinishData")] BattleFinish = 103,
    TeammateDeck = 104, // not used
    [Carries("ResetSharedStateData")] ResetSharedState = 105,
    [Carries("PingData")] TeammatePing = 106,
    [Carries("PlayerPingAcceptData")] PingAccept = 107,
}
