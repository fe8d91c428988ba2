using Kesh.Engine.Clips;

namespace Kesh.Engine.Skeletons;

/// <summary>A named animation of a figure: how its bones and parts differ from the rest pose over time.</summary>
public sealed class RigAnimation
{
    public required float Length { get; init; }

    /// <summary>
    /// Whether the author meant the animation to repeat. The caller that plays it decides whether it does.
    /// </summary>
    public required bool IsLoop { get; init; }

    public required BoneTrack[] Bones { get; init; }

    public required ShowTrack[] Shows { get; init; }

    public required OrderKey[] Orders { get; init; }

    public required EventKey[] Events { get; init; }
}

/// <summary>Changes of a bone over time, relative to the rest pose.</summary>
public sealed record BoneTrack(int Bone, Curve? Turn, Curve? Move, Curve? Size, Curve? Alpha);

/// <summary>Times at which a part appears and disappears. Before the first of them, the track has no effect.</summary>
public sealed record ShowTrack(int Part, ShowKey[] Keys);

public readonly record struct ShowKey(float Time, bool IsShown);

/// <summary>Drawing order of the parts from a certain time on. The rearmost part comes first.</summary>
public readonly record struct OrderKey(float Time, int[] Parts);

public readonly record struct EventKey(float Time, string Name);
