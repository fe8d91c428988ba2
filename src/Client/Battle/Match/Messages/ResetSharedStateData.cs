using Kesh.Client.Battle.Match.Rounds;
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>
/// Message with the master's state of the battle, for a player who had minimized the game's window and has opened it
/// again.
/// </summary>
[NetworkEvent(NetPlayerEvent.ResetSharedState)]
public sealed class ResetSharedStateData : BaseData
{
    public SharedState SharedState { get; set; } = new();

    public static ResetSharedStateData Create(SharedState sharedState) => new() { SharedState = sharedState };

    public override void Serialize(NetworkWriter writer)
    {
        SharedState.Serialize(writer);
    }

    public override void Deserialize(NetworkReader reader)
    {
        SharedState = reader.Read<SharedState>();
    }
}
