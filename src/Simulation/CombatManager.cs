/*
 * Drives an attack through its stages and works out its damage. TickUnitAttack is called for one
 * unit and asks it which stages are due in the current frame. An impact then strikes a unit or
 * castle directly or fires bullets, which later come back through DamageEnemy or DamageCastle when
 * they hit. Damage to units goes on to UnitUtils.TakeDamage, while the health of castles is
 * changed here.
 */
using Kesh.Simulation.Bullets;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <summary>Carries out the attacks of units: blows, shots, and hits on castles.</summary>
internal sealed class CombatManager(FightState fight)
{
    public void TickUnitAttack(BattleUnit unit)
    {
        var frame = fight.Frame;
        var isAgainstUnit = unit.AttackTarget is not null;
        if (unit.CanStartAttack(frame))
        {
            unit.StartAttack(frame);
        }

        if (unit.CanPreImpactAttack(frame))
        {
            fight.Talents.TryCast(TriggersE.PreAttackImpact, unit, null);
        }

        if (unit.CanImpactAttack(frame))
        {
            if (unit.Card.Attack == AttackKind.Bullet)
            {
                CreateBullets(unit);
            }
            else if (isAgainstUnit)
            {
                DamageEnemy(unit, unit.AttackTarget!, null);
            }
            else
            {
                DamageCastle(unit, unit.LogicCoords.Col, null);
            }

            unit.OnAttackImpact();
        }
    }

    /// <summary>
    /// A bullet brings the damage that was fixed when it was fired, or a single-use override; a
    /// blow asks the unit for its damage now.
    /// </summary>
    public void DamageEnemy(BattleUnit unit, BattleUnit enemy, BattleBullet? bullet) => UnitUtils.TakeDamage(
        fight,
        bullet?.GetDamage() ?? unit.GetDamage(0),
        unit,
        enemy,
        bullet is null ? DamageKind.Melee : DamageKind.Bullet,
        fight.Frame);

    /// <summary>
    /// Damages a castle: Red's if the unit fights for Blue, otherwise Blue's. So mobs hit Blue's castle.
    /// </summary>
    public void DamageCastle(BattleUnit unit, int logicCol, BattleBullet? bullet)
    {
        var isRed = unit.Team == Team.Blue;
        var before = isRed ? fight.RedCastleHp : fight.BlueCastleHp;
        // A castle that has already fallen causes no effects, statistics or reactions.
        if (before < 1)
        {
            return;
        }

        fight.Events.CastleHitFx(unit, logicCol);
        var damage = bullet?.GetCastleDamage() ?? unit.GetCastleDamage(0);
        // The cast to long keeps the negation from overflowing. With 30 health and 50 damage, the
        // castle drops to 0, and the report below gives 50 as the damage and 20 as the health
        // lost.
        var after = int.Max(0, Rounding.Add(before, -(long)damage));
        if (isRed)
        {
            fight.RedCastleHp = after;
        }
        else
        {
            fight.BlueCastleHp = after;
        }

        fight.OnUnitDamage(new(unit, null, damage, before - after, before, after, fight.Frame, logicCol));
        unit.OnAttackEnemy(null);
        foreach (var other in fight.Units)
        {
            fight.Talents.TryReact(TriggersE.OnCastleDamaged, other, unit);
        }
    }

    /// <summary>Fires one bullet in each column that the attack covers.</summary>
    private void CreateBullets(BattleUnit unit)
    {
        var lines = unit.Card.AttackLines;
        for (var i = 0; i < lines; i++)
        {
            // A unit in column 2 with a ColumnReach of 1 and 3 lines covers columns 1 to 3. In
            // column 0 it covers -1 to 1; column -1 uses up an offset but fires nothing.
            var col = i + unit.LogicCoords.Col - unit.Card.ColumnReach;
            // Count columns outside the field too, so that units near the edge use the same offsets as units in the
            // middle.
            var turn = unit.BulletOffsetCounter++;
            if (col < 0 || col >= fight.Field.Cols || unit.GetBullet() is not { } bullet)
            {
                continue;
            }

            // Destinations are taken only after the checks above, so a skipped column doesn't use
            // one up.
            var destination = unit.TakeNextBulletDestinationY();
            var start = unit.LogicPosition with { X = fight.Field.GetLogicPosition(0, col).X };
            if (unit.Card.AttackOffsets is { Length: > 0 } offsets)
            {
                var offset = offsets[turn % offsets.Length];
                start += (unit.Team == Team.Blue ? offset.Own : offset.Opponent) * fight.Field.SlotHeight;
            }

            fight.BulletManager.SpawnBullet(bullet, unit, col, start, destination);
        }
    }
}
