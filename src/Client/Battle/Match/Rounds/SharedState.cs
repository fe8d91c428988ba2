using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// State of the battle, which <see cref="BattleMemory"/> updates from the room's messages. Every client has one, so
/// that any of them can continue the battle as the master.
/// </summary>
/// <remarks>Members whose names end in "Time" are in milliseconds of the battle clock.</remarks>
public sealed class SharedState : INetworkSerializable
{
    /// <summary>End time of a preparation or a turn that has no time limit.</summary>
    public const int Never = int.MaxValue;

    /// <summary>Length from which a preparation or a turn counts as having no time limit, in seconds.</summary>
    private const float Longest = 1000f;

    /// <summary>
    /// Phase of the round. The preparation begins when this client's player gets their cards, which may be a little
    /// earlier or later than for other players.
    /// </summary>
    public RoundPhase Phase { get; set; }

    public bool IsPreparation => Phase == RoundPhase.Preparing;

    /// <summary>Whether the preparation is over and the round has no result yet.</summary>
    public bool WaitForRoundFinish => Phase == RoundPhase.Fighting;

    /// <summary>Whether the master has started the battle. Not sent with the state.</summary>
    public bool HasBegun { get; set; }

    /// <summary>
    /// Whether the battle has a result, or this client's player has given up. Not sent with the state.
    /// </summary>
    public bool IsOver { get; set; }

    public int RoundIndex { get; set; }

    /// <summary>
    /// Maximum length of the latest fight, including the reveal of the opponents' units, in logic frames.
    /// </summary>
    public int TotalFightFrames { get; set; }

    /// <summary>Time left of the preparation, in seconds.</summary>
    public float PrepareTimer { get; set; }

    /// <summary>
    /// Time left of the fight, including the reveal of the opponents' units, in seconds. Not sent with the state.
    /// </summary>
    public float FightTimer { get; set; }

    /// <summary>Maximum length of the preparation, or of one turn in co-op battles, in seconds.</summary>
    public float PrepareDuration { get; set; }

    /// <summary>Winner of each round so far. Not sent with the state.</summary>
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
    /// Returns how much time is left between now and the finish, in seconds. The arguments are in milliseconds of the
    /// battle clock.
    /// </summary>
    public static float GetRest(int now, int start, int finish)
    {
        var total = unchecked(finish - start) / 1000f;
        return Math.Clamp(total - (unchecked(now - start) / 1000f), 0f, MathF.Max(0f, total));
    }

    /// <summary>
    /// Copies what the master reports about each player: their turn, whether they are ready, and whether they have
    /// minimized the game's window. The times of preparation and fight stay as they are; otherwise, a master could stop
    /// the battle forever.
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
    /// Marks all placed units as stationary. Call this only after their fight has been set up, because the length of
    /// the reveal depends on which units are new.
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
