using System.Numerics;

namespace Kesh.Engine.Art;

/// <summary>Premultiplied RGBA pixels of a drawing or one of its parts.</summary>
internal sealed record ArtPicture(string Name, int Width, int Height, ArtPixels Pixels, Vector2 PieceMin, Vector2 PieceMax);
