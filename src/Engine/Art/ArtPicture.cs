using System.Numerics;

namespace Kesh.Engine.Art;

/// <summary>A drawing, or a part of one, as premultiplied RGBA pixels.</summary>
internal sealed record ArtPicture(string Name, int Width, int Height, byte[] Pixels, Vector2 PieceMin, Vector2 PieceMax);
