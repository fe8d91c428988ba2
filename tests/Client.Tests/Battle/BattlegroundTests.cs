/*
 * Checks where the battlefield puts things and how its moving parts behave: cells, castles with
 * their walls, the cover, hit effects, leaves and onlookers. Each test builds its own
 * BattleFixture, acts on the ground and steps the loop by frames of 1/60 second, so 120 frames are
 * two seconds. The result is read from node positions, animation names, pool counts or drawn
 * corners.
 */
using System.Numerics;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Pools;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Engine.Drawing;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;
using Kesh.Simulation;
using Kesh.Simulation.Units;

namespace Kesh.Client.Tests.Battle;

public class BattlegroundTests
{
    /// <summary>Checks the field as each of the two players sees it: their own half is always at the bottom.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Units_stand_in_the_middle_of_their_cells(bool isInverted)
    {
        using var battle = new BattleFixture();
        var ground = battle.Ground;
        ground.IsInverted = isInverted;
        for (var row = 0; row < 8; row++)
        {
            for (var col = 0; col < 5; col++)
            {
                var at = ground.GetViewPosition(ground.GetLogicPosition(row, col));
                var slot = isInverted ? ground.SlotPositions[7 - row, 4 - col] : ground.SlotPositions[row, col];
                Assert.True(Vector2.Distance(slot, at) < 0.02f, $"{row} {col}: {at} instead of {slot}");
                // GetCoords returns the cell as it lies on the screen, not the logic cell. On an
                // inverted field, logic cell (0, 0) is shown in slot (7, 4), and its position
                // gives (7, 4) back.
                var cell = ground.GetCoords(at);
                Assert.Equal(isInverted ? (7 - row, 4 - col) : (row, col), (cell.Row, cell.Col));
            }
        }
    }

    [Theory]
    [InlineData(360, 640)]
    [InlineData(360, 800)]
    [InlineData(562, 1000)]
    [InlineData(1440, 2560)]
    [InlineData(1920, 1080)]
    public void Every_window_shows_the_whole_field_and_both_castles(int width, int height)
    {
        using var battle = new BattleFixture(width, height);
        var ground = battle.Ground;
        // Slot positions are the middles of cells, so the corners lie a little beyond the outer
        // ones. The upper castle stands on its position, so its height is added, scaled like the
        // castle itself.
        Vector2[] corners =
        [
            ground.SlotPositions[0, 0] - new Vector2(0.7f, 0.7f),
            ground.SlotPositions[7, 4] + new Vector2(0.7f, 0.5f),
            ground.NexusBottom.Node.WorldPosition,
            ground.NexusTop.Node.WorldPosition + (new Vector2(0f, 2.3f) * ground.NexusTop.Node.LocalScale),
        ];
        foreach (var corner in corners)
        {
            var pixel = battle.Camera.WorldToScreen(corner);
            Assert.InRange(pixel.X, 0f, width);
            Assert.InRange(pixel.Y, 0f, height);
        }
    }

