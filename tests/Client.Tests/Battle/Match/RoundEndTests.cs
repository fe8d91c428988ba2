/*
 * Checks the time in which the end of one round overlaps with the preparation of the next.
 * EndRound plays a fight to its end and shows the result, after which Ground.EndLeft stays above
 * zero for a while. The tests then start the next round, place or drag cards, step frames, and
 * compare what is visible before and after EndLeft has reached zero.
 */
using System.Numerics;
using Kesh.Client.Battle.View;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Ui;
using Kesh.Simulation;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;

namespace Kesh.Client.Tests.Battle.Match;

/// <summary>
/// A preparation begins while the winners of the previous round still cheer. The player already places cards then.
/// </summary>
public class RoundEndTests : PreparationFixture
{
    [Fact]
    public void Cards_can_be_placed_and_moved_while_the_winners_still_cheer()
    {
        EndRound(winners: 3);
        StartRound(1);
        var placed = Place(1, 1);
        Drag(At(1, 1), At(2, 3));
        Match.Step(16);
        Assert.True(Ground.EndLeft > 0f);
        // Four units are seen: the three winners and the placed one. Only the latter is left after
        // the next steps.
        Assert.Equal((new Coords(2, 3), 4), (placed.Coords, Seen()));
        Near(At(2, 3), placed.View!.Node.LocalPosition);

        // Nothing of the previous round is left afterwards.
        Match.Step(60);
        Assert.Equal((0f, 1), (Ground.EndLeft, Seen()));
    }

    [Fact]
    public void The_winners_have_left_before_the_next_preparation_appears()
    {
        EndRound(winners: 3);
        while (Ground.EndLeft > 0f)
        {
            Match.Step();
        }

        Match.Step(2);
        Assert.Equal(0, Seen());
    }

    /// <summary>
    /// The player's own units appear only after the end of the previous round, but can already be moved. Then they
    /// appear at once.
    /// </summary>
    [Fact]
    public void Units_that_are_still_invisible_can_be_moved()
    {
        var unit = Place(1, 1);
        EndPreparation();
        EndRound(winners: 0);

        // Something in the fight has allowed the player to move the unit again.
        Match.Battle.BreakStationaryUnits.Add(unit.UniqId);
        StartRound(1);
        Assert.Equal(0f, GetOpacity());

        Touch(InputKind.PointerDown, At(1, 1));
        for (var step = 0; step < 3; step++)
        {
            Touch(InputKind.PointerMove, At(2, 3));
        }

        // Checked while the pointer is still down, so dragging alone has to reveal the unit.
        Assert.Equal(1f, GetOpacity());
        Touch(InputKind.PointerUp, At(2, 3));
        Match.Step(16);
        // The end is still running, so it was the drag that made the unit visible and not the time
        // that has passed.
        Assert.True(Ground.EndLeft > 0f);
        Assert.Equal(new Coords(2, 3), unit.Coords);

        float GetOpacity()
        {
            // Lets the view change a fresh drawing scope as it would before drawing, and reads the
            // opacity from it.
            var scope = DrawScope.For(Matrix3x2.Identity);
            ((IDrawScope)unit.View!).Apply(ref scope);
            return scope.Alpha;
        }
    }

    [Fact]
    public void The_numbers_on_cells_appear_later_too_unless_the_player_places_a_card()
    {
        Place(1, 1);
        EndPreparation();
        Match.Step(20);
        EndRound(winners: 0);
        StartRound(1);
        Assert.Equal([0f], GetOpacities());
        Place(2, 3);
        Assert.True(Ground.EndLeft > 0f);
        Assert.Equal([1f], GetOpacities());

        // An indicator without an AlphaGroup counts as fully visible. Distinct merges equal
        // values, so a result of [0f] means that at least one indicator exists and all of them are
        // hidden.
        IEnumerable<float> GetOpacities() => Pool.Node.Children.Where(static node => node.ActiveSelf && node.Get<BuffIndicatorView>() != null)
            .Select(static node => node.Get<AlphaGroup>()?.Alpha ?? 1f).Distinct();
    }

    [Theory]
    [InlineData(true, false, 1f)]
    [InlineData(false, true, 1f)]
    [InlineData(true, true, 0f)]
    public void The_camera_moves_closer_to_a_falling_castle_unless_both_fall(bool topFalls, bool bottomFalls, float closeness)
    {
        Ground.ShowRoundResult(topFalls, bottomFalls);
        for (var frame = 0; frame < 40; frame++)
        {
            Match.Step();
            Fight.Place(1f);
        }

        // Compared exactly, so the camera must have arrived within the 40 frames and not just be
        // close.
        Assert.Equal(closeness, Ground.View.Closeness);
    }

    /// <summary>The player wins a round, and the opponent's castle falls.</summary>
    private void EndRound(int winners)
    {
        var card = Match.Storage.Cards.Values.First(static card => card.ShowInDeck).Id;
        // Only blue has units, with ids and columns from 1 up to the number of winners: 3 gives
        // the cells (3, 1), (3, 2) and (3, 3), and 0 an empty field.
        var fight = new FightSim(
            new FightInput
            {
                Content = MatchFixture.Fights, Field = Ground.Geometry, BlueCastleHp = 100, RedCastleHp = 100,
                Blue = [.. Enumerable.Range(1, winners).Select(col => new PlacedUnit(col, card, new Coords(3, col)))],
            },
            Fight);
        fight.Finish();
        // The winner is given and not taken from the fight, so blue also wins when there are no
        // units.
        Fight.ShowEnd(Team.Blue);
        Ground.ShowRoundResult(topFalls: true, bottomFalls: false);
        Fight.ShowLeaving();
        fight.ReleaseViews();
    }
}
