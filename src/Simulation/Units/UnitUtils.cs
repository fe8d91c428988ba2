namespace Kesh.Simulation.Units;

/// <summary>Damage to units, and the reactions to it.</summary>
internal static class UnitUtils
{
    /// <param name="unit">The attacker. If it is null, talents that react to hits aren't tried.</param>
    public static void TakeDamage(
        FightState fight, int damage, BattleUnit? unit, BattleUnit enemy, DamageKind kind, int frame) =>
        OnDamageHandler(fight, unit, enemy, enemy.TakeDamage(unit, damage, kind, frame));

    public static void Kill(FightState fight, BattleUnit? unit, BattleUnit enemy, int frame) =>
        OnDamageHandler(fight, unit, enemy, enemy.Kill(unit, frame));

    private static void OnDamageHandler(FightState fight, BattleUnit? unit, BattleUnit enemy, int taken)
    {
        if (unit is null)
        {
            return;
        }

        unit.OnAttackEnemy(enemy);
        if (!fight.Talents.OnDamageEnemy(unit, enemy, taken))
        {
            fight.Events.UnitHitFx(unit, enemy);
        }
    }
}
