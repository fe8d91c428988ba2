using System.Numerics;

namespace Kesh.Engine.Drawing;

/// <summary>Settings for drawing a node and everything below it.</summary>
public struct DrawScope
{
    /// <summary>Transforms world units to window pixels: the camera's view, or the identity without a camera.</summary>
    public Matrix3x2 View;

    public SortingLayer Layer;

    public short Order;

    public float Alpha;

    /// <summary>Left, bottom, right and top edge of the visible part, in window pixels.</summary>
    public Vector4 Clip;

    /// <summary>
    /// Whether the node and everything below it take a single place in the drawing order. Their layers and orders then
    /// only decide what is in front within this group.
    /// </summary>
    public bool BeginsGroup;

    /// <summary>
    /// Whether the node and everything below it cover the previous frame while that dissolves. Otherwise they would
    /// shine through it at first.
    /// </summary>
    public bool CoversPreviousFrame;

    public static readonly Vector4 NoClip = new(
        float.NegativeInfinity, float.NegativeInfinity, float.PositiveInfinity, float.PositiveInfinity);

    public static DrawScope For(Matrix3x2 view) => new() { View = view, Alpha = 1f, Clip = NoClip };

    /// <summary>Layer and order as one number, to sort by.</summary>
    public uint SortKey
    {
        readonly get => ((uint)Layer << 16) | (ushort)(Order - short.MinValue);
        set => (Layer, Order) = ((SortingLayer)(value >> 16), (short)((value & 0xFFFF) + short.MinValue));
    }

    /// <summary>
    /// Sets layer and order. On an overlay canvas, layers of the world are raised, so that everything on the canvas
    /// stays in front of the world.
    /// </summary>
    public void SetOrder(SortingLayer layer, int order)
    {
        Layer = Layer >= SortingLayer.Overlay && layer < SortingLayer.Overlay ? SortingLayer.Overlay + (byte)layer : layer;
        Order = (short)Math.Clamp(order, short.MinValue, short.MaxValue);
    }

    public void ClipTo(Vector4 pixels) => Clip = new Vector4(
        Math.Max(Clip.X, pixels.X), Math.Max(Clip.Y, pixels.Y), Math.Min(Clip.Z, pixels.Z), Math.Min(Clip.W, pixels.W));
}
