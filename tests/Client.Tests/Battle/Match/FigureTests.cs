using System.Numerics;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Battle.View;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Battle;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Simulation;
using Kesh.Simulation.Field;

namespace Kesh.Client.Tests.Battle.Match;

/// <summary>
/// Tests which unit or mob the player touches during the preparation. Figures are taller than their cells, so their
/// heads are in front of the next cell.
/// </summary>
public class FigureTests : PreparationFixture
{
    /// <summary>Height of a figure that reaches the middle of the one behind it, in units of its drawing.</summary>
    private const float TallFigure = 280f;

    private static readonly TexturePage Page = new(4, 4);

    public FigureTests()
    {
    }

    protected FigureTests(bool isRed)
        : base(isRed)
    {
    }

    [Fact]
    public void A_unit_that_is_taken_by_its_head_follows_the_pointer_without_a_jump()
    {
        var (front, behind) = (PlaceFigure(1, 1), PlaceFigure(2, 1));
        var head = HeadOf(front.View!);

        // A short way doesn't move the unit to another cell, although the head is in front of one.
        Drag(head, head + new Vector2(0.25f, 0.1f));
        Assert.Equal((new Coords(1, 1), new Coords(2, 1)), (front.Coords, behind.Coords));
        Match.Step(30);

        var way = At(1, 3) - At(1, 1);
        Touch(InputKind.PointerDown, head);
        Touch(InputKind.PointerMove, head + (way / 2f));
        Near(At(1, 1) + (way / 2f), front.View!.Node.LocalPosition);
        Touch(InputKind.PointerMove, head + way);
        Touch(InputKind.PointerUp, head + way);
        Assert.Equal((new Coords(1, 3), new Coords(2, 1)), (front.Coords, behind.Coords));
        Match.Step(30);

        // The unit also returns to the hand by its head.
        head = HeadOf(front.View);
        Drag(head, head with { Y = -3f });
        Assert.Equal(behind, Assert.Single(Squad));
    }

    /// <summary>
    /// The pointer is at the height of the back row, so the feet would be below the field if they kept their distance.
    /// </summary>
    [Theory]
    [InlineData(2, 3)]
    [InlineData(0, 3)]
    [InlineData(0, 1)]
    public void A_unit_that_is_held_by_its_head_can_be_put_into_the_back_row(int fromRow, int toCol)
    {
        var unit = PlaceFigure(fromRow, 1);
        var head = HeadOf(unit.View!);
        var end = At(0, toCol);
        Touch(InputKind.PointerDown, head);
        Touch(InputKind.PointerMove, end);
        Assert.Equal((new Coords(0, toCol), new Coords(0, toCol)), (unit.Coords, Ground.GetCoords(unit.View!.Node.LocalPosition)));
        Touch(InputKind.PointerUp, end);
        Assert.Equal(new Coords(0, toCol), Assert.Single(Squad).Coords);
    }

    [Fact]
    public void A_unit_in_the_back_row_that_is_moved_down_a_little_stays_there()
    {
        var unit = PlaceFigure(0, 1);
        for (var way = 0.3f; way < 1.1f; way += 0.2f)
        {
            var head = HeadOf(unit.View!);
            Drag(head, head - new Vector2(0f, way));
            Assert.Equal(new Coords(0, 1), Assert.Single(Squad).Coords);
            Match.Step(30);
        }
    }

    [Fact]
    public void Cards_and_units_can_be_dropped_on_the_lowest_edge_of_the_back_rows_tiles()
    {
        var edge = new Vector2(0f, Ground.Slots[0, 0].Corners.LeftBottom.Y * 0.95f);
        Place(2, 1);
        Drag(At(2, 1), Ground.SlotPositions[0, 3] + edge);
        DragCard(Ground.SlotPositions[0, 1] + edge);
        Assert.Equal([new Coords(0, 3), new Coords(0, 1)], Squad.Select(static unit => unit.Coords));

        // Below the tiles is the hand.
        Drag(At(0, 3), Ground.SlotPositions[0, 3] + (edge * 1.1f));
        Assert.Equal(new Coords(0, 1), Assert.Single(Squad).Coords);
    }

