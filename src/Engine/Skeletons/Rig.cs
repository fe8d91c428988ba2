using System.Numerics;

namespace Kesh.Engine.Skeletons;

/// <summary>A joint. Its place is that of the drawing at rest, so at rest every transform is none at all.</summary>
/// <param name="Parent">Index of the bone that carries this one; -1 for none. Parents stand before children.</param>
public readonly record struct Bone(string Name, int Parent, Vector2 At);

/// <summary>One cut-out piece of the drawing, moved by one bone.</summary>
public readonly record struct Part(string Name, int Bone, bool IsShown);

/// <summary>One drawn figure: its picture, joints, pieces and movements, in the drawing's own coordinates.</summary>
public sealed class Rig
{
    public required string Path { get; init; }

    /// <summary>The drawing whose top-level groups are the parts.</summary>
    public required string ArtPath { get; init; }

    /// <summary>Hundredths of a world unit in one drawing unit.</summary>
    public required float Scale { get; init; }

    /// <summary>The point of the drawing that stands on the ground.</summary>
    public required Vector2 Origin { get; init; }

    public required Bone[] Bones { get; init; }

    /// <summary>From back to front.</summary>
    public required Part[] Parts { get; init; }

    public required Dictionary<string, RigAnimation> Animations { get; init; }
}
