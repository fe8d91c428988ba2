/*
 * Checks the number rules that fights depend on: time in frames, seeded random draws, and the
 * conversion between cells, field points and drawn points. The expected values are exact where a
 * fight's course depends on them, and only drawn positions have a tolerance.
 */
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Tests;

public class NumberTests
{
    /// <summary>
    /// An exact number of seconds can fall just short of a frame: 0.5 gives 29, while 0.3 gives 18.
    /// Rounding to the nearest frame would break these values.
    /// </summary>
    [Theory]
    [InlineData(0.1f, 6)]
    [InlineData(0.25f, 14)]
    [InlineData(0.3f, 18)]
    [InlineData(0.5f, 29)]
    [InlineData(0.7f, 41)]
    [InlineData(0.8f, 48)]
    [InlineData(1f, 59)]
    [InlineData(2f, 119)]
    public void Seconds_are_converted_to_frames_and_rounded_down(float seconds, int frames) =>
        Assert.Equal(frames, LogicFrames.FromSeconds(seconds));

    /// <summary>
    /// The final boost timer counts from the first boost, so the factor is 1.5 from second 60 to 90
    /// and 2 after that. The second after 60 therefore adds 90 frames: 3599 + 90 = 3689.
    /// </summary>
    [Theory]
    [InlineData(1f, 59)]
    [InlineData(60f, 3599)]
    [InlineData(61f, 3689)]
    [InlineData(100f, 7498)]
    public void A_fight_runs_faster_after_each_boost(float seconds, int frames)
    {
        var speed = new FightSpeed
        {
            BoostTimer = 60f, BoostFactor = 1.5f, FinalBoostTimer = 30f, FinalBoostFactor = 2f,
        };

        Assert.Equal(frames, speed.GetFrames(seconds));
        Assert.Equal(seconds <= 60f ? 1f : seconds <= 90f ? 1.5f : 2f, speed.GetFactor(frames));
    }

    [Fact]
    public void The_random_generator_always_draws_the_same_numbers_from_a_seed()
    {
        var random = new FightRandom(1229);
        Assert.Equal([4, 6, 9, 3, 3, 0, 0, 2], Enumerable.Range(0, 8).Select(_ => random.Next(10)));

        // A choice from a single item must not use up a draw, or all later draws of the fight
        // would shift.
        var state = random.State;
        random.Pick(["only"]);
        Assert.Equal(state, random.State);
    }

    [Fact]
    public void A_touch_finds_the_cell_that_is_drawn_there_and_units_stand_in_its_middle()
    {
        var field = new FieldGeometry(8, 5);
        var projection = new FieldProjection(field);
        for (var row = 0; row < 8; row++)
        {
            for (var col = 0; col < 5; col++)
            {
                var seen = projection.GetNormalViewPosition(row, col);
                // The turned view shows the board from Red's side, so the opposite cell must
                // appear at nearly the same point.
                var turned = projection.GetInvertViewPosition(7 - row, 4 - col);
                Assert.True(LogicPoint.Distance(seen, projection.SlotPosition(row, col)) < 0.01f);
                Assert.True(LogicPoint.Distance(seen, turned) < 0.06f);
                Assert.Equal(new Coords(row, col), projection.GetCoords(seen));
                Assert.Equal(new Coords(row, col), field.GetCoordsByLogic(field.GetLogicPosition(row, col)));
            }
        }

        Assert.False(projection.GetCoords(new(-0.6f, 0f)).HasValue);
        Assert.Equal(-0.2318f, projection.VerticalDistortion, 0.0001f);
    }

    [Fact]
    public void Cells_can_be_mirrored_to_the_other_side()
    {
        var field = new FieldGeometry(8, 5);
        var cell = new Coords(0, 1);

        // Transpose turns both row and column: (0, 1) becomes (7 - 0, 4 - 1). Inverse stays within
        // the half of four rows, and ReflectRow keeps the column.
        Assert.Equal(new Coords(7, 3), cell.Transpose(field));
        Assert.Equal(cell, cell.Transpose(field).Transpose(field));
        Assert.Equal(new Coords(3, 4), new Coords(0, 0).Inverse(field));
        Assert.Equal(new Coords(7, 1), cell.ReflectRow(field));
        // Coordinates without a value stay empty instead of turning into a cell in row 7.
        Assert.Equal(default, default(Coords).ReflectRow(field));
    }
}
