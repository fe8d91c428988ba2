using System.Numerics;

namespace Kesh.Engine.Drawing;

/// <summary>What a node and everything below it is drawn with.</summary>
public struct DrawScope
{
    /// <summary>From world units to window pixels: the camera's view, or nothing on an overlay canvas.</summary>
    public Matrix3x2 View;

    public SortingLayer Layer;

    public short Order;

    public float Alpha;

    /// <summary>In window pixels: left, bottom, right, top.</summary>
    public Vector4 Clip;

    /// <summary>All that follows below takes one place in the order; layers and orders count only among themselves there.</summary>
    public bool BeginsGroup;

    public static readonly Vector4 NoClip = new(
        float.NegativeInfinity, float.NegativeInfinity, float.PositiveInfinity, float.PositiveInfinity);

    public static DrawScope For(Matrix3x2 view) => new() { View = view, Alpha = 1f, Clip = NoClip };

    /// <summary>Layer and order as one number that sorts.</summary>
    public readonly uint SortKey => ((uint)Layer << 16) | (ushort)(Order - short.MinValue);

    /// <summary>Inside a canvas that lies over everything the layers start anew, from that canvas up.</summary>
    public void SetOrder(SortingLayer layer, int order)
    {
        Layer = Layer >= SortingLayer.Overlay && layer < SortingLayer.Overlay ? SortingLayer.Overlay + (byte)layer : layer;
        Order = (short)Math.Clamp(order, short.MinValue, short.MaxValue);
    }

    public void ClipTo(Vector4 pixels) => Clip = new Vector4(
        Math.Max(Clip.X, pixels.X), Math.Max(Clip.Y, pixels.Y), Math.Min(Clip.Z, pixels.Z), Math.Min(Clip.W, pixels.W));
}
