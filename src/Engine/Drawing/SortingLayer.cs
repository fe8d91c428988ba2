namespace Kesh.Engine.Drawing;

/// <summary>The coarse order of drawing, from back to front.</summary>
public enum SortingLayer : byte
{
    Default,
    CellsSelf,
    Units,
    Effects,

    /// <summary>Canvases that lie over everything.</summary>
    Overlay,
}
