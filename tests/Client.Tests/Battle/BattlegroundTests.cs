using System.Numerics;
using Kesh.Client.Battle.View;
using Kesh.Content;

namespace Kesh.Client.Tests.Battle;

public class BattlegroundTests
{
    /// <summary>For the viewer below and for the one on the other side: who stands in a cell stands in its middle.</summary>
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
            ground.NexusTop.Node.WorldPosition + new Vector2(0f, 2f),
        ];
        foreach (var corner in corners)
        {
            var pixel = battle.Camera.WorldToScreen(corner);
            Assert.InRange(pixel.X, 0f, width);
            Assert.InRange(pixel.Y, 0f, height);
        }
    }

    [Fact]
    public void Castles_go_on_standing_while_the_field_changes_its_look()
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
}
