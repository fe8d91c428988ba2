namespace Kesh.Engine.Drawing;

/// <summary>
/// Consecutive quads that are drawn together, because they share their texture page, sort key and fill colour. An item
/// without quads comes from <see cref="DrawList.AddPreviousFrame"/>.
/// </summary>
public struct DrawItem
{
    public uint SortKey;
    public int FirstQuad;
    public int QuadCount;

    /// <summary>Page with the picture; null draws plain colour.</summary>
    public TexturePage? Page;

    public Rgba FillColor;
}