    /// <summary>
    /// The opponent's half is about to open or opens, and something else happens: the next round begins, the player
    /// changes the window's shape, or the fight is cancelled.
    /// </summary>
    [Theory]
    [InlineData(0, false)]
    [InlineData(10, false)]
    [InlineData(17, false)]
    [InlineData(0, true)]
    [InlineData(6, true)]
    [InlineData(11, true)]
    [InlineData(30, true)]
    public void The_cover_of_the_opponents_half_is_complete_again_whenever_it_was_interrupted(int frames, bool isOpening)
    {
        using var battle = new BattleFixture();
        var cover = battle.Ground.LockedArea;
        cover.Show(hasLock: true);
        battle.Step(30);
        // This is the look that has to come back. It is taken after 30 frames, when the cover has
        // finished appearing.
        var whole = Describe();
        cover.Rattle();
        // Without an opening, nothing more is done to the cover: the rattle has these frames and
        // the 60 below to end by itself. With one, it is caught after 20 frames, when it must look
        // different from the whole cover.
        battle.Step(isOpening ? 20 : frames);
        if (isOpening)
        {
            Assert.NotEqual(whole, Describe());
            cover.Open(0.2f);
            battle.Step(frames);
            // Opening takes 0.2 seconds, which is 12 frames. After 0, 6 or 11 frames the cover is
            // still shown, and after 30 it is gone.
            Assert.Equal(frames < 12, cover.IsShown);
            // The window is wide for one frame and then gets its first size back, because
            // positions and scales can only be compared with the first description in the same
            // window.
            battle.Stage.Size = new Vector2(1600, 900);
            battle.Step();
            battle.Stage.Size = new Vector2(562, 1000);
            cover.Show(hasLock: true);
        }

        battle.Step(60);
        Assert.True(cover.IsShown);
        Assert.Equal(whole, Describe());

        // Covers the state, place, scale, turn and look of each part in one text, so a leftover of
        // the rattle or the opening in one part makes the texts differ.
        string Describe() => string.Join('\n', cover.Node.Children.Select(static part =>
            $"{part.Name} {part.ActiveSelf} {part.LocalPosition} {part.LocalScale} {part.LocalRotation} {DescribeLook(part.Get<Renderer>()!)}"));

        static string DescribeLook(Renderer part) =>
            $"{part.Color} {part.Opacity} {part.FillPhase} {(part as CellView)?.Sprite?.Name}";
    }

    [Fact]
    public void Castles_stay_while_the_field_changes_its_look()
    {
        using var battle = new BattleFixture();
        var ground = battle.Ground;
        ground.ShowNexuses();
        battle.Step(120);
        // The castle is remembered once it has risen. A new object after the change of skin would
        // begin again instead of standing idle.
        var castle = ground.NexusTop;
        ground.SetSkin(new BattlegroundSkin("field-hearth"));
        ground.UpdateField(FightMode.Duel);
        battle.Step();

        Assert.Same(castle, ground.NexusTop);
        Assert.True(castle.Node.IsActive);
        Assert.Equal("idle", castle.Skeleton.Animation);
        Assert.NotNull(ground.Slots[0, 0].Sprite);
    }

    [Fact]
    public void A_castle_that_fell_in_the_previous_battle_shakes_again_when_it_is_hit()
    {
        using var battle = new BattleFixture();
        var ground = battle.Ground;
        ground.BeginBattle(skip: true);
        ground.ShowRoundResult(topFalls: true, bottomFalls: false);
        battle.Step(300);
        ground.BeginBattle(skip: true);
        battle.Step(120);
        // The castle must have recovered from its fall before it is hit, so that "hurt" below can
        // only come from the new blow.
        Assert.Equal("idle", ground.NexusTop.Skeleton.Animation);

        ground.HitCastle(isTop: true, 0.8f);
        Assert.Equal("hurt", ground.NexusTop.Skeleton.Animation);
    }

