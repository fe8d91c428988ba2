namespace Kesh.Engine.Skeletons;

/// <summary>A skeleton in the world. Its animations blend into each other.</summary>
public sealed class WorldSkeleton : Skeleton
{
    protected override float UnitSize => 1f;

    protected override float MixSeconds => 0.1f;
}
