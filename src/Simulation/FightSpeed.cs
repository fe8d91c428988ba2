using Kesh.Simulation.Numbers;

namespace Kesh.Simulation;

/// <summary>How fast a fight runs: at its ordinary speed, then boosted, then boosted for good.</summary>
public sealed record FightSpeed
{
    /// <summary>A quarter of the largest number: "never", with room for sums.</summary>
    public const float Endless = 8.5070587e37f;

    /// <summary>Of the whole fight; both boosts contain it already.</summary>
    public float Factor { get; init; } = 1f;

    /// <summary>Seconds until the first boost.</summary>
    public float BoostTimer { get; init; } = Endless;

    public float BoostFactor { get; init; } = 1f;

    /// <summary>Further seconds until the final boost.</summary>
    public float FinalBoostTimer { get; init; } = Endless;

    public float FinalBoostFactor { get; init; } = 1f;

    /// <summary>Logic frames in the first seconds of a fight.</summary>
    public int GetFrames(float seconds)
    {
        var final = MathF.Max(0f, seconds - (BoostTimer + FinalBoostTimer));
        var boosted = MathF.Max(0f, seconds - final - BoostTimer);
        return LogicFrames.FromSeconds(MathF.Min(seconds, BoostTimer), Factor)
            + LogicFrames.FromSeconds(boosted, BoostFactor)
            + LogicFrames.FromSeconds(final, FinalBoostFactor);
    }

    /// <summary>How much of the next frame has passed as well, 0 to 1: a display shows units on their way to it.</summary>
    public float GetShare(float seconds)
    {
        var (since, factor) = seconds > BoostTimer + FinalBoostTimer ? (BoostTimer + FinalBoostTimer, FinalBoostFactor)
            : seconds > BoostTimer ? (BoostTimer, BoostFactor)
            : (0f, Factor);
        var frames = (seconds - since) / (LogicFrames.Length / factor);
        return frames - MathF.Floor(frames);
    }

    /// <summary>
    /// Logic frames of a whole round. Its time counts from the moment when its units were ready, so whoever starts the
    /// fight later than the reveal lasts runs fewer.
    /// </summary>
    /// <param name="fight">Seconds that the fight lasts.</param>
    /// <param name="reveal">Seconds in which the opponent's units appear.</param>
    /// <param name="lateness">Seconds from ready units to the first frame; without a display, the reveal.</param>
    public int GetRoundFrames(float fight, float reveal, float lateness) =>
        GetFrames(fight + reveal) - (GetFrames(fight) - GetFrames(fight - lateness));

    /// <summary>The speed at which a frame runs.</summary>
    public float GetFactor(int frame)
    {
        if (!IsBoosted(frame))
        {
            return Factor;
        }

        var boosted = frame - LogicFrames.FromSeconds(BoostTimer, Factor);
        return boosted <= LogicFrames.FromSeconds(FinalBoostTimer, BoostFactor) ? BoostFactor : FinalBoostFactor;
    }

    public bool IsBoosted(int frame) => frame > LogicFrames.FromSeconds(BoostTimer, Factor);
}
