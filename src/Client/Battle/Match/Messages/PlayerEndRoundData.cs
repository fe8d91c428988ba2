using Kesh.Client.Battle.Match.Players;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>Message with a round's result, as calculated by the master.</summary>
[NetworkEvent(NetPlayerEvent.RoundFinished)]
public sealed class PlayerEndRoundData : BaseData
{
    /// <summary>Logic frame at which the round ended on the master.</summary>
    public int Frame { get; set; }

    public List<WinnerType> RoundHistory { get; init; } = [];

    public List<MobState> Mobs { get; init; } = [];

    public FightResultType RoundResult { get; set; }

    /// <param name="roundResult">Result for the player who receives the message.</param>
    /// <param name="frame">Logic frame at which the round ended.</param>
    /// <param name="winHistory">Winner of each round so far.</param>
    /// <param name="mobs">Mobs that are still alive.</param>
    public static PlayerEndRoundData Create(
        FightResultType roundResult, int frame, IEnumerable<WinnerType> winHistory, IEnumerable<BattleUnit> mobs) => new()
        {
            Frame = frame, RoundHistory = [.. winHistory], RoundResult = roundResult,
            Mobs = [.. mobs.Select(mob => new MobState { Id = mob.UniqId, Hp = mob.Hp })],
        };

    /// <summary>Returns the same message for a player with this result.</summary>
    public PlayerEndRoundData For(FightResultType roundResult) => new()
    {
        Frame = Frame, RoundHistory = RoundHistory, Mobs = Mobs, RoundResult = roundResult,
    };

    public override void Serialize(NetworkWriter writer)
    {
        writer.WritePacked(Frame);
        writer.Write(RoundHistory, static (to, value) => to.WritePacked((int)value));
        writer.Write(Mobs);
        writer.WritePacked((int)RoundResult);
    }

    public override void Deserialize(NetworkReader reader)
    {
        Frame = reader.ReadPacked();
        reader.Read(RoundHistory, static from => (WinnerType)from.ReadPacked());
        reader.Read(Mobs);
        RoundResult = (FightResultType)reader.ReadPacked();
    }

    public sealed class MobState : INetworkSerializable
    {
        public int Id { get; set; }

        public int Hp { get; set; }

        public void Serialize(NetworkWriter writer)
        {
            writer.WritePacked(Id);
            writer.WritePacked(Hp);
        }

        public void Deserialize(NetworkReader reader)
        {
            Id = reader.ReadPacked();
            Hp = reader.ReadPacked();
        }
    }
}