    [Fact]
    public void A_unit_whose_feet_are_on_a_cell_that_a_mob_blocks_returns_to_the_hand_wherever_it_is_held()
    {
        PlaceMobs([new Coords(2, 3)]);
        var mob = Match.Storage.SpecialCells[Match.Mobs.Mobs[0].SpecialCellId].Conf.Card!;
        var type = mob.CardType;
        try
        {
            // Devices are the only mobs that don't block their cells.
            mob.CardType = CardType.Building;
            var head = HeadOf(PlaceFigure(2, 1).View!);
            Drag(head, head + At(2, 3) - At(2, 1));
            Assert.Empty(Squad);
        }
        finally
        {
            mob.CardType = type;
        }
    }

    /// <summary>
    /// Players who hold a unit by its head move either the pointer or the unit's feet to the cell that the tutorial
    /// marks.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void In_the_tutorial_a_unit_held_by_its_head_can_be_aimed_with_the_pointer_or_with_its_feet(bool byPointer)
    {
        var unit = PlaceFigure(0, 1);
        Streams.Raise(UiEvent.EnableMovingConstraints, new PlacementConstraints(new Coords(2, 1)));
        var head = HeadOf(unit.View!);
        Drag(head, head + At(2, 3) - At(0, 1));
        Assert.Equal(new Coords(0, 1), unit.Coords);
        Match.Step(30);

        Drag(head, byPointer ? At(2, 1) : head + At(2, 1) - At(0, 1));
        Assert.Equal(new Coords(2, 1), unit.Coords);
        Match.Step(30);
        Near(At(2, 1), unit.View!.Node.LocalPosition);
    }

    /// <summary>Units slide to their cells after a drop. Hasty players take them again before they arrive.</summary>
    [Fact]
    public void A_unit_that_is_caught_while_it_slides_follows_the_pointer_without_a_jump()
    {
        var unit = PlaceFigure(1, 1);
        unit.View!.PutAt(At(1, 3));
        unit.View.SlideTo(At(1, 1), 100f);
        var (from, way) = (HeadOf(unit.View), new Vector2(0f, 0.5f));
        Touch(InputKind.PointerDown, from);
        Touch(InputKind.PointerMove, from + way);
        Assert.True(unit.IsDragging);
        Near(At(1, 3) + way, unit.View.Node.LocalPosition);
    }

    [Fact]
    public void Quick_taps_on_a_head_move_no_unit()
    {
        var unit = PlaceFigure(1, 1);
        var head = HeadOf(unit.View!);
        for (var tap = 0; tap < 3; tap++)
        {
            Stage.Send(new InputEvent(InputKind.PointerDown, Position: Camera.WorldToScreen(head)));
            Touch(InputKind.PointerUp, head);
        }

        Match.Step(10);
        Assert.Equal((new Coords(1, 1), false), (Assert.Single(Squad).Coords, unit.IsHeld));
    }

    [Fact]
    public void A_unit_moves_even_if_the_player_drags_and_drops_it_within_one_frame()
    {
        var unit = PlaceFigure(1, 1);
        var head = HeadOf(unit.View!);
        Touch(InputKind.PointerDown, head);
        var end = head + At(1, 3) - At(1, 1);
        Stage.Send(new InputEvent(InputKind.PointerMove, Position: Camera.WorldToScreen(end)));
        Touch(InputKind.PointerUp, end);
        Match.Step(30);
        Assert.Equal((new Coords(1, 3), false), (unit.Coords, unit.IsHeld));
        Near(At(1, 3), unit.View!.Node.LocalPosition);
    }

