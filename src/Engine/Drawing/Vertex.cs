using System.Numerics;
using System.Runtime.InteropServices;

namespace Kesh.Engine.Drawing;

/// <summary>
/// A corner that is ready to draw. Its position is in window pixels with y pointing up, and its colour is
/// premultiplied.
/// </summary>
[StructLayout(LayoutKind.Sequential)]
public struct Vertex(Vector2 position, float fill, uint color, Vector2 uv)
{
    public Vector2 Position = position;

    /// <summary>How much the fill colour covers the picture, from 0 to 1.</summary>
    public float Fill = fill;

    public uint Color = color;
    public Vector2 Uv = uv;
}
