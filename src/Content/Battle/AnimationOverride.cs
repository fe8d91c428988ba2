namespace Kesh.Content.Battle;

/// <summary>
/// An animation that a unit shows instead of its own. If several effects replace the same one, the highest priority
/// wins. An empty name replaces nothing.
/// </summary>
public sealed partial class AnimationOverride : ContentEntity
{
    [Inline] public Info Data;

    public sealed partial class Info : ContentEntity
    {
        [Asset(AssetKind.Animation)] public string Animation;
        public int Priority;
    }
}
