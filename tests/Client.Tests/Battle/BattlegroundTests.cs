using System.Numerics;
using Kesh.Client.Battle.View;
using Kesh.Content;
using Kesh.Engine.Drawing;
using Kesh.Engine.Skeletons;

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
        var cover = battle.Ground.Cover;
        cover.Show(hasLock: true);
        battle.Step(30);
        var whole = Describe();
        cover.Rattle();
        battle.Step(isOpening ? 20 : frames);
        if (isOpening)
        {
            Assert.NotEqual(whole, Describe());
            cover.Open(0.2f);
            battle.Step(frames);
            Assert.Equal(frames < 12, cover.IsShown);
            battle.Stage.Size = new Vector2(1600, 900);
            battle.Step();
            battle.Stage.Size = new Vector2(562, 1000);
            cover.Show(hasLock: true);
        }

        battle.Step(60);
        Assert.True(cover.IsShown);
        Assert.Equal(whole, Describe());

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
        Assert.Equal("idle", ground.NexusTop.Skeleton.Animation);

        ground.HitCastle(isTop: true, 0.8f);
        Assert.Equal("hurt", ground.NexusTop.Skeleton.Animation);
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
            battle.Step();
            foreach (var node in leaves)
            {
                var isRight = node.LocalScale.X < 0f;
                var inner = node.WorldPosition.X + (node.LocalScale.X * node.Get<SpriteRenderer>()!.Sprite!.Size.X);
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
        var (own, foe) = (Crowd("crowd-own"), Crowd("crowd-foe"));
        ground.HitCastle(isTop: true, 0.5f);
        battle.Step();
        Assert.Equal(("cheer", "idle"), (own.Animation, foe.Animation));
        battle.Step(120);
        Assert.Equal("idle", own.Animation);

        WorldSkeleton Crowd(string name) => ground.Surroundings!.Node.Children.First(node => node.Name == name).Get<WorldSkeleton>()!;
    }
}
