namespace Kesh.Core.Time;

/// <summary>
/// The fixed steps of a fight. Every conversion from seconds goes through here, in single precision and rounded
/// down, so that all machines agree: one second is 59 frames.
/// </summary>
public static class LogicFrames
{
    public const float FrameTime = 0.016666668f;

    public static int FromSeconds(float seconds) => (int)MathF.Floor(seconds / FrameTime);
}
