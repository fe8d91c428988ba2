/*
 * Checks how the figures of units move during blows, throws and revivals. One test drives a
 * UnitMotion by hand on a bare node, one frame at a time, and compares the figure's position with
 * that of the frame before. The others run fights through a BattleFixture and read positions and
 * rotations from the unit views after each step, keeping the largest values seen. The last one
 * measures the memory that a blow takes instead.
 */
using System.Numerics;
using Kesh.Client.Battle.View;
using Kesh.Content.Facts;
using Kesh.Engine.Tree;
using Kesh.Simulation;
using Kesh.Testing;

namespace Kesh.Client.Tests.Battle;

public class UnitMotionTests
{
    private const float Frame = 1f / 60f;
    /// <summary>
    /// Loaded from the packed content once for the class. The tests that run a fight hand it to
    /// their fixture.
    /// </summary>
    private static readonly CardShows Shows = DB.Load(DB.PackedFolder).GetFirst<CardShows>();

    /// <summary>Each of these events happens 0.2 seconds after a unit has begun its blow.</summary>
    [Theory]
    [InlineData("nothing", 0.3f)]
    [InlineData("the blow lands", 0.22f)]
    [InlineData("the blow lands", 0.38f)]
    [InlineData("the blow is cancelled", 0.22f)]
    [InlineData("the blow is cancelled", 0.38f)]
    [InlineData("another blow", 0.22f)]
    [InlineData("two pushes", 0.3f)]
    [InlineData("a throw", 0.3f)]
    [InlineData("two throws", 0.3f)]
    [InlineData("a revival", 0.3f)]
    [InlineData("two changes of balance", 0.3f)]
    public void Whatever_happens_to_a_leaping_figure_it_moves_smoothly_and_returns_to_its_place(string what, float delay)
    {
        var body = new Node("Body");
        var motion = new UnitMotion(body);
        // The middle of the figure is tracked at 0.75, so Advance gets a height of 1.5. The test
        // follows this point and not the origin of the body, because a rotation about the origin
        // would otherwise go unnoticed.
        var (place, middle) = (Vector2.Zero, new Vector2(0f, 0.75f));
        var (before, farthest, sway) = (middle, 0f, 0f);
        motion.BeginBlow(Vector2.UnitX, weight: 1f, delay);
        for (var frame = 0; frame < 120; frame++)
        {
            // Twelve advances of 1/60 seconds make the 0.2 seconds of the summary. The cases that
            // begin with "two" repeat their event at frame 18, which is 0.1 seconds later, while
            // the first movement may still be under way.
            if (frame == 12 || (frame == 18 && what.StartsWith("two", StringComparison.Ordinal)))
            {
                Happen();
            }

            motion.Advance(Frame, height: 2f * middle.Y);
            // The visible position has three parts: the place of the unit, the remaining way of a
            // flight, and the transform of the body. Only their sum has to be smooth, since a
            // throw changes the first two at once.
            var now = place + motion.Flown + Vector2.Transform(middle, body.LocalMatrix);
            var step = Vector2.Distance(now, before);
            // The first frame has a much tighter limit, so a blow must begin gently. Later steps
            // may reach 0.25 per frame, which is 15 per second.
            Assert.True(step < (frame == 0 ? 0.02f : 0.25f), $"moves by {step} in frame {frame}");
            (before, farthest) = (now, MathF.Max(farthest, Vector2.Distance(now, place + middle)));
        }

        // Without this check, a figure that never moves would pass. After the 120 frames, or two
        // seconds, the body must be back at exactly the identity, not just near it.
        Assert.True(farthest > 0.1f);
        Assert.Equal(Matrix3x2.Identity, body.LocalMatrix);

        void Happen()
        {
            switch (what)
            {
                case "the blow lands":
                    motion.Strike();
                    break;
                case "the blow is cancelled":
                    motion.CancelBlow();
                    break;
                case "another blow":
                    motion.BeginBlow(-Vector2.UnitX, weight: 1f, delay);
                    break;
                case "two pushes":
                    motion.Push(Vector2.UnitX, 1f);
                    break;
                case "a throw" or "two throws":
                    // The place jumps up by 1 and the flight starts 1 lower, so the sum of both
                    // stays the same at this moment. Adding to Flown instead of starting at -1
                    // keeps this true for a second throw during the first flight.
                    place += Vector2.UnitY;
                    motion.Fly(motion.Flown - Vector2.UnitY);
                    break;
                case "a revival":
                    motion.GetUp();
                    break;
                case "two changes of balance":
                    // Alternates between the two angles: 15 - 0 gives 15 at the first call, and 15
                    // - 15 gives 0 at the second.
                    sway = 15f - sway;
                    motion.Sway(sway, seconds: 0.7f);
                    break;
            }
        }
    }

