/*
 * Fires bullets from one Blue unit and checks whom they hit, when and for how much. Shoot
 * registers the bullet and two cards and places the shooter, so the shooter is unit 1 and the
 * targets count from 2. Further records and targets must be added before RunTo, because the arena
 * builds its fight on first use.
 */
namespace Kesh.Simulation.Tests;

/// <summary>Tests the bullets of a shooter in row 0. Its targets don't move.</summary>
public class BulletTests
{
    [Fact]
    public void An_ordinary_bullet_stops_at_its_first_target()
    {
        var arena = Shoot("""{"speed": 6}""").Red(2, 3, 2).Red(2, 2, 2).RunTo(130);

        // The bullet is fired in frame 32 and flies about 0.1 cells in each frame. The nearest target is four rows
        // away.
        Assert.Equal([(2, 73)], arena.Hits.Take(1).Select(hit => (hit.Receiver!.UniqId, hit.Frame)));
        // If the bullet went on, it would reach unit 3, one row further, about 10 frames later and
        // so before frame 130.
        Assert.All(arena.Hits, hit => Assert.Equal(2, hit.Receiver!.UniqId));
        Assert.Equal(arena.Hits.Select(hit => hit.Frame), arena.BulletHits);
    }

    /// <summary>
    /// A victim of 0 is a hit without a unit, here on the castle behind both targets. Zero
    /// collisions set no limit, so the bullet hits 2, 3 and the castle, then 3 and 2 on its way
    /// back.
    /// </summary>
    [Theory]
    [InlineData(0, false, new[] { 2, 3, 0, 3, 2 })]
    [InlineData(0, true, new[] { 2, 3, 0 })]
    [InlineData(1, false, new[] { 2 })]
    public void A_boomerang_passes_through_and_comes_back(int collisions, bool stays, int[] victims)
    {
        var arena = Shoot($$"""
            {"speed": 12, "isBoomerang": true, "collisionsCount": {{collisions}}, "disableBoomerangReturn": {{(stays ? "true" : "false")}} }
            """, cooldown: 9).Red(2, 3, 2).Red(2, 1, 2).RunTo(300);

        Assert.Equal(victims, arena.Hits.Select(hit => hit.Receiver?.UniqId ?? 0));
        Assert.Equal(victims.Length, arena.BulletHits.Count);
        Assert.Empty(arena.Fight.Bullets);
    }

    [Fact]
    public void A_ballistic_bullet_applies_its_buffs_where_it_lands()
    {
        // Red's rows 3 to 0 are rows 4 to 7 from Blue's edge. Around row 5, the radius of 1.1
        // reaches rows 4 and 6 but not 7, so unit 5 is spared.
        var arena = Shoot("""{"speed": 6, "isBallistaProjectile": true, "ballistaRadius": 1, "buffs": [1]}""", cooldown: 9, talent: 1)
            .Buff(1, """{"choice": "damageAoeImpact", "value": 7, "radius": 1.1}""", """{"choice": "onActivation"}""")
            .Buff(2, """{"choice": "setCasterNextBulletDestinationImpact"}""", """{"choice": "onActivation"}""")
            .Talent(1, """
                {"conf": {"trigger": {"choice": "preAttackImpact"}, "targetFilter": {"choice": "Rows", "rows": [5]}, "targetBuffs": [2],
                "targetPredicates": [{"conditions": [{"condition": {"choice": "Relative", "Value": "Enemy"} }]}]} }
                """)
            .Red(2, 3, 2).Red(2, 2, 2).Red(2, 1, 2).Red(2, 0, 2).RunTo(300);

        // The bullet is aimed at row 5 and lands there. It harms the units in rows 4 to 6, but hits none of them on its
        // way.
        Assert.Equal([(2, 7), (3, 7), (4, 7)], arena.Hits.Select(hit => (hit.Receiver!.UniqId, hit.TakenDamage)));
        Assert.Single(arena.BulletHits);
    }

    [Fact]
    public void A_shield_can_weaken_a_bullet_and_keep_off_its_buffs()
    {
        // The damage of 10 × 0.35 = 3.5 is cut to 3. If the kill buff got through, it would add a
        // second hit.
        var arena = Shoot("""{"speed": 6, "buffs": [3]}""")
            .Buff(1, """{"choice": "incomeBulletDamageModifier", "applyOnCollision": true, "modifier": 0.35, "destroyBullet": true}""")
            .Buff(3, """{"choice": "killImpact"}""")
            .Card(3, """{"startBuffs": [1], "attackType": {"choice": "none"}, "speed": 0}""")
            .Red(3, 3, 2).RunTo(80);

        Assert.Equal(3, Assert.Single(arena.Hits).TakenDamage);
    }

    [Fact]
    public void Wide_attacks_fire_one_bullet_per_column_and_use_their_offsets_in_turn()
    {
        // Column -1 is off the field: it gets no bullet but uses up an offset. The first attack
        // spends 0.1 on it, then fires at 0 + 0.2 and 1 + 0.3. The second spends 0.4, then starts
        // over with 0 + 0.1 and 1 + 0.2.
        var arena = Shoot("""{"speed": 6}""", more: """
            "attackLines": 3, "attackOffsets": [{"x": 0.1}, {"x": 0.2}, {"x": 0.3}, {"x": 0.4}]
            """, col: 0).RunTo(93);

        Assert.Equal([0.2f, 1.3f, 0.1f, 1.2f], arena.Fight.Bullets.Select(b => MathF.Round(b.LogicPosition.X, 3)));
    }

    [Fact]
    public void A_bullet_that_starts_beside_the_field_still_reaches_the_castle()
    {
        var arena = Shoot("""{"speed": 6}""", more: """ "attackOffsets": [{"x": -1}] """, col: 0).RunTo(110);

        Assert.NotEmpty(arena.Hits);
        Assert.Empty(arena.Log);
    }

    /// <summary>
    /// The text in "more" follows a comma, so it must hold at least one property, as its default
    /// does.
    /// </summary>
    private static Arena Shoot(string bullet, int cooldown = 1, int talent = 0, string more = "\"title\": \"\"", int col = 2) =>
        new Arena()
            .Bullet(1, bullet)
            .Card(1, $$"""
                {"attackType": {"choice": "bullet", "damage": 10, "cardBullet": 1}, "attackDistance": 9, "speed": 0,
                "attackCooldown": {{cooldown}}, "talents": [{{(talent > 0 ? talent : "")}}], {{more}} }
                """)
            .Card(2, """{"hp": 1000, "speed": 0, "attackType": {"choice": "none"}}""")
            .Blue(1, 0, col);
}
