namespace Kesh.Simulation.Numbers;

/// <summary>The time of a fight: it is counted in logic frames.</summary>
public static class LogicFrames
{
    /// <summary>Seconds of one frame. A little more than 1/60, so that a second has 59 whole frames.</summary>
    public const float Length = 0.016666668f;

    /// <summary>The only way from seconds to frames: multiplying by 60 gives other counts.</summary>
    /// <param name="seconds">Seconds that pass for the player.</param>
    /// <param name="speed">Above 1 for a fight that runs faster.</param>
    public static int FromSeconds(float seconds, float speed = 1f) => Rounding.Floor(seconds / (Length / speed));
}
