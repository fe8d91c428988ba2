namespace Kesh.Content.Battle.Targeting;

/// <summary>Decides which units are taken first if there are more than needed.</summary>
public sealed partial class TargetSorts : ContentEntity
{
    [Union("TargetSort"), Inline]
    [Variant<NoneTargetSort>("None")]
    [Variant<NearTargetSort>("Near")]
    [Variant<FarTargetSort>("Far")]
    [Variant<DistanceTargetSort>("Distance")]
    [Variant<HpTargetSort>("Hp")]
    [Variant<ShuffleTargetSort>("Shuffle")]
    [Variant<CardTypeTargetSort>("CardType")]
    public ContentEntity? Data;

    public sealed partial class NoneTargetSort : ContentEntity;

    /// <summary>Despite its name, this order starts with the farthest units.</summary>
    public sealed partial class NearTargetSort : ContentEntity;

    /// <summary>Despite its name, this order starts with the nearest units.</summary>
    public sealed partial class FarTargetSort : ContentEntity;

    public sealed partial class DistanceTargetSort : ContentEntity
    {
        public bool Ascending;
    }

    public sealed partial class HpTargetSort : ContentEntity
    {
        public bool Ascending;
    }

    public sealed partial class ShuffleTargetSort : ContentEntity;

    public sealed partial class CardTypeTargetSort : ContentEntity
    {
        [Required] public List<CardTypeStruct> Priority;
        public bool Ascending;
    }
}