    /// <param name="isFrontFirst">Whether the unit in front was placed before the one behind.</param>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Of_two_overlapping_figures_the_one_in_front_is_taken(bool isFrontFirst)
    {
        var first = PlaceFigure(isFrontFirst ? 1 : 2, 1, height: TallFigure);
        var second = PlaceFigure(isFrontFirst ? 2 : 1, 1, height: TallFigure);
        var (front, behind) = isFrontFirst ? (first, second) : (second, first);
        var shared = behind.View!.Node.LocalPosition + new Vector2(0f, 0.3f);
        Assert.True(front.View!.Covers(shared) && behind.View.Covers(shared));
        Drag(shared, shared + At(1, 3) - At(1, 1));
        Assert.Equal((new Coords(1, 3), new Coords(2, 1)), (front.Coords, behind.Coords));
    }

    /// <summary>
    /// The player drags a unit that is partly hidden by a figure that can't be moved. The pointer stays on the unit's
    /// cell, because dragging it to another cell ends any press.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void While_a_unit_is_dragged_a_long_press_doesnt_explain_the_figure_in_front_of_it(bool isMobInFront)
    {
        var behind = PlaceFigure(2, 1);
        UnitView front;
        if (isMobInFront)
        {
            PlaceMobs([new Coords(1, 1)]);
            Paint(front = Fight.Units[0]);
        }
        else
        {
            var unit = PlaceFigure(1, 1);
            (front, unit.IsStationary) = (unit.View!, true);
        }

        var popups = 0;
        using var opened = Streams.Subscribe<ScreenQuery>(UiEvent.OpenScreen, _ => popups++);
        var head = HeadOf(front);
        Touch(InputKind.PointerDown, head);
        Touch(InputKind.PointerMove, head + new Vector2(0.25f, 0f));
        Assert.Equal((true, new Coords(2, 1)), (behind.IsDragging, behind.Coords));
        Match.Step(120);
        Assert.Equal(0, popups);
    }

    /// <summary>
    /// One unit is in front of another, and only one of them can be moved. The other is from an earlier round or
    /// belongs to the partner.
    /// </summary>
    /// <param name="isFrontMovable">
    /// Whether the player can move the unit in front. Otherwise, they can move the one behind.
    /// </param>
    /// <param name="touchesFigure">
    /// Whether the player touches the figure in front. Otherwise, they touch only the cell behind its head.
    /// </param>
    [Theory]
    [InlineData(true, false, true)]
    [InlineData(true, true, true)]
    [InlineData(false, false, true)]
    [InlineData(false, true, true)]
    [InlineData(false, false, false)]
    public void Units_that_cant_be_moved_never_keep_the_player_from_taking_one_that_can(bool isFrontMovable, bool isPartners, bool touchesFigure)
    {
        var (front, behind) = (PlaceFigure(1, 1), PlaceFigure(2, 1));
        var (movable, other) = isFrontMovable ? (front, behind) : (behind, front);
        if (isPartners)
        {
            Squad[Squad.IndexOf(other)] = other = new SquadUnit(other.ScreenCardInfo, 5, 0)
            {
                Coords = other.Coords, IsTeammateUnit = true, View = other.View,
            };
        }

        other.IsStationary = true;
        var (from, start) = (touchesFigure ? HeadOf(front.View!) : At(2, 1) + new Vector2(0.4f, 0f), movable.Coords);
        Assert.Equal(touchesFigure, front.View!.Covers(from));
        Drag(from, from + At(2, 3) - At(2, 1));
        Assert.Equal((start.ChangeCol(3), 1), (movable.Coords, other.Coords.Col));
    }

