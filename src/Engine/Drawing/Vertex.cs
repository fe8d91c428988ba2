using System.Numerics;
using System.Runtime.InteropServices;

namespace Kesh.Engine.Drawing;

/// <summary>Ready to draw: window pixels with y up, colour premultiplied with alpha.</summary>
[StructLayout(LayoutKind.Sequential)]
public struct Vertex(Vector2 position, float fill, uint color, Vector2 uv)
{
    public Vector2 Position = position;

    /// <summary>How far the picture is covered by the item's fill colour, 0 to 1.</summary>
    public float Fill = fill;

    public uint Color = color;
    public Vector2 Uv = uv;
}
