namespace Kesh.Engine.Skeletons;

/// <summary>
/// A skeleton on a canvas. One drawing unit is one canvas unit, unless the skeleton has a scale of its own. Animations
/// change without blending.
/// </summary>
public sealed class UiSkeleton : Skeleton
{
    protected override float UnitSize => 100f;

    protected override float MixSeconds => 0f;
}
