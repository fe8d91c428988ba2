namespace Kesh.Engine.Drawing;

/// <summary>Layers of drawing, from back to front.</summary>
public enum SortingLayer : byte
{
    Default,
    CellsSelf,
    Units,
    Effects,

    /// <summary>In front of the world, like canvases without a camera.</summary>
    Overlay,
}
