namespace Kesh.Engine.Drawing;

/// <summary>Layers of drawing, from back to front.</summary>
public enum SortingLayer : byte
{
    Default,
    CellsSelf,
    Units,
    Effects,

    /// <summary>Canvases in front of everything else.</summary>
    Overlay,
}
