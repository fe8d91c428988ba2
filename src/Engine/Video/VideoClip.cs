using System.Numerics;
using Kesh.Engine.Clips;
using Kesh.Engine.Drawing;
using Kesh.Engine.Scenes;

namespace Kesh.Engine.Video;

/// <summary>
/// A small film: pictures one after the other, a little scene of nodes that a clip moves, or one that moves by itself.
/// </summary>
public sealed class VideoClip
{
    /// <summary>A sequence of pictures of one size.</summary>
    public VideoClip(string name, IReadOnlyList<Sprite> pictures, float picturesPerSecond)
    {
        Name = name;
        Pictures = pictures;
        Length = pictures.Count / picturesPerSecond;
        Size = pictures.Count > 0 ? pictures[0].Size : Vector2.One;
    }

    /// <summary>A scene that fills a rectangle of this size around its root.</summary>
    public VideoClip(string name, Template scene, Clip movement, Vector2 size)
    {
        Name = name;
        Scene = scene;
        Movement = movement;
        Length = movement.Length;
        Size = size;
    }

    /// <summary>
    /// A scene that moves by itself, and begins again by itself, for as long as it is played. It fills a rectangle of this size
    /// around its root, and tells the player by <see cref="VideoPlayer.Begin"/> when there is something to see.
    /// </summary>
    public VideoClip(string name, Template scene, Vector2 size)
    {
        Name = name;
        Scene = scene;
        Length = float.PositiveInfinity;
        Size = size;
    }

    public string Name { get; }

    /// <summary>In seconds.</summary>
    public float Length { get; }

    public Vector2 Size { get; }

    internal IReadOnlyList<Sprite> Pictures { get; } = [];

    internal Template? Scene { get; }

    internal Clip? Movement { get; }
}
