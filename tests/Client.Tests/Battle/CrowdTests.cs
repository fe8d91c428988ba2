/*
 * Runs displayed fights and checks where views put their units, and which hearts and numbers are
 * drawn when many units share the ground. The first test plays whole rounds through FightShow. The
 * others start a fight through a BattleFixture and read the FightView that comes back as an out
 * parameter. Fight lines up small squads in one lane, while Crowd fills rows. Where units have to
 * act, battle.Step gets the fight in each frame. Where a test sets up the state by hand,
 * shown.Place runs before a battle.Step without a fight, for enough frames that gradual changes
 * settle.
 */
using System.Numerics;
using Kesh.Client.Battle.View;
using Kesh.Content.Facts;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Simulation;

namespace Kesh.Client.Tests.Battle;

public class CrowdTests
{
    /// <summary>
    /// The view moves units apart. Otherwise, at least three times as many would be right in front of or behind another
    /// one.
    /// </summary>
    [Fact]
    public void Few_units_stand_right_behind_each_other()
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 562, 1000);
        var show = new Node("Fight", stage.Root).Add(new FightShow(seed: 5, firstSquad: 14));
        var (seen, stacked, stackedAtHome) = (0, 0, 0);
        for (var frame = 0; show.Rounds < 3; frame++)
        {
            loop.Step(1.0 / 30.0);
            // Samples every 15th frame, which is twice per second of the fight show. The pattern
            // also skips frames without a fight, and the first 120 frames of each fight.
            if (frame % 15 != 0 || show.Fight is not { IsOver: false, Frame: > 120 })
            {
                continue;
            }

            var views = stage.Root.GetInChildren<FightView>()!.Units.Where(view => view.State == UnitView.Presence.Standing).ToList();
            seen += views.Count;
            stacked += CountStacked(views, view => view.Node.LocalPosition);
            // The same views are measured at Home as well, so both counts come from the same
            // moments and differ only by the spreading.
            stackedAtHome += CountStacked(views, view => view.Home);
            Assert.All(views, view => Assert.InRange((view.Node.LocalPosition - view.Home).Length(), 0f, 1.4f));
        }

        Assert.True(seen > 500, $"{seen} fighters seen");
        // With 40 stacked views, more than 120 must be stacked at home. The comparison is strict,
        // so a fight in which nobody is stacked at home fails too.
        Assert.True(stacked * 3 < stackedAtHome, $"{stacked} stacked of {seen}, {stackedAtHome} without spreading");

        // Counts views rather than pairs: two views 0.2 apart count as 2, and three close together
        // as 3. A view has to be excluded from its own search, because its distance to itself is
        // 0.
        static int CountStacked(List<UnitView> views, Func<UnitView, Vector2> placeOf) =>
            views.Count(view => views.Exists(other => other != view && Vector2.Distance(placeOf(view), placeOf(other)) < 0.3f));
    }

    /// <summary>
    /// Otherwise the player's units would hide their enemies. The lanes are wider in wide windows, and one of the
    /// players sees the field turned by 180 degrees.
    /// </summary>
    [Theory]
    [InlineData(562, 1000, false)]
    [InlineData(1600, 900, false)]
    [InlineData(1600, 900, true)]
    public void Units_that_fight_each_other_stand_on_different_sides_of_their_lane(int width, int height, bool isInverted)
    {
        using var battle = new BattleFixture(width, height);
        battle.Ground.IsInverted = isInverted;
        var fight = Fight(battle, ["units/lid", "units/soup"], ["units/barrel", "units/soup"], out var shown);
        for (var frame = 0; frame < 240; frame++)
        {
            battle.Step(fight, shown);
        }

        var (own, foe) = (Front(isOpponent: false), Front(isOpponent: true));
        // The positions below only matter for units that really fight each other, so this is
        // checked first.
        Assert.Equal(foe.Unit, own.Unit!.AttackTarget);
        Assert.InRange(foe.Node.LocalPosition.X - own.Node.LocalPosition.X, 0.5f, 1f);
        // Both homes are nearly in the same column, so the gap of 0.5 to 1 must come from the view
        // and not from the simulation.
        Assert.InRange(foe.Home.X - own.Home.X, -0.1f, 0.1f);

        // Picks the side's unit whose home is closest to the line at Y = 4, in either orientation
        // of the field.
        UnitView Front(bool isOpponent) => shown.Units.Where(view => view.IsOpponent == isOpponent).MinBy(static view => MathF.Abs(view.Home.Y - 4f))!;
    }

    [Fact]
    public void Units_step_aside_smoothly_when_others_die_dig_or_are_thrown()
    {
        using var battle = new BattleFixture(1600, 900, DB.Load(DB.PackedFolder).GetFirst<CardShows>());
        var fight = Fight(battle, ["units/ram", "units/hen", "units/mole"], ["units/spore", "units/mole", "units/spore"], out var shown);
        var before = new Dictionary<UnitView, Vector2>();
        for (var frame = 0; frame < 600; frame++)
        {
            battle.Step(fight, shown);
            foreach (var view in shown.Units)
            {
                // A view that is seen for the first time is compared with zero, so new views must
                // start almost without an offset. After that, the offset may change by at most
                // 0.041 per frame.
                Assert.InRange(Vector2.Distance(view.Aside, before.GetValueOrDefault(view)), 0f, 0.041f);
                before[view] = view.Aside;
            }
        }

        // Six units start the fight. A count of 1 to 5 shows that the number has dropped, so the
        // loop has covered frames in which others had to react to a loss.
        Assert.InRange(fight.Units.Count, 1, 5);
    }

    [Fact]
    public void Bullets_fly_to_the_figure_of_the_unit_that_they_hit()
    {
        using var battle = new BattleFixture(1600, 900);
        var fight = Fight(battle, ["units/lid", "units/frog"], ["units/lid"], out var shown);
        var enemy = shown.Units.Single(static view => view.IsOpponent);
        // Zero in last means that the previous frame had no bullet in flight.
        var (hits, last) = (0, Vector2.Zero);
        var bullets = new List<BulletView>();
        for (var frame = 0; frame < 300; frame++)
        {
            battle.Step(fight, shown);
            bullets.Clear();
            battle.Stage.Root.GetAllInChildren(bullets);
            var bullet = bullets.Find(static view => view.Bullet != null);
            // A landing is noticed when a frame has no active bullet but the previous one had.
            // While another bullet is still flying, nothing is counted.
            if (bullet == null && last != Vector2.Zero)
            {
                hits++;
                Assert.InRange(last.X - enemy.Node.LocalPosition.X, -0.1f, 0.1f);
            }

            last = bullet?.Node.LocalPosition ?? Vector2.Zero;
        }

        Assert.True(hits > 0);
        // The enemy must stand further aside than the tolerance of 0.1 above. Otherwise bullets
        // that ignore the offset would pass as well.
        Assert.True(enemy.Aside.X > 0.3f);
    }

    /// <summary>Few units are easy to follow, so a heart would only distract from them.</summary>
    [Theory]
    [InlineData(7, false, false)]
    [InlineData(13, false, true)]
    [InlineData(13, true, true)]
    public void A_broken_heart_marks_the_players_weak_units_in_crowds(int unitsOnEachSide, bool isInverted, bool isMarked)
    {
        using var battle = new BattleFixture();
        battle.Ground.IsInverted = isInverted;
        battle.Fight(Crowd(battle, "units/pan", 1, unitsOnEachSide), Crowd(battle, "units/pan", 101, unitsOnEachSide), out var shown);
        foreach (var view in shown.Units)
        {
            SetHealth(view, 0.29f);
        }

        Show();
        var hearts = shown.Units.Where(static view => view.HpBar.Danger == 1f).ToList();
        // Without marks the filter leaves nothing, so no heart may be shown. With marks, the
        // hearts must be exactly the player's units, in the order of shown.Units.
        Assert.Equal(shown.Units.Where(view => isMarked && !view.IsOpponent), hearts);
        Assert.All(hearts, heart => Assert.All(shown.Units, view => Assert.True(heart.HpBar.Order > view.ShownOrder)));
        if (!isMarked)
        {
            return;
        }

        var (healed, fallen, winner) = (hearts[0], hearts[1], hearts[2]);
        SetHealth(healed, 0.31f);
        fallen.PlayDeath();
        winner.Cheer();
        Show();
        // The hearts keep the order of shown.Units, so skipping three leaves out just the healed,
        // the fallen and the cheering unit.
        Assert.Equal(hearts.Skip(3), shown.Units.Where(static view => view.HpBar.Danger > 0f));
        Assert.InRange(healed.HpBar.Order, healed.ShownOrder, healed.ShownOrder + 5);

        SetHealth(healed, 0.29f);
        Show();
        Assert.Equal(1f, healed.HpBar.Danger);
        // Init has to clear the heart at once, so no frames run before the next check.
        healed.Init(healed.Card!, healed.Unit);
        Assert.Equal(0f, healed.HpBar.Danger);

        // In the next round, the views of the winner's units show other units.
        winner.Init(winner.Card!, winner.Unit);
        SetHealth(winner, 0.29f);
        Show();
        Assert.Equal(1f, winner.HpBar.Danger);

        // The cast rounds down: 0.29 of 150 hit points gives 43. The shares 0.29 and 0.31 lie on
        // both sides of the limit for a heart.
        void SetHealth(UnitView view, float share) => view.SetHp((int)(view.Unit!.FullHp * share));

        void Show()
        {
            for (var frame = 0; frame < 30; frame++)
            {
                shown.Place(1f);
                battle.Step();
            }
        }
    }

    /// <summary>In crowds, players couldn't see the units behind so many numbers.</summary>
    [Theory]
    [InlineData(7, 0.1f, true)]
    [InlineData(13, 0.1f, false)]
    [InlineData(13, 0.4f, true)]
    public void Numbers_show_all_damage_and_healing_but_only_large_amounts_in_crowds(int unitsOnEachSide, float share, bool isShown)
    {
        using var battle = new BattleFixture();
        battle.Fight(Crowd(battle, "units/pan", 1, unitsOnEachSide), Crowd(battle, "units/pan", 101, unitsOnEachSide), out var shown);
        battle.Step();
        shown.Place(1f);
        var numbers = shown.Node.GetInChildren<DamageNumbers>()!;
        var units = shown.Units.Select(static view => view.Unit!).ToList();
        var (hit, healed) = (units[0], units[1]);
        var (lost, regained) = ((int)(hit.FullHp * share), (int)(healed.FullHp * share));
        ((IFightEvents)shown).UnitDamaged(new(units[^1], hit, lost, lost, hit.FullHp, hit.FullHp - lost, 0, 0));
        var damage = CountDrawn();
        ((IFightEvents)shown).UnitHealed(new(healed, healed, regained, regained, healed.FullHp - regained, healed.FullHp, 0, 0));
        // The tuple is evaluated from left to right, and damage was counted before the healing was
        // raised. The second count must therefore exceed the first if healing adds a number of its
        // own. When amounts are hidden, both counts are 0 and both comparisons are false.
        Assert.Equal((isShown, isShown), (damage > 0, CountDrawn() > damage));

        int CountDrawn()
        {
            // A frame has to pass between raising an event and drawing, so each count also moves
            // the numbers on by one frame.
            battle.Step();
            var list = new DrawList();
            ((IDrawn)numbers).Draw(list, DrawScope.For(Matrix3x2.CreateScale(100f)));
            return list.QuadCount;
        }
    }

    /// <summary>Units that fight from close by step back less. Otherwise they would seem to strike the air.</summary>
    [Theory]
    [InlineData("units/frog", 1.25f)]
    [InlineData("units/pan", 0.6f)]
    public void Units_of_a_crowd_step_back_to_free_ground(string prefab, float farthest)
    {
        using var battle = new BattleFixture();
        // Each side's units are in full rows, so three of them are in the middle lane.
        battle.Fight(Crowd(battle, prefab, 1, 13), Crowd(battle, prefab, 101, 13), out var shown);
        // All three units of a side are put on the same spot, so they have to share it by stepping
        // back.
        var (own, foes) = (Gather(isOpponent: false, row: 3), Gather(isOpponent: true, row: 4));
        Show();
        // The unit with the lowest id keeps its place, and the others step back evenly. For 1.25
        // the offsets are 0, -0.625 and -1.25. Foes step the other way.
        AssertPlaces([0f, -farthest / 2f, -farthest], own);
        AssertPlaces([0f, farthest / 2f, farthest], foes);

        // An enemy behind the units needs its ground.
        foes[2].StandAt(battle.Ground.Geometry.GetLogicPosition(2, 2));
        Show();
        // The frog's units, which went back by 1.25 before, must now stay within 0.85.
        Assert.All(own, static view => Assert.InRange(view.Aside.Y, -0.85f, 0f));

        UnitView[] Gather(bool isOpponent, int row)
        {
            var lane = shown.Units.Where(view => view.IsOpponent == isOpponent && view.Unit!.LogicCoords.Col == 2)
                .OrderBy(static view => view.UniqId).ToArray();
            Array.ForEach(lane, view => view.StandAt(battle.Ground.Geometry.GetLogicPosition(row, 2)));
            return lane;
        }

        void Show()
        {
            for (var frame = 0; frame < 240; frame++)
            {
                shown.Place(1f);
                battle.Step();
            }
        }

        static void AssertPlaces(float[] expected, UnitView[] views) =>
            Assert.All(views, (view, i) => Assert.Equal(expected[i], view.Aside.Y, 0.02f));
    }

    /// <summary>Returns units with the same card. They fill the field's rows from the first one on.</summary>
    private static List<PlacedUnit> Crowd(BattleFixture battle, string prefab, int firstId, int count) =>
        [.. Enumerable.Range(0, count).Select(i => new PlacedUnit(firstId + i, battle.Card(prefab).Id, new(i / 5, i % 5)))];

    /// <summary>Starts a fight in the middle lane. Each side's foremost unit comes first.</summary>
    private static FightSim Fight(BattleFixture battle, string[] blue, string[] red, out FightView shown)
    {
        // The ids start at 1 and 11, so they stay distinct as long as a squad has at most ten
        // units.
        return battle.Fight(Squad(blue, 1), Squad(red, 11), out shown);

        // The first prefab stands in row 3 and each further one a row behind, so a squad of three
        // fills rows 3, 2 and 1. A squad can't have more than four units without leaving the rows
        // from 0 on.
        List<PlacedUnit> Squad(string[] prefabs, int firstId) =>
            [.. prefabs.Select((prefab, i) => new PlacedUnit(firstId + i, battle.Card(prefab).Id, new(3 - i, 2)))];
    }
}
