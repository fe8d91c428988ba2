namespace Kesh.Content.Battle;

/// <summary>
/// Replaces one of the unit's own animations. If several effects replace the same one, the highest priority wins. An
/// empty name replaces nothing.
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
