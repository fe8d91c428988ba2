using Kesh.Simulation.Numbers;

namespace Kesh.Simulation;

/// <summary>
/// Speed of a fight over time: normal at first, then boosted, then with the final boost until its end.
/// </summary>
public sealed record FightSpeed
{
    /// <summary>
    /// Stands for "never", in seconds. It is a quarter of the largest float, so that sums don't overflow.
    /// </summary>
    public const float Endless = 8.5070587e37f;

    /// <summary>Speed before the first boost; 1 is normal. The factors of the two boosts already include it.</summary>
    public float Factor { get; init; } = 1f;

    /// <summary>Time until the first boost, in seconds.</summary>
    public float BoostTimer { get; init; } = Endless;

    public float BoostFactor { get; init; } = 1f;

    /// <summary>Time from the first boost to the final one, in seconds.</summary>
    public float FinalBoostTimer { get; init; } = Endless;

    public float FinalBoostFactor { get; init; } = 1f;

    /// <summary>Returns the number of whole logic frames in the first <paramref name="seconds"/> of a fight.</summary>
    public int GetFrames(float seconds)
    {
        var final = MathF.Max(0f, seconds - (BoostTimer + FinalBoostTimer));
        var boosted = MathF.Max(0f, seconds - final - BoostTimer);
        return LogicFrames.FromSeconds(MathF.Min(seconds, BoostTimer), Factor)
            + LogicFrames.FromSeconds(boosted, BoostFactor)
            + LogicFrames.FromSeconds(final, FinalBoostFactor);
    }

    /// <summary>
    /// Returns how much of the time until the next frame has passed, from 0 to 1. Displays use it to move units
    /// smoothly.
    /// </summary>
    public float GetShare(float seconds)
    {
        var (since, factor) = seconds > BoostTimer + FinalBoostTimer ? (BoostTimer + FinalBoostTimer, FinalBoostFactor)
            : seconds > BoostTimer ? (BoostTimer, BoostFactor)
            : (0f, Factor);
        var frames = (seconds - since) / (LogicFrames.Length / factor);
        return frames - MathF.Floor(frames);
    }

    /// <summary>Returns the speed at which a frame runs; 1 is normal.</summary>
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
