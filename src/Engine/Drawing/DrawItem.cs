namespace Kesh.Engine.Drawing;

/// <summary>Neighbouring quads of one picture page that share their order and fill colour.</summary>
public struct DrawItem
{
    public uint SortKey;
    public int FirstQuad;
    public int QuadCount;

    /// <summary>None draws plain colour.</summary>
    public TexturePage? Page;

    public Rgba FillColor;
}