    /// <summary>The player presses on the head of the figure in front, which hides another one.</summary>
    [Theory]
    [InlineData("own", "own")]
    [InlineData("own", "opponent")]
    [InlineData("own", "mob")]
    [InlineData("mob", "own")]
    [InlineData("mob", "opponent")]
    [InlineData("opponent", "opponent")]
    public void A_long_press_explains_only_the_figure_in_front(string front, string behind)
    {
        // Opponents' units are on the far half, so the two cells are where both figures can be.
        var row = front == "opponent" ? 4 : behind == "opponent" ? 3 : 1;
        var opponents = new List<Coords>();
        var mobs = new List<Coords>();
        foreach (var (kind, cell) in (ReadOnlySpan<(string, Coords)>)[(front, new Coords(row, 1)), (behind, new Coords(row + 1, 1))])
        {
            if (kind == "own")
            {
                PlaceFigure(cell.Row, cell.Col, Squad.Count == 0 ? "frog" : "soup");
            }
            else
            {
                (kind == "mob" ? mobs : opponents).Add(cell);
            }
        }

        PlaceMobs(mobs);
        TellOfOpponent([.. opponents.Select(cell => cell.Transpose(Match.Context.Field))]);
        EndPreparation();
        Streams.Raise(UiEvent.PlayOpponentFadeOut, 0f);
        StartRound(1);

        var explained = new List<BattleCardInfoContext>();
        using var opened = Streams.Subscribe<ScreenQuery>(UiEvent.OpenScreen, query => explained.Add((BattleCardInfoContext)query.Context!));
        var view = front switch
        {
            "own" => Squad[0].View!,
            "mob" => Fight.Units[0],
            _ => Match.Battle.OpponentSquad.Find(unit => unit.Coords == opponents[0].Transpose(Match.Context.Field))!.View!,
        };
        Paint(view);
        Touch(InputKind.PointerDown, HeadOf(view));
        Match.Step(120);
        var info = Assert.Single(explained);
        Assert.Equal((view.Card, front == "mob"), (info.Card, info.SpecialCell != null));
    }

    [Fact]
    public void Figures_that_appear_or_leave_or_are_dragged_cant_be_touched()
    {
        var view = PlaceFigure(1, 1).View!;
        var head = HeadOf(view);
        view.Appear(0.1f, "");
        Match.Step(10);
        Assert.False(view.Covers(head));
        Match.Step(30);
        Assert.True(view.Covers(head));

        view.IsHeld = true;
        Assert.False(view.Covers(head));
        view.IsHeld = false;
        view.SetShown(false);
        Match.Step(2);
        Assert.False(view.Covers(head));
        view.SetShown(true, atOnce: true);
        Match.Step();
        Assert.True(view.Covers(head));
        view.FadeOut(1f);
        Assert.False(view.Covers(head));
    }

    private SquadUnit PlaceFigure(int row, int col, string name = "pan", float height = 170f)
    {
        var unit = Place(row, col, name);
        Paint(unit.View!, height);
        return unit;
    }

    /// <summary>Gives the unit's figures a narrow body, as if their pictures were loaded.</summary>
    private static void Paint(UnitView view, float height = 170f)
    {
        foreach (var skeleton in (ReadOnlySpan<Engine.Skeletons.WorldSkeleton>)[view.Front, view.Back, view.Ghost])
        {
            foreach (var sprite in skeleton.Data!.Figures.SelectMany(static figure => figure.Sprites))
            {
                (sprite!.Page, sprite.PieceMin, sprite.PieceMax) = (Page, new Vector2(75, 20), new Vector2(125, height));
            }
        }
    }

    /// <summary>Returns a point slightly below the top of a figure, which is in front of another cell.</summary>
    private Vector2 HeadOf(UnitView view)
    {
        var at = view.Node.LocalPosition + new Vector2(0f, 0.3f);
        Assert.True(view.Covers(at));
        while (view.Covers(at + new Vector2(0f, 0.1f)))
        {
            at.Y += 0.02f;
        }

        Assert.Equal(Ground.GetCoords(view.Node.LocalPosition).Row + 1, Ground.GetCoords(at).Row);
        return at;
    }

    private void PlaceMobs(IEnumerable<Coords> cells)
    {
        var special = Match.Storage.SpecialCells.Values.First(static cell => cell.Conf.Card != null);
        Match.Mobs.Place(cells.Select(cell => new MobData
        {
            SpecialCellId = special.Id, Coords = Ground.IsInverted ? cell.Transpose(Match.Context.Field) : cell,
        }));
        _ = new FightSim(new FightInput { Content = MatchFixture.Fights, Field = Match.Context.Field, Mobs = [.. Match.Mobs.Mobs] }, Fight);
        Match.Step();
    }
}

/// <summary>Repeats the tests for a player who sees the field from the other side.</summary>
public sealed class RedFigureTests() : FigureTests(isRed: true);
