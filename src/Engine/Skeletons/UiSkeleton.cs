namespace Kesh.Engine.Skeletons;

/// <summary>A skeleton on a canvas: one drawing unit is one canvas unit, and a new animation shows at once.</summary>
public sealed class UiSkeleton : Skeleton
{
    /// <summary>Stands still, with the pose that it has.</summary>
    public bool IsFrozen { get; set; }

    protected override float UnitSize => 100f;

    protected override float MixSeconds => 0f;

    public override void Update()
    {
        if (!IsFrozen)
        {
            base.Update();
        }
    }
}
