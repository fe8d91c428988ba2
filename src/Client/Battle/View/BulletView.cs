using System.Numerics;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;
using Kesh.Simulation.Bullets;

namespace Kesh.Client.Battle.View;

/// <summary>The view of a flying bullet. Its drawing points downwards.</summary>
public sealed class BulletView : Component
{
    /// <summary>
    /// Height that a ballistic bullet gains if it grows to double size, in world units before scaling.
    /// </summary>
    private const float Rise = 1.4f;

    /// <summary>Height at which bullets fly, in world units before scaling: roughly that of a unit's chest.</summary>
    private const float Height = 0.5f;

    public required WorldSkeleton Skeleton { get; init; }

    public BattleBullet? Bullet { get; private set; }

    public void Init(BattleBullet bullet)
    {
        Bullet = bullet;
        if (Skeleton.Play("start", loop: false))
        {
            return;
        }

        Skeleton.Play("idle", loop: true);
    }

    /// <param name="at">Position on the ground below the bullet.</param>
    /// <param name="isUp">Whether the bullet flies upwards on the screen.</param>
    /// <param name="scale">Size at which things are drawn at this place.</param>
    public void Place(Vector2 at, bool isUp, float scale)
    {
        if (Skeleton.IsComplete)
        {
            Skeleton.Play("idle", loop: true);
        }

        var flight = Bullet!.FlightScale;
        Node.LocalPosition = at + new Vector2(0f, (Height + ((flight - 1f) * Rise)) * scale);
        Node.LocalScale = new Vector2(scale * flight);
        Node.LocalRotation = isUp ? 180f : 0f;
    }

    public void Release()
    {
        Bullet = null;
        Node.ActiveSelf = false;
    }
}
