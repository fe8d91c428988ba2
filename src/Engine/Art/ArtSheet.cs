using System.Numerics;

namespace Kesh.Engine.Art;

/// <summary>Pictures of one group, packed into one image.</summary>
internal sealed record ArtSheet(int Width, int Height, PackedPixels Pixels, ArtEntry[] Entries)
{
    private const int LargePicture = 450 * 450;

    /// <summary>
    /// Whether the sheet holds large copies or other very large pictures, such as backgrounds. They have sheets and
    /// pages of their own, because each takes the space of many other pictures.
    /// </summary>
    public bool HasPageOfItsOwn => HasLargeCopies || Entries.Any(static e => IsBackground(e.Width, e.Height));

    private bool HasLargeCopies => Entries.Any(static e => LargeCopy.Is(e.Name));

    public static bool IsBackground(int width, int height) => width * height > LargePicture;

    /// <summary>
    /// Decompresses the pixels before a texture needs them, except those of large copies, which are rarely shown.
    /// </summary>
    public void UnpackEarly()
    {
        if (!HasLargeCopies)
        {
            Pixels.Unpack();
        }
    }
}

/// <summary>
/// Place of one picture on a sheet, in pixels. <c>PieceMin</c> and <c>PieceMax</c> are the corners of the piece of the
/// drawing that the picture shows, in drawing units with y pointing up.
/// </summary>
internal readonly record struct ArtEntry(
    string Name, int X, int Y, int Width, int Height, Vector2 PieceMin, Vector2 PieceMax);
