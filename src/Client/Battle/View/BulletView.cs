using System.Numerics;
using Kesh.Content.Facts;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;
using Kesh.Simulation.Bullets;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.View;

/// <summary>The view of a flying bullet. Its drawing points downwards, unless it is a wave.</summary>
public sealed class BulletView : Component
{
    /// <summary>
    /// Height that a ballistic bullet gains if it grows to double size, in world units before scaling.
    /// </summary>
    private const float Rise = 1.4f;

    /// <summary>Height at which bullets fly, in world units before scaling: roughly that of a unit's chest.</summary>
    private const float Height = 0.5f;

    /// <summary>Shift in the drawing order that puts bullets in front of the units that they reach.</summary>
    private const int BeforeUnits = 300;

    /// <summary>Shift that puts waves behind the units of their row, so that these stay visible.</summary>
    private const int BehindUnits = -60;

    private static readonly BulletShow Plain = new();

    private Vector2 _mouth;

    /// <summary>The enemy at which the bullet was fired; null if there is none.</summary>
    private BattleUnit? _target;

    /// <summary>Position of <see cref="_target"/> along its column while it is on the field.</summary>
    private float _targetY;

    /// <summary>How far the unit that fired the bullet was drawn from its place.</summary>
    private Vector2 _ownerAside;

    /// <summary>How far the target is drawn from its place.</summary>
    private Vector2 _targetAside;

    /// <summary>
    /// Time since the bullet was fired, in seconds; infinite if the unit that fired it isn't shown.
    /// </summary>
    private float _age;

    public required WorldSkeleton Skeleton { get; init; }

    public BattleBullet? Bullet { get; private set; }

    /// <summary>How the bullet looks beyond its drawing.</summary>
    public BulletShow Show { get; private set; } = Plain;

    /// <summary>Position in the fight up to which the bullet has left its trail.</summary>
    public LogicPoint TrailEnd { get; set; }

    /// <param name="show">How the bullet looks beyond its drawing; null for ordinary bullets.</param>
    public void Init(BattleBullet bullet, BulletShow? show = null)
    {
        Bullet = bullet;
        Show = show ?? Plain;
        TrailEnd = bullet.LogicPosition;
        _age = float.PositiveInfinity;
        _ownerAside = Vector2.Zero;
        if (bullet.Owner.View is UnitView owner)
        {
            _age = 0f;
            _mouth = owner.Node.LocalPosition + new Vector2(0f, Height * owner.Node.LocalScale.Y);
            // Waves cover the whole lane.
            _ownerAside = Show.IsWave ? Vector2.Zero : owner.Aside;
        }

        // Bullets that are aimed at a place land there, even if units are near.
        _target = Show.IsWave || bullet.LogicDestinationY != null ? null : FindTarget(bullet);
        (_targetAside, _targetY) = (bullet.LogicDestinationY != null ? Vector2.Zero : _ownerAside, bullet.LogicPosition.Y);
        if (Skeleton.Play("start", loop: false))
        {
            return;
        }

        Skeleton.Play("idle", loop: true);
    }

    /// <param name="ground">The field on which the bullet flies.</param>
    /// <param name="logic">Position of the bullet in the fight.</param>
    public void Place(BattlegroundView ground, LogicPoint logic)
    {
        if (Skeleton.IsComplete)
        {
            Skeleton.Play("idle", loop: true);
        }

        _age += Stage.Loop.Clock.Delta;
        var at = ground.GetViewPosition(logic) + FindAside(logic.Y);
        var scale = ground.GetDepthScale(at.Y);
        var flight = Bullet!.FlightScale;
        Node.LocalScale = new Vector2(scale * flight);
        if (Show.IsWave)
        {
            Node.LocalPosition = at;
            Node.LocalRotation = 0f;
            var cell = ground.GetViewPosition(logic with { X = logic.X + ground.Geometry.SlotWidth }).X - at.X;
            Skeleton.Node.LocalScale = new Vector2(MathF.Abs(cell) / (Skeleton.Data!.Figures[0].Size.X * scale), Show.Size);
        }
        else
        {
            Node.LocalPosition = at + new Vector2(0f, (Height + ((flight - 1f) * Rise)) * scale);
            Node.LocalRotation = Bullet.LogicDirection.Y > 0f != ground.IsInverted ? 180f : 0f;
            Skeleton.Node.LocalScale = new Vector2(Show.Size);
        }

        Skeleton.Order = int.Min(5000, UnitView.OrderAt(at) + (Show.IsWave ? BehindUnits : BeforeUnits));
        Spread();
    }

    public void Release()
    {
        Bullet = null;
        _target = null;
        Node.ActiveSelf = false;
    }

    /// <summary>Returns the enemy in the bullet's column that the owner attacks, or null.</summary>
    private static BattleUnit? FindTarget(BattleBullet bullet) =>
        bullet.Owner.AttackTarget is { } target && target.LogicCoords.Col == bullet.LogicCoords.Col ? target : null;

    /// <summary>
    /// Returns how far the bullet is drawn from its place, so that it flies from one figure to the other. Units can be
    /// drawn beside their places.
    /// </summary>
    private Vector2 FindAside(float y)
    {
        if (_target?.View is UnitView { State: UnitView.Presence.Standing } view)
        {
            (_targetAside, _targetY) = (view.Aside, _target.LogicPosition.Y);
        }

        var (start, end) = (Bullet!.LogicStartPosition.Y, Bullet.LogicDestinationY ?? _targetY);
        return start == end ? _targetAside : Vector2.Lerp(_ownerAside, _targetAside, float.Clamp((y - start) / (end - start), 0f, 1f));
    }

    /// <summary>Moves the drawing from the mouth of the unit that fired the bullet to the bullet itself.</summary>
    private void Spread()
    {
        var left = _age < Show.SpreadSeconds ? 1f - (_age / Show.SpreadSeconds) : 0f;
        // The bullet's node is turned by 180 degrees if it flies up, and so are the positions in it.
        var away = (_mouth - Node.LocalPosition) / Node.LocalScale * (Node.LocalRotation == 0f ? 1f : -1f);
        Skeleton.Node.LocalPosition = left > 0f ? away * left : default;
    }
}
