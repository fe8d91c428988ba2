using System.Numerics;
using Kesh.Engine.Clips;

namespace Kesh.Engine.Audio;

public enum RollOff { Logarithmic, Linear, Custom }

/// <summary>How a sound changes with its distance from the listener. Curves run from 0 here to 1 at the far end.</summary>
public sealed class SoundSpace
{
    public RollOff RollOff { get; init; }

    /// <summary>Nearer than this a sound gets no louder.</summary>
    public float MinDistance { get; init; } = 1f;

    /// <summary>Farther than this a sound gets no quieter.</summary>
    public float MaxDistance { get; init; } = 550f;

    /// <summary>Loudness of <see cref="RollOff.Custom"/>.</summary>
    public Curve Volume { get; init; } = Curve.Parse("0:1~linear 1:0");

    /// <summary>0 ignores the place, 1 takes it in full.</summary>
    public Curve Blend { get; init; } = Curve.Parse("0:0");

    /// <summary>Degrees over which a sound is spread: at 180 it comes from everywhere.</summary>
    public Curve Spread { get; init; } = Curve.Parse("0:0");

    /// <summary>Loudness in the left and the right ear.</summary>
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
        var side = fromListener.X / near * blend * (1f - Math.Clamp(Spread.At(share) / 180f, 0f, 1f));
        return float.Lerp(1f, loudness, blend) * new Vector2(Math.Min(1f, 1f - side), Math.Min(1f, 1f + side));
    }
}
