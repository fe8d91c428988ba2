namespace Kesh.Simulation.Numbers;

/// <summary>Converts time to logic frames, in which fights are calculated.</summary>
public static class LogicFrames
{
    /// <summary>
    /// Length of a frame in seconds. It is slightly more than 1/60, so that a second has 59 whole frames.
    /// </summary>
    public const float Length = 0.016666668f;

    /// <summary>
    /// Converts seconds to whole frames. Don't multiply by 60 instead, because that gives other results.
    /// </summary>
    /// <param name="seconds">
    /// Time that passes for the player while the fight runs at <paramref name="speed"/>, in seconds.
    /// </param>
    /// <param name="speed">Speed of the fight; above 1 it runs faster.</param>
    public static int FromSeconds(float seconds, float speed = 1f) => Rounding.Floor(seconds / (Length / speed));
}