    /// <summary>
    /// Each player sees their own castle at the bottom. The effects are beyond the last cell of the attacker's column,
    /// half a cell and one cell away from its middle.
    /// </summary>
    [Theory]
    [InlineData(562, false, true)]
    [InlineData(562, false, false)]
    [InlineData(1600, true, true)]
    [InlineData(1600, true, false)]
    public void Blows_on_a_castle_are_shown_at_the_end_of_the_attackers_column(int width, bool isInverted, bool isOwn)
    {
        using var battle = new BattleFixture(width, 1000);
        battle.Ground.IsInverted = isInverted;
        var fight = battle.Fight(
            [new PlacedUnit(1, battle.Card("units/pan").Id, new(3, 2))], [new PlacedUnit(2, battle.Card("units/pan").Id, new(3, 2))], out _);
        // Blue is the player's own side only while the field isn't inverted. If it is inverted and
        // the attacker is their own, true != true gives false, and the red unit attacks.
        var attacker = fight.Units.First(unit => (unit.Team == Team.Blue) == (isOwn != isInverted));
        // The view that Fight made has default settings, so a second one is given the names of
        // both effects.
        IFightEvents shown = new Node("Shown", battle.Stage.Root).Add(new FightView
        {
            Services = battle.Services,
            Settings = new BattleSettings { DamageEffectPrefab = "battle/fx/hit", CastleDamageEffectPrefab = "battle/fx/hit-castle" },
        });
        for (var col = 0; col < 5; col++)
        {
            shown.CastleHitFx(attacker, col);
            // The loop counts logic columns, but slots are counted as they are seen: on an
            // inverted field, column 1 is slot 3. An own attacker strikes the upper castle, so its
            // effects are beyond row 7.
            var cell = battle.Ground.SlotPositions[isOwn ? 7 : 0, isInverted ? 4 - col : col];
            var outwards = new Vector2(0f, isOwn ? 1f : -1f);
            // The two effects are turned opposite ways: where one is upright, the other is upside
            // down.
            AssertFx("battle/fx/hit", cell + (0.5f * outwards), isOwn ? 180f : 0f);
            AssertFx("battle/fx/hit-castle", cell + outwards, isOwn ? 0f : 180f);
            // Gives both effects a second to end. Otherwise those of this column could still be
            // there when Assert.Single looks for one of each name in the next.
            battle.Step(60);
        }

        void AssertFx(string path, Vector2 at, float degrees)
        {
            var effects = new List<FxCacheObserver>();
            battle.Stage.Root.GetAllInChildren(effects);
            var picture = Assert.Single(effects, fx => fx.Node.Name == path).Node.GetInChildren<Skeleton>()!.Node;
            Assert.True(Vector2.Distance(at, picture.WorldPosition) < 0.03f, $"{path} is at {picture.WorldPosition} instead of {at}");
            Assert.Equal(degrees, picture.WorldRotation);
        }
    }

    /// <summary>Effects are used again, and some appear both at castles and on units.</summary>
    [Fact]
    public void An_effect_that_was_turned_at_a_castle_is_upright_on_a_unit()
    {
        using var battle = new BattleFixture();
        var hit = battle.Templates.Fx("battle/fx/hit")!;
        battle.Services.ShowTurnedFx(hit, Vector2.Zero, 180f);
        battle.Step(60);
        var unit = battle.CreateUnit("units/pan");
        unit.AddFx(hit, this, seconds: 1f);
        // One instance in total proves that the unit got the very effect that had been turned, so
        // the angle below says something about its reuse.
        Assert.Equal(1, battle.Pool.Count(hit, all: true));
        Assert.Equal(0f, Assert.Single(unit.FxInstances).Fx.Node.WorldRotation);
    }

    [Theory]
    [InlineData(562, 1000)]
    [InlineData(1600, 900)]
    public void The_wall_beside_a_castle_shakes_and_falls_and_returns_with_it(int width, int height)
    {
        using var battle = new BattleFixture(width, height);
        var ground = battle.Ground;
        Assert.False(ground.NexusTop.Wall.Node.IsActive);
        ground.ShowNexuses();
        // The wall begins without any height and rises within the next 120 frames.
        Assert.Equal(0f, HeightOf(Draw(ground.NexusTop)), 0.001f);
        battle.Step(120);
        foreach (var isTop in (bool[])[true, false])
        {
            var castle = isTop ? ground.NexusTop : ground.NexusBottom;
            var standing = Draw(castle);
            var row = isTop ? 7 : 0;
            // Slots are the middles of cells, so the wall has to reach more than 0.4 beyond the
            // middles of both outer columns.
            Assert.True(standing.Min(static corner => corner.X) < ground.SlotPositions[row, 0].X - 0.4f);
            Assert.True(standing.Max(static corner => corner.X) > ground.SlotPositions[row, 4].X + 0.4f);

            ground.HitCastle(isTop, 0.9f);
            battle.Step(4);
            // Four frames after the blow the wall is still moving. A second later, each corner
            // must be exactly where it was, so a shake may not leave even a small shift.
            Assert.NotEqual(standing, Draw(castle));
            battle.Step(60);
            Assert.Equal(standing, Draw(castle));

            ground.ShowRoundResult(topFalls: isTop, bottomFalls: !isTop);
            battle.Step(120);
            // The ruins must be visible but clearly lower than the wall: at least 0.1 high and at
            // most three quarters of its height.
            Assert.InRange(HeightOf(Draw(castle)), 0.1f, HeightOf(standing) * 0.75f);
            ground.ResetNexuses();
            // No frame passes between the reset and this check, so the ruins must not vanish at
            // once.
            Assert.True(HeightOf(Draw(castle)) > 0.1f, "The ruins disappear before the wall rises");
            battle.Step(120);
            Assert.Equal(standing, Draw(castle));
        }

        static float HeightOf(List<Vector2> corners) => corners.Max(static corner => corner.Y) - corners.Min(static corner => corner.Y);

        static List<Vector2> Draw(CastleView castle)
        {
            // The list is new for each call, so it holds the corners of this wall alone.
            var list = new DrawList();
            ((IDrawn)castle.Wall).Draw(list, DrawScope.For(Matrix3x2.Identity));
            return [.. list.Vertices.ToArray().Select(static vertex => vertex.Position)];
        }
    }

