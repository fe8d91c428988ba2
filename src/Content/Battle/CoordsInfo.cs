namespace Kesh.Content.Battle;

/// <summary>A cell of the grid, or an offset between two cells.</summary>
public sealed partial class CoordsInfo : ContentEntity
{
    [Inline] public CoordsInfoStruct Data;

    public sealed partial class CoordsInfoStruct : ContentEntity
    {
        public int Col;
        public int Row;
    }
}
