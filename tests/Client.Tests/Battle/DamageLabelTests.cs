/*
 * Raises damage events by hand and inspects the vertices that DamageLabels draws for them, from
 * the first blow until the labels have gone. The fight itself is never stepped here; it only
 * provides two units with views.
 */
using System.Numerics;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Debugging;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Simulation;
using Kesh.Simulation.Units;

namespace Kesh.Client.Tests.Battle;

public class DamageLabelTests
{
    [Fact]
    public void Every_blow_shows_its_damage_above_the_attacker_while_hit_points_are_visualized()
    {
        using var battle = new BattleFixture();
        var fight = battle.Fight(
            [new PlacedUnit(1, battle.Card("units/pan").Id, new(3, 2))], [new PlacedUnit(2, battle.Card("units/pan").Id, new(3, 2))], out _);
        var tweaks = new Tweaks();
        var labels = new Node("Labels", battle.Stage.Root).Add(new DamageLabels { Tweaks = tweaks });
        Strike(0);
        Assert.Empty(Draw());

        tweaks.VisualizeHpInBattle.Value = true;
        Strike(0);
        var single = Draw();
        var ground = ((UnitView)fight.Units[0].View!).Node.LocalPosition;
        Assert.InRange(single[0].Position.Y, HeightOf(0.3f), HeightOf(1.5f));
        Strike(1);
        // Both blows carry the same amounts and only swap the units, so the second label needs as
        // many vertices as the first.
        Assert.Equal(2 * single.Length, Draw().Length);
        Assert.NotEqual(single[^1].Color, Draw()[^1].Color);

        battle.Step(45);
        // After 45 frames the label has risen by 2.5 world units. The difference of two heights
        // turns that into pixels, whatever the camera's offset is.
        Assert.Equal(single[0].Position.Y + HeightOf(2.5f) - HeightOf(0f), Draw()[0].Position.Y, 10f);
        battle.Step(50);
        Assert.Empty(Draw());

        // Returns a height above the unit's feet, in window pixels.
        float HeightOf(float worldUnits) => battle.Camera.WorldToScreen(ground + new Vector2(0f, worldUnits)).Y;

        // The index 1 - unit picks the other one of the two units.
        void Strike(int unit) => Streams.Raise(
            SyncEvent.BattleUnitDamage, new BattleUnitDamageInfo(fight.Units[unit], fight.Units[1 - unit], 12, 5, 100, 95, 1, 2));

        Vertex[] Draw()
        {
            var list = new DrawList();
            ((IDrawn)labels).Draw(list, DrawScope.For(battle.Camera.View));
            return list.Vertices.ToArray();
        }
    }
}