    /// <summary>One of the players sees the field turned by 180 degrees.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Both_players_see_how_units_leap_at_their_enemies(bool isInverted)
    {
        using var battle = new BattleFixture(shows: Shows);
        battle.Ground.IsInverted = isInverted;
        var fight = Fight(battle, blue: "units/ram", red: "units/hedgehog", out var shown);
        var (towards, away) = (0f, 0f);
        for (var frame = 0; frame < 600; frame++)
        {
            battle.Step(fight, shown);
            foreach (var view in shown.Units)
            {
                // Measures a unit only while it has a target that is still at full health. The
                // sign of the distance between the two homes makes leaps of both sides comparable:
                // an offset of -0.3 towards an enemy with a smaller Y counts as +0.3.
                if (view.Unit is { AttackTarget.View: UnitView enemy } && enemy.Unit!.Hp == enemy.Unit.FullHp)
                {
                    // No unit has been hit yet, so the only movement is the leap.
                    var leap = view.Body.LocalPosition.Y * MathF.Sign(enemy.Home.Y - view.Home.Y);
                    (towards, away) = (MathF.Max(towards, leap), MathF.Min(away, leap));
                }
            }
        }

        Assert.True(towards > 0.25f, $"{towards} towards the enemy, {away} away from it");
    }

    /// <summary>
    /// The ram throws its enemy, whose ring and bar travel below it. The mole digs, so it isn't seen on its way.
    /// </summary>
    [Theory]
    [InlineData("units/ram", "units/frog", true)]
    [InlineData("units/mole", "units/snail", false)]
    public void Only_thrown_units_fly_to_their_new_place(string blue, string red, bool flies)
    {
        using var battle = new BattleFixture(shows: Shows);
        var fight = Fight(battle, blue, red, out var shown);
        var (jumps, longest, turned) = (0, 0f, 0f);
        // Holds the positions of the previous frame for each view, so that the length of a step
        // can be measured.
        var places = new Dictionary<UnitView, (Vector2 Ring, Vector2 Figure)>();

        // Ends half a second after the throw or the jump, before there can be another one.
        for (var (frame, end) = (0, int.MaxValue); frame < end; frame++)
        {
            // Keeps the loop finite, because its end stays at int.MaxValue until a unit is moved.
            Assert.True(frame < 1200, "No unit was moved");
            battle.Step(fight, shown);
            foreach (var view in shown.Units)
            {
                var now = (Ring: view.Node.WorldPosition, Figure: Vector2.Transform(new Vector2(0f, view.Height / 2f), view.Body.WorldMatrix));
                // A view that is seen for the first time is compared with itself, so its
                // appearance doesn't count as a jump.
                var before = places.GetValueOrDefault(view, now);
                places[view] = now;
                jumps += Vector2.Distance(now.Ring, before.Ring) > 0.5f ? 1 : 0;
                longest = MathF.Max(longest, Vector2.Distance(now.Figure, before.Figure));
                turned = MathF.Max(turned, MathF.Abs(view.Body.LocalRotation));
            }

            // The end is set just once, by the first jump of a ring or the first turn by more than
            // 300 degrees. If that happens in frame 200, the last frame is 229.
            end = end == int.MaxValue && (jumps > 0 || turned > 300f) ? frame + 30 : end;
        }

        // A thrown unit turns over and travels in short steps, ring and figure alike, and leaves
        // one dust effect in the pool. A digging unit changes its place in a single step, without
        // a somersault or dust.
        Assert.Equal(flies ? 0 : 1, jumps);
        Assert.Equal(flies, longest < 0.3f);
        Assert.Equal(flies, turned > 300f);
        Assert.Equal(flies ? 1 : 0, battle.Pool.Count(battle.Templates.Area("battle-ground/dust"), all: true));
    }

    /// <summary>The ram's talent for blows on the run throws back all enemies except heavy ones.</summary>
    [Theory]
    [InlineData("units/snail", true)]
    [InlineData("units/frog", false)]
    public void The_ram_bounces_off_heavy_enemies(string enemy, bool isHeavy)
    {
        using var battle = new BattleFixture(shows: Shows);
        var fight = Fight(battle, "units/ram", enemy, out var shown);
        var ram = shown.Units.First(static unit => !unit.IsOpponent);
        var turned = 0f;
        for (var frame = 0; frame < 600; frame++)
        {
            battle.Step(fight, shown);
            turned = MathF.Max(turned, MathF.Abs(ram.Body.LocalRotation));
        }

        // The somersault is the sign of being thrown back. The ram itself must make it when its
        // enemy is heavy, and must not when the enemy can be thrown.
        Assert.Equal(isHeavy, turned > 300f);
    }

    /// <summary>
    /// Expects that repeated pushes, revivals, strikes and updates allocate nothing at all. The
    /// closure itself is created once, before OfSteady gets it.
    /// </summary>
    [Fact]
    public void Blows_take_no_memory()
    {
        using var battle = new BattleFixture();
        var view = battle.CreateUnit("units/loaf");
        Assert.Equal(0, Allocations.OfSteady(() =>
        {
            view.Push(attacker: null, lostShare: 0.1f);
            view.GetUp();
            view.Strike();
            view.Update();
        }));
    }

    /// <summary>Starts a fight between two units that are far enough apart for a run-up.</summary>
    private static FightSim Fight(BattleFixture battle, string blue, string red, out FightView shown) =>
        battle.Fight([new(1, battle.Card(blue).Id, new(0, 2))], [new(2, battle.Card(red).Id, new(1, 2))], out shown);
}
