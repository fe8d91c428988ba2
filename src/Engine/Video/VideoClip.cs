using System.Numerics;
using Kesh.Engine.Scenes;

namespace Kesh.Engine.Video;

/// <summary>
/// A film. It isn't a recording but a scene that moves and repeats by itself. As soon as the scene shows something, it
/// has to call <see cref="VideoPlayer.Begin"/>.
/// </summary>
/// <param name="Size">Size of the visible rectangle around the scene's root.</param>
public sealed record VideoClip(string Name, Template Scene, Vector2 Size);
