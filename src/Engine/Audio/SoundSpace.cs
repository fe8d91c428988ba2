using System.Numerics;
using Kesh.Engine.Clips;

namespace Kesh.Engine.Audio;

public enum RollOff { Logarithmic, Linear, Custom }

/// <summary>
/// How a sound depends on its position relative to the listener. In the curves, a distance of 1 stands for
/// <see cref="MaxDistance"/>.
/// </summary>
public sealed class SoundSpace
{
    public RollOff RollOff { get; init; }

    /// <summary>
    /// Distance in world units up to which the sound has its full volume. With <see cref="RollOff.Custom"/>,
    /// <see cref="Volume"/> decides instead.
    /// </summary>
    public float MinDistance { get; init; } = 1f;

    /// <summary>Distance in world units beyond which the sound gets no quieter.</summary>
    public float MaxDistance { get; init; } = 550f;

    /// <summary>Volume by distance, for <see cref="RollOff.Custom"/>.</summary>
    public Curve Volume { get; init; } = Curve.Parse("0:1~linear 1:0");

    /// <summary>
    /// How strongly distance and direction affect the sound, from 0 to 1. With 0, the sound is equally loud everywhere.
    /// The value can depend on the distance.
    /// </summary>
    public Curve Blend { get; init; } = Curve.Parse("0:0");

    /// <summary>Angle over which the sound is spread, in degrees. With 180, both ears hear it equally.</summary>
    public Curve Spread { get; init; } = Curve.Parse("0:0");

    /// <summary>Returns the volume for the left and the right ear.</summary>
    internal Vector2 Hear(Vector2 fromListener)
    {
        var distance = fromListener.Length();
        var share = Math.Clamp(distance / MaxDistance, 0f, 1f);
        var blend = Blend.At(share);
        if (blend <= 0f)
        {
            return Vector2.One;
        }

        var near = Math.Clamp(distance, MinDistance, Math.Max(MinDistance, MaxDistance));
        var loudness = RollOff switch
        {
            RollOff.Linear => 1f - ((near - MinDistance) / Math.Max(MaxDistance - MinDistance, 1e-3f)),
            RollOff.Custom => Volume.At(share),
            _ => MinDistance / near,
        };
        var side = fromListener.X / Math.Max(distance, MinDistance) * blend * (1f - Math.Clamp(Spread.At(share) / 180f, 0f, 1f));
        return float.Lerp(1f, loudness, blend) * new Vector2(Math.Min(1f, 1f - side), Math.Min(1f, 1f + side));
    }
}
