using System.Numerics;
using Kesh.Engine.Clips;
using Kesh.Engine.Drawing;
using Kesh.Engine.Scenes;

namespace Kesh.Engine.Video;

/// <summary>
/// A short film. It is a sequence of pictures, a scene that a clip animates, or a scene that moves by itself.
/// </summary>
public sealed class VideoClip
{
    /// <summary>Creates a film from pictures that all have the same size.</summary>
    public VideoClip(string name, IReadOnlyList<Sprite> pictures, float picturesPerSecond)
    {
        Name = name;
        Pictures = pictures;
        Length = pictures.Count / picturesPerSecond;
        Size = pictures.Count > 0 ? pictures[0].Size : Vector2.One;
    }

    /// <summary>
    /// Creates a film from a scene that a clip animates. The scene fills a rectangle of the given size around its root.
    /// </summary>
    public VideoClip(string name, Template scene, Clip movement, Vector2 size)
    {
        Name = name;
        Scene = scene;
        Movement = movement;
        Length = movement.Length;
        Size = size;
    }

    /// <summary>
    /// Creates a film from a scene that moves and repeats by itself. The scene fills a rectangle of the given size
    /// around its root. It has to call <see cref="VideoPlayer.Begin"/> as soon as it shows something.
    /// </summary>
    public VideoClip(string name, Template scene, Vector2 size)
    {
        Name = name;
        Scene = scene;
        Length = float.PositiveInfinity;
        Size = size;
    }

    public string Name { get; }

    /// <summary>Length in seconds; infinite for a scene that moves by itself.</summary>
    public float Length { get; }

    public Vector2 Size { get; }

    internal IReadOnlyList<Sprite> Pictures { get; } = [];

    internal Template? Scene { get; }

    internal Clip? Movement { get; }
}
