using System.Numerics;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;
using Kesh.Simulation.Bullets;

namespace Kesh.Client.Battle.View;

/// <summary>The picture of a bullet in flight. Its drawing flies downwards.</summary>
public sealed class BulletView : Component
{
    /// <summary>How far a lobbed one rises for each time that it grows.</summary>
    private const float Rise = 1.4f;

    /// <summary>Bullets fly at the height of a fighter's chest.</summary>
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

    /// <param name="at">On the ground.</param>
    /// <param name="isUp">The way it flies on the screen.</param>
    /// <param name="scale">Of everything on the field there.</param>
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
