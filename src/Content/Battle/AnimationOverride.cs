namespace Kesh.Content.Battle;

/// <summary>An animation in place of the unit's own; the highest priority wins, an empty name counts as none.</summary>
public sealed partial class AnimationOverride : ContentEntity
{
    [Inline] public Info Data;

    public sealed partial class Info : ContentEntity
    {
        [Asset(AssetKind.Animation)] public string Animation;
        public int Priority;
    }
}
