using System.Numerics;

namespace Kesh.Engine.Art;

/// <summary>Pictures of one group side by side: premultiplied RGBA, first row on top.</summary>
internal sealed record ArtSheet(int Width, int Height, byte[] Pixels, ArtEntry[] Entries)
{
    private const int LargePicture = 450 * 450;

    /// <summary>
    /// Whether it holds whole backgrounds or large copies. They keep to sheets and pages of their own, because each would push
    /// out many others.
    /// </summary>
    public bool HasPageOfItsOwn => Entries.Any(static e => IsBackground(e.Width, e.Height) || LargeCopy.Is(e.Name));

    public static bool IsBackground(int width, int height) => width * height > LargePicture;
}

/// <summary>One picture on a sheet, in pixels, and the piece of its drawing that it shows, in drawing units with y up.</summary>
internal readonly record struct ArtEntry(
    string Name, int X, int Y, int Width, int Height, Vector2 PieceMin, Vector2 PieceMax);