    /// <summary>
    /// The leaves must also stay away from the field while the camera moves towards a falling castle, and in windows
    /// that have little room beside the field.
    /// </summary>
    [Theory]
    [InlineData(900, 600)]
    [InlineData(1000, 800)]
    [InlineData(1600, 900)]
    [InlineData(2560, 1080)]
    public void Leaves_in_the_corners_never_cover_the_field(int width, int height)
    {
        using var battle = new BattleFixture(width, height);
        var ground = battle.Ground;
        var leaves = ground.Surroundings!.Node.Children.Where(static node => node.Name == "Leaves").ToList();
        Assert.Equal(3, leaves.Count);
        foreach (var castle in (CastleView[])[ground.NexusBottom, ground.NexusTop])
        {
            (ground.View.Focus, ground.View.Closeness) = (castle.Node.WorldPosition, 1f);
            // The leaves are measured only after a frame in which the new focus could take effect.
            battle.Step();
            foreach (var node in leaves)
            {
                var isRight = node.LocalScale.X < 0f;
                // Leaves on the right are mirrored by a negative scale, so one sum gives the inner
                // edge on both sides. A sprite 3 wide at x = 10 with a scale of -1 ends at 7.
                var inner = node.WorldPosition.X + (node.LocalScale.X * node.Get<SpriteRenderer>()!.Sprite!.Size.X);
                // The limit is 0.9 beyond the middle of the outer column, so leaves must also keep
                // clear of the field's edge.
                var field = ground.Slots[0, isRight ? 4 : 0].Node.WorldPosition.X + (isRight ? 0.9f : -0.9f);
                Assert.True(isRight ? inner > field : inner < field, $"{inner} is inside of {field}");
            }
        }
    }

    [Theory]
    [InlineData("field-hearth")]
    [InlineData("field-frost")]
    [InlineData("field-night")]
    [InlineData("field-harvest")]
    [InlineData("field-blossom")]
    public void The_attackers_onlookers_cheer_when_a_castle_is_hit(string folder)
    {
        using var battle = new BattleFixture(1600, 900);
        var ground = battle.Ground;
        ground.SetSkin(new BattlegroundSkin(folder));
        battle.Step();
        // Both crowds are looked up after the new skin has had a frame, so they belong to the
        // surroundings of the tested folder.
        var (own, foe) = (Crowd("crowd-own"), Crowd("crowd-foe"));
        ground.HitCastle(isTop: true, 0.5f);
        battle.Step();
        // The upper castle is the opponent's, so the player's own crowd cheers while the other one
        // stays idle.
        Assert.Equal(("cheer", "idle"), (own.Animation, foe.Animation));
        battle.Step(120);
        Assert.Equal("idle", own.Animation);

        WorldSkeleton Crowd(string name) => ground.Surroundings!.Node.Children.First(node => node.Name == name).Get<WorldSkeleton>()!;
    }
}
