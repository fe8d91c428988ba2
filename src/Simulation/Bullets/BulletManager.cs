/*
 * Takes each bullet from SpawnBullet to RemoveBullet, which puts the object on a stack for the
 * next shot. On each frame, Fly checks in a fixed order whether the bullet lands at its
 * destination, runs out of range, hits units or reaches the castle line. Code that ends a bullet
 * only clears Alive; RoundFrameTick then removes it. HitUnits and Land share the list _targets,
 * which FindTargets refills, so a new search must not start while one of them is still looping
 * over it.
 */
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Bullets;

/// <summary>Fires bullets, moves them along their columns and handles their hits.</summary>
internal sealed class BulletManager(FightState fight)
{
    /// <summary>Distance that is added to the range of every bullet, in field units.</summary>
    private const float BulletRangeOffset = 0.5f;

    private readonly List<BattleUnit> _targets = new(48);
    /// <summary>
    /// Ended bullets wait here for reuse. Fire must therefore set every value that could be left
    /// over from the previous flight.
    /// </summary>
    private readonly Stack<BattleBullet> _free = new(64);
    /// <summary>
    /// Reset leaves this counter alone, so a reused object gets a new id for each flight.
    /// </summary>
    private int _bulletIds;

    public void SpawnBullet(BulletDef conf, BattleUnit owner, int logicCol, LogicPoint start, float? destinationY)
    {
        // TickBullet switches a definition off when one of its bullets throws, and from then on no
        // more are fired.
        if (fight.Faults.IsOff(conf))
        {
            return;
        }

        // With an AttackDistance of 4, a SlotHeight of 1, a vertical offset of 0.1 and a count of
        // 2, the range is 4 + 0.2 + 0.5 = 4.7.
        var range = (owner.Card.AttackDistance * fight.Field.SlotHeight)
            + (fight.Content.UnitsVerticalOffset * owner.SamePositionUnitsCount)
            + BulletRangeOffset;
        var bullet = _free.TryPop(out var used) ? used : new BattleBullet(fight);
        bullet.Fire(_bulletIds++, conf, owner, logicCol, start, range, destinationY);
        fight.Bullets.Add(bullet);
        fight.Events.BulletFired(bullet);
    }

    /// <summary>Moves all bullets by one frame, the newest first.</summary>
    public void RoundFrameTick()
    {
        // Going backwards, a removal shifts only bullets that need no more work in this frame.
        // Bullets fired during the loop are appended and first move in the next frame.
        for (var i = fight.Bullets.Count - 1; i >= 0; i--)
        {
            var bullet = fight.Bullets[i];
            TickBullet(bullet);
            if (!bullet.Alive)
            {
                RemoveBullet(i);
            }
        }
    }

    public void Reset()
    {
        for (var i = fight.Bullets.Count - 1; i >= 0; i--)
        {
            RemoveBullet(i);
        }
    }

    private void RemoveBullet(int index)
    {
        var bullet = fight.Bullets[index];
        fight.Bullets.RemoveAt(index);
        // Listeners are told before the object is released for reuse, while it still holds the
        // data of this flight.
        fight.Events.BulletRemoved(bullet);
        _free.Push(bullet);
    }

    /// <summary>
    /// An exception ends this bullet and switches off its definition, but the other bullets keep
    /// flying. Whatever the bullet did before the exception stays done.
    /// </summary>
    private void TickBullet(BattleBullet bullet)
    {
        try
        {
            Fly(bullet);
        }
        catch (Exception error)
        {
            fight.Faults.SwitchOff(bullet.Conf, error);
            bullet.Alive = false;
        }
    }

