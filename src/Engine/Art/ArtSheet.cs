using System.Numerics;

namespace Kesh.Engine.Art;

/// <summary>Pictures of one group side by side: premultiplied RGBA, first row on top.</summary>
internal sealed record ArtSheet(int Width, int Height, byte[] Pixels, ArtEntry[] Entries)
{
    private const int LargePicture = 450 * 450;

    /// <summary>Whole backgrounds: they keep to sheets and pages of their own, since each would push out a hundred others.</summary>
    public bool HasBackgrounds => Entries.Any(static e => IsBackground(e.Width, e.Height));

    public static bool IsBackground(int width, int height) => width * height > LargePicture;
}

/// <summary>One picture on a sheet, in pixels, and the piece of its drawing that it shows, in drawing units with y up.</summary>
internal readonly record struct ArtEntry(
    string Name, int X, int Y, int Width, int Height, Vector2 PieceMin, Vector2 PieceMax);
