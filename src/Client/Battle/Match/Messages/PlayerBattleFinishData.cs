/*
 * Packs a battle's outcome for one recipient: the opponent's nick, the overall winner, the past
 * rounds' winners and the recipient's own result. Create fills it on the sending side. Serialize
 * writes the values without field names, so Deserialize has to read them in exactly the same
 * order.
 */
using Kesh.Client.Battle.Match.Players;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>Message saying that the battle is over.</summary>
[NetworkEvent(NetPlayerEvent.BattleFinish)]
public sealed class PlayerBattleFinishData : BaseData
{
    public string OpponentNick { get; set; } = "";

    public WinnerType BattleWinnerType { get; set; }

    public List<WinnerType> RoundHistory { get; init; } = [];

    /// <summary>Result for the player who receives the message.</summary>
    public FightResultType BattleResult { get; set; }

    /// <summary>
    /// Copies the history into a new list, so later changes to the caller's collection don't reach
    /// the message.
    /// </summary>
    public static PlayerBattleFinishData Create(
        IEnumerable<WinnerType> winHistory, WinnerType winner, FightResultType battleResult, OpponentInfo opponent) => new()
        {
            OpponentNick = opponent.Nick, BattleWinnerType = winner, RoundHistory = [.. winHistory], BattleResult = battleResult,
        };

    public override void Serialize(NetworkWriter writer)
    {
        writer.Write(OpponentNick);
        writer.WritePacked((int)BattleWinnerType);
        writer.Write(RoundHistory, static (to, value) => to.WritePacked((int)value));
        writer.WritePacked((int)BattleResult);
    }

    public override void Deserialize(NetworkReader reader)
    {
        OpponentNick = reader.ReadString();
        BattleWinnerType = (WinnerType)reader.ReadPacked();
        // Fills the existing list, because RoundHistory can be assigned only during construction.
        reader.Read(RoundHistory, static from => (WinnerType)from.ReadPacked());
        BattleResult = (FightResultType)reader.ReadPacked();
    }
}
