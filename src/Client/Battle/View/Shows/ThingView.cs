using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.View.Shows;

/// <summary>The view of one of the <see cref="FlyingThings"/>.</summary>
public sealed class ThingView : Component
{
    public required WorldSkeleton Skeleton { get; init; }

    public void Release() => Node.ActiveSelf = false;
}
