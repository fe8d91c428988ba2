namespace Kesh.Content.Battle;

/// <summary>
/// A kind of mob, which is a unit that belongs to neither side. Mobs appear on certain cells of the field.
/// </summary>
[DictionaryTemplate(29, "specialCells", "SpecialCells", "Специальные клетки"), Titled, Localized]
public sealed partial class SpecialCells : ContentEntity
{
    [Localized] public string Description;
    [Required] public ConfStruct Conf;
    [Asset(AssetKind.Picture), Required] public string Icon;
    [Asset(AssetKind.Effect)] public string PlacementFx;

    public sealed partial class ConfStruct : ContentEntity
    {
        /// <summary>Cells on which the mob may not appear in duels and adventures.</summary>
        [Key("disableCells1x1")] public List<PointInfo> DisableCells1x1;
        [Key("disableCells2x2")] public List<PointInfo> DisableCells2x2;
        [Required] public partial Cards? Card { get; }

        /// <summary>
        /// A cell, counted within one half of the field. Row 0 is the front row, next to the other half.
        /// </summary>
        public sealed partial class PointInfo : ContentEntity
        {
            [AtLeast(0)] public int Row;
            [AtLeast(0)] public int Col;
        }
    }
}
