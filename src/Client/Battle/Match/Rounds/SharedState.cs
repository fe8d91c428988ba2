using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// How the battle stands, by the room's messages. <see cref="BattleMemory"/> writes it, and all others read it here. Every client has
/// one, so that any of them can go on as master. Times are those of the battle clock, in milliseconds.
/// </summary>
public sealed class SharedState : INetworkSerializable
{
    /// <summary>The end of what has none.</summary>
    public const int Never = int.MaxValue;

    /// <summary>Seconds: what lasts longer has no end.</summary>
    private const float Longest = 1000f;

    /// <summary>How far the round is for this client's player. On the wire it is two flags.</summary>
    public RoundPhase Phase { get; set; }

    public bool IsPreparation => Phase == RoundPhase.Preparing;

    /// <summary>A fight is running.</summary>
    public bool WaitForRoundFinish => Phase == RoundPhase.Fighting;

    /// <summary>Whether the master has started the battle. Stays on this machine.</summary>
    public bool HasBegun { get; set; }

    /// <summary>Whether the battle has a result, or this client's player has given up. Stays on this machine.</summary>
    public bool IsOver { get; set; }

    public int RoundIndex { get; set; }

    /// <summary>Logic frames of the running fight.</summary>
    public int TotalFightFrames { get; set; }

    /// <summary>Seconds left.</summary>
    public float PrepareTimer { get; set; }

    /// <summary>Seconds left. Stays on this machine.</summary>
    public float FightTimer { get; set; }

    /// <summary>Seconds.</summary>
    public float PrepareDuration { get; set; }

    /// <summary>Who won each round. Stays on this machine.</summary>
    public List<WinnerType> RoundHistory { get; private set; } = [];

    public List<SharedPlayerStateInfo> States { get; private set; } = [];

    public int StartRoundTime { get; set; }

    public int FinishRoundPrepareTime { get; set; }

    public int StartFightTime { get; set; }

    public int FinishFightTime { get; set; }

    public int StartRoundFightTime { get; set; }

    public static int GetFinishTime(int start, float seconds) =>
        seconds < Longest ? unchecked(start + (int)(seconds * 1000f)) : Never;

    /// <summary>
    /// Takes over the master's word on turns and on whose window is in front. The times of preparation and fight stay this game's own;
    /// otherwise a master could stop the battle for ever. Players who aren't known here are left out, and the order stays.
    /// </summary>
    public void Fill(SharedState other)
    {
        foreach (var state in States)
        {
            if (other.States.Find(candidate => candidate.PlayerId == state.PlayerId) is { } received)
            {
                state.Fill(received);
            }
        }
    }

    public SharedPlayerStateInfo? GetState(Player? player) =>
        player == null ? null : GetState(player.PlayerId);

    public SharedPlayerStateInfo? GetState(int playerId) => States.Find(state => state.PlayerId == playerId);

    /// <summary>
    /// Makes all placed units stationary. Call it once their fight has been set up: in their first fight they are new, and the length of the
    /// reveal depends on it.
    /// </summary>
    public void Settle() => States.ForEach(static seat => seat.SquadInfo = seat.SquadInfo.ConvertAll(static unit => unit with { IsStationary = true }));

    public void Clear()
    {
        Phase = RoundPhase.None;
        HasBegun = IsOver = false;
        RoundIndex = TotalFightFrames = 0;
        PrepareTimer = PrepareDuration = 0f;
        StartRoundTime = FinishRoundPrepareTime = StartFightTime = FinishFightTime = StartRoundFightTime = 0;
        RoundHistory = [];
        States = [];
    }

    public void Serialize(NetworkWriter writer)
    {
        writer.Write(IsPreparation);
        writer.Write(WaitForRoundFinish);
        writer.WritePacked(RoundIndex);
        writer.WritePacked(TotalFightFrames);
        writer.Write(PrepareTimer);
        writer.Write(PrepareDuration);
        writer.Write(States);
        writer.Write(StartRoundTime);
        writer.Write(FinishRoundPrepareTime);
        writer.Write(StartFightTime);
        writer.Write(FinishFightTime);
        writer.Write(StartRoundFightTime);
    }

    public void Deserialize(NetworkReader reader)
    {
        var (isPreparation, waitForRoundFinish) = (reader.ReadBoolean(), reader.ReadBoolean());
        Phase = isPreparation ? RoundPhase.Preparing : waitForRoundFinish ? RoundPhase.Fighting : RoundPhase.None;
        RoundIndex = reader.ReadPacked();
        TotalFightFrames = reader.ReadPacked();
        PrepareTimer = reader.ReadSingle();
        PrepareDuration = reader.ReadSingle();
        reader.Read(States);
        StartRoundTime = reader.ReadInt32();
        FinishRoundPrepareTime = reader.ReadInt32();
        StartFightTime = reader.ReadInt32();
        FinishFightTime = reader.ReadInt32();
        StartRoundFightTime = reader.ReadInt32();
    }
}