    private void Fly(BattleBullet bullet)
    {
        var conf = bullet.Conf;
        if (conf.IsBallistaProjectile)
        {
            bullet.FlightScale = GetFlightScale(bullet);
        }

        var old = bullet.LogicPosition;
        var next = old + bullet.Step;
        // Ask the owner each time, because a charm can change which castle it attacks.
        var castleLine = fight.Targets.GetCastleAttackLogicPoint(bullet.Owner).Y;
        var way = new Stretch(old.Y, next.Y);
        // Landing comes first, so a bullet that arrives in this frame hits neither the units on
        // its last stretch nor the castle.
        if (bullet.LogicDestinationY is { } destination && way.Contains(destination))
        {
            Land(bullet, next with { Y = destination });
            return;
        }

        // The range is checked before the units, so units on the stretch where it ends aren't hit.
        // Boomerangs ignore the range and turn at the castle line.
        if (!conf.IsBoomerang && way.Contains(bullet.LogicLimitPosition.Y))
        {
            bullet.Alive = false;
            return;
        }

        var hit = HitUnits(bullet, way, next);
        if (!bullet.Alive)
        {
            return;
        }

        if (way.Contains(castleLine))
        {
            fight.Events.BulletHit(bullet);
            fight.Combat.DamageCastle(bullet.Owner, bullet.LogicCol, bullet);
            if (!conf.IsBoomerang || conf.DisableBoomerangReturn)
            {
                bullet.Alive = false;
                return;
            }

            if (!bullet.IsReturning)
            {
                bullet.IsReturning = true;
                bullet.LogicDirection = bullet.LogicDirection == LogicPoint.Down ? LogicPoint.Up : LogicPoint.Down;
                // Step depends on the direction, so it has to be taken again after the turn. A
                // bullet going from 9.8 to 10.3 across a line at 10 ends the frame at 9.3.
                next = old + bullet.Step;
            }
        }

        bullet.LogicPosition = next;
        // After a hit, HitUnits has already moved the mark up to the new position. Otherwise the
        // mark trails by one step: after a flight from 2 to 2.5 it stays at 2, so a unit that then
        // walks from 2.6 to 2.4 is still hit in the next frame.
        if (!hit)
        {
            bullet.LogicPrevPosition = old;
        }
    }

    /// <summary>
    /// Makes the bullet hit units on its way; a ballistic bullet flies over them. Units that have just stepped right
    /// behind the bullet count too. Returns whether any units were on the way.
    /// </summary>
    private bool HitUnits(BattleBullet bullet, in Stretch way, in LogicPoint next)
    {
        FindTargets(bullet, way.With(bullet.LogicPrevPosition.Y));
        var hit = false;
        foreach (var target in _targets)
        {
            var y = target.LogicPosition.Y;
            // LogicPosition is still the old position here, so the second stretch lies behind the
            // bullet. Once a unit is hit, the mark equals next and that stretch shrinks to this
            // frame's way, which spares units further back.
            var isOnWay = way.Contains(y)
                || new Stretch(bullet.LogicPrevPosition.Y, bullet.LogicPosition.Y).Contains(y);
            hit |= isOnWay;
            if (!isOnWay || bullet.Conf.IsBallistaProjectile)
            {
                continue;
            }

            bullet.LogicPrevPosition = next;
            if (!bullet.Conf.IsBoomerang)
            {
                ApplyTargetCollision(bullet, target, next);
                // A bullet that is no boomerang stops at its first hit, so the order of the units
                // in the column decides who takes it.
                bullet.Alive = false;
            }
            else if (ReferenceEquals(target, bullet.Owner))
            {
                bullet.Alive = false;
            }
            else
            {
                ApplyTargetCollision(bullet, target, next);
                if (bullet.CollisionsLeft is { } left)
                {
                    bullet.CollisionsLeft = left - 1;
                    // With 2 hits left, the first leaves 1 and the second ends the bullet. The &=
                    // keeps the bullet dead if a buff of the target has already ended it.
                    bullet.Alive &= left > 1;
                }
            }

            if (!bullet.Alive)
            {
                break;
            }
        }

        return hit;
    }

