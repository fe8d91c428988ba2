using Kesh.Engine.Clips;

namespace Kesh.Engine.Skeletons;

/// <summary>One named movement of a figure. What has no track stays as at rest.</summary>
public sealed class RigAnimation
{
    public required float Length { get; init; }

    /// <summary>What the author meant it for. Whoever plays it decides by itself.</summary>
    public required bool IsLoop { get; init; }

    public required BoneTrack[] Bones { get; init; }

    public required ShowTrack[] Shows { get; init; }

    public required OrderKey[] Orders { get; init; }

    public required EventKey[] Events { get; init; }
}

/// <summary>How one bone moves relative to rest.</summary>
public sealed record BoneTrack(int Bone, Curve? Turn, Curve? Move, Curve? Size, Curve? Alpha);

/// <summary>When one part appears and disappears. Before the first key it is as at rest.</summary>
public sealed record ShowTrack(int Part, ShowKey[] Keys);

public readonly record struct ShowKey(float Time, bool IsShown);

/// <summary>From this time on the parts lie like this, from back to front.</summary>
public readonly record struct OrderKey(float Time, int[] Parts);

public readonly record struct EventKey(float Time, string Name);
