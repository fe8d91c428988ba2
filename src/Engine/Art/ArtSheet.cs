using System.Numerics;

namespace Kesh.Engine.Art;

/// <summary>Pictures of one group side by side: premultiplied RGBA, first row on top.</summary>
internal sealed record ArtSheet(int Width, int Height, byte[] Pixels, ArtEntry[] Entries);

/// <summary>One picture on a sheet, in pixels, and the piece of its drawing that it shows, in drawing units with y up.</summary>
internal readonly record struct ArtEntry(
    string Name, int X, int Y, int Width, int Height, Vector2 PieceMin, Vector2 PieceMax);
