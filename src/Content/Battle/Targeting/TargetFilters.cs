namespace Kesh.Content.Battle.Targeting;

/// <summary>
/// Selects the units that can become targets. If the data doesn't name a kind of filter, all units are selected.
/// </summary>
public sealed partial class TargetFilters : ContentEntity
{
    [Union("TargetFilter"), Inline]
    [Variant<AllTargetFilterInfo>("All")]
    [Variant<CellsTargetFilterInfo>("Cells")]
    [Variant<RelativeCellsTargetFilterInfo>("RelativeCells")]
    [Variant<ColumnsTargetFilterInfo>("Columns")]
    [Variant<RowsTargetFilterInfo>("Rows")]
    [Variant<NearTargetFilter>("Near")]
    [Variant<FarTargetFilter>("Far")]
    [Variant<NearColumnTargetFilter>("NearColumn")]
    [Variant<FarColumnTargetFilter>("FarColumn")]
    [Variant<AttackTargetFilter>("Attack")]
    [Variant<NewCollisionsTargetFilter>("NewCollisions")]
    [Variant<InteractorTargetFilter>("Interactor")]
    public ContentEntity? Data;

    public sealed partial class AllTargetFilterInfo : ContentEntity;

    /// <summary>
    /// Selects the units on certain cells. Rows and columns are counted over the whole grid, not within one half.
    /// </summary>
    public sealed partial class CellsTargetFilterInfo : ContentEntity
    {
        [Required] public List<CoordsInfo> Cells;
    }

    public sealed partial class RelativeCellsTargetFilterInfo : ContentEntity
    {
        [Required] public List<CoordsInfo> Cells;
        public bool Mirror;
    }

    public sealed partial class ColumnsTargetFilterInfo : ContentEntity
    {
        [Required] public List<int> Cols;

        /// <summary>
        /// Whether units behind the caster are left out. These are the units below it if it fights for Blue, and
        /// otherwise those above it.
        /// </summary>
        public bool Forward;
    }

    public sealed partial class RowsTargetFilterInfo : ContentEntity
    {
        [Required] public List<int> Rows;
    }

    public sealed partial class NearTargetFilter : ContentEntity
    {
        /// <summary>Maximum distance from the caster, in rows.</summary>
        [Above(0)] public float Distance;
        public bool Forward;
    }

    public sealed partial class FarTargetFilter : ContentEntity
    {
        public float Distance;
        public bool Forward;
    }

    public sealed partial class NearColumnTargetFilter : ContentEntity
    {
        [Above(0)] public float Distance;
        public bool Forward;
    }

    public sealed partial class FarColumnTargetFilter : ContentEntity
    {
        public float Distance;
        public bool Forward;
    }

    /// <summary>Selects the enemy that the caster would attack now: the nearest one ahead within its reach.</summary>
    public sealed partial class AttackTargetFilter : ContentEntity;

    public sealed partial class NewCollisionsTargetFilter : ContentEntity;

    /// <summary>
    /// Selects the other unit in the event that triggered the talent, such as the killer or the unit that hit a castle.
    /// </summary>
    public sealed partial class InteractorTargetFilter : ContentEntity;
}