    private void FindTargets(BattleBullet bullet, in Stretch within)
    {
        _targets.Clear();
        foreach (var unit in fight.Columns.In(bullet.Col))
        {
            if (unit.Team != bullet.Owner.Team
                && within.Contains(unit.LogicPosition.Y)
                && unit.IsChannelAllow(BattleUnitChannelsE.AttackReceiver)
                && unit.IsChannelAllow(BattleUnitChannelsE.BulletReceiver))
            {
                _targets.Add(unit);
            }
        }

        // The owner is added without a check of its position, which HitUnits makes later. Being
        // last in the list, it catches the bullet only after the enemies on the way have had their
        // turn.
        if (bullet.IsCaughtByOwner)
        {
            _targets.Add(bullet.Owner);
        }
    }

    private void ApplyTargetCollision(BattleBullet bullet, BattleUnit target, LogicPoint position)
    {
        fight.Events.BulletHit(bullet);
        foreach (var applier in target.BuffHolder.BulletAppliers)
        {
            // A buff that ends the bullet here prevents both its buffs and its damage. One that
            // sets OverrideDamage changes the damage dealt below.
            applier.ApplyBulletPreCollision(bullet);
            if (!bullet.Alive)
            {
                return;
            }
        }

        ApplyBuffs(bullet, target, position);
        fight.Combat.DamageEnemy(bullet.Owner, target, bullet);
        foreach (var applier in target.BuffHolder.BulletAppliers)
        {
            applier.ApplyBulletPostCollision(bullet);
            if (!bullet.Alive)
            {
                return;
            }
        }
    }

    /// <summary>
    /// Lands the bullet and applies its buffs to one unit within the radius. Effects of the buffs can also reach other
    /// units around the landing point.
    /// </summary>
    private void Land(BattleBullet bullet, LogicPoint point)
    {
        fight.Events.BulletHit(bullet);
        if (bullet.AllowBuffs && bullet.Conf.Buffs.Length > 0)
        {
            // The search covers the whole column; the radius is compared in the loop. Landing
            // deals no direct damage, only buffs.
            FindTargets(bullet, Stretch.Everywhere);
            var radius = bullet.Conf.BallistaRadius * fight.Field.SlotHeight;
            foreach (var target in _targets)
            {
                if (MathF.Abs(target.LogicPosition.Y - point.Y) > radius)
                {
                    continue;
                }

                foreach (var applier in target.BuffHolder.BulletAppliers)
                {
                    applier.ApplyBulletOnDestination(bullet);
                    if (!bullet.Alive)
                    {
                        break;
                    }
                }

                ApplyBuffs(bullet, target, point);
                break;
            }
        }

        fight.Events.BulletLanded(bullet);
        bullet.Alive = false;
    }

    private void ApplyBuffs(BattleBullet bullet, BattleUnit target, LogicPoint position)
    {
        // AllowBuffs is checked here again because an applier may have changed it since Land
        // looked at it.
        if (bullet.AllowBuffs && bullet.Conf.Buffs.Length > 0)
        {
            fight.Talents.ApplyBuffs(bullet.Conf.Buffs, new() { LogicPosition = position }, bullet.Owner, target);
        }
    }

    private float GetFlightScale(BattleBullet bullet)
    {
        var start = bullet.LogicStartPosition.Y;
        var end = bullet.LogicDestinationY ?? fight.Targets.GetCastleAttackLogicPoint(bullet.Owner).Y;
        var half = MathF.Abs(start - end) * 0.5f;
        var done = MathF.Abs(start - bullet.LogicPosition.Y);
        var share = half > 0f ? done / half : 0f;
        // The share rises to 1 at half the distance and falls back to 0. On a flight from 0 to 10
        // with a ProjectileFlightScale of 2, the scale is 1.5 at 2.5, 2 at 5 and 1.5 at 7.5.
        share = float.Clamp(done > half ? 2f - share : share, 0f, 1f);
        return 1f + ((bullet.Conf.ProjectileFlightScale - 1f) * share);
    }
}
