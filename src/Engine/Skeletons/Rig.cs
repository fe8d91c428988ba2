using System.Numerics;

namespace Kesh.Engine.Skeletons;

/// <summary>
/// A bone, with its joint at a point of the drawing. In the rest pose, bones don't change the drawing.
/// </summary>
/// <param name="Parent">
/// Index of the bone that this one is attached to; -1 for a root. Parents come before their children.
/// </param>
public readonly record struct Bone(string Name, int Parent, Vector2 At);

/// <summary>A piece of the drawing that one bone moves.</summary>
public readonly record struct Part(string Name, int Bone, bool IsShown);

/// <summary>One drawn figure: its drawing, bones, parts and animations, in the coordinates of the drawing.</summary>
public sealed class Rig
{
    public required string Path { get; init; }

    /// <summary>Path of the drawing, whose top-level groups are the parts.</summary>
    public required string ArtPath { get; init; }

    /// <summary>Size of a drawing unit, in hundredths of a world unit.</summary>
    public required float Scale { get; init; }

    /// <summary>The point of the drawing that is at the figure's position.</summary>
    public required Vector2 Origin { get; init; }

    public required Bone[] Bones { get; init; }

    /// <summary>Parts from back to front.</summary>
    public required Part[] Parts { get; init; }

    public required Dictionary<string, RigAnimation> Animations { get; init; }
}
