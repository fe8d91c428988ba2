/*
 * Plays a player's preparation with simulated pointer events and checks both the squad's data and
 * what the field shows. The helpers inherited from the fixture place units, turn cells into
 * positions and send touches, and Match.Step advances frames so that views can settle. Unit.Coords
 * is the logical cell and View.Node.LocalPosition is the picture, so a test often checks the first
 * right after a release and the second some steps later. Screens are observed by subscribing to
 * the events that open or close them. Tests about the fight call EndPreparation before StartRound,
 * and the order of messages or touches around those two calls is what they examine.
 */
using System.Numerics;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Battle.View;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Engine.Input;
using Kesh.Engine.Ui;
using Kesh.Simulation.Field;
using Kesh.Testing;

namespace Kesh.Client.Tests.Battle.Match;

/// <summary>Tests what a player can do and see on the field during a preparation.</summary>
public sealed class GestureTests : PreparationFixture
{
    [Fact]
    public void A_finger_moves_a_unit_which_follows_it_at_once()
    {
        var unit = Place(0, 1);
        Touch(InputKind.PointerDown, At(0, 1));
        // The pointer travels in twelve equal moves. Dividing by 12f keeps the fractions, and the
        // last factor is 12 / 12 = 1, so the last move ends exactly at (2, 3).
        for (var step = 1; step <= 12; step++)
        {
            Touch(InputKind.PointerMove, Vector2.Lerp(At(0, 1), At(2, 3), step / 12f));
        }

        // This is checked before the release, so the view must have followed the pointer itself
        // and not a change of cell.
        Near(At(2, 3), unit.View!.Node.LocalPosition);
        Touch(InputKind.PointerUp, At(2, 3));
        Assert.Equal(new Coords(2, 3), unit.Coords);
        // The cell changes with the release. The extra frames show that no later animation takes
        // the view away from its new cell.
        Match.Step(30);
        Near(At(2, 3), unit.View.Node.LocalPosition);
    }

    [Fact]
    public void A_drag_on_a_popup_doesnt_move_the_units_behind_it()
    {
        var unit = Place(0, 1);
        var canvas = UiRect.Create("Canvas", Stage.Root).Node.Add(new Canvas());
        // The stretched image covers the whole canvas, so the drag starts on the popup and not on
        // the unit behind it.
        var shade = UiRect.Create("Shade", canvas.Node).Stretch().Node.Add(new Image());
        Match.Step();
        Drag(At(0, 1), At(2, 3));
        Assert.Equal(new Coords(0, 1), unit.Coords);
        // The same drag must work once the shade is inactive, which proves that the shade stopped
        // the first one.
        shade.Node.ActiveSelf = false;
        Drag(At(0, 1), At(2, 3));
        Assert.Equal(new Coords(2, 3), unit.Coords);
    }

    [Fact]
    public void A_tap_moves_no_unit()
    {
        var unit = Place(0, 1);
        Touch(InputKind.PointerDown, At(0, 1));
        // A finger rarely stays still, so a shift of 0.15 within the tap must not count as a drag.
        Touch(InputKind.PointerMove, At(0, 1) + new Vector2(0.15f, 0f));
        Touch(InputKind.PointerUp, At(0, 1));
        Assert.Equal((new Coords(0, 1), false), (unit.Coords, unit.IsDragging));
    }

    [Fact]
    public void Two_units_can_swap_places_and_a_unit_dropped_outside_the_players_half_returns_to_the_hand()
    {
        var (one, other) = (Place(0, 1), Place(2, 2));
        // The target cell is occupied, so the units trade cells: one gets (2, 2) and the other
        // gets (0, 1).
        Drag(At(0, 1), At(2, 2));
        Assert.Equal((new Coords(2, 2), new Coords(0, 1)), (one.Coords, other.Coords));
        Match.Step(30);
        Near(At(0, 1), other.View!.Node.LocalPosition);

        // After the swap, the cell (0, 1) holds the other unit, so that is the one dragged. The
        // drop keeps its X, but Y = -3 lies below the field.
        Drag(At(0, 1), new Vector2(At(0, 1).X, -3f));
        Assert.Equal(one, Assert.Single(Squad));
        Assert.Null(other.View);
        // Comparing UniqId shows that this very card came back, not merely another card of the
        // same kind.
        Assert.Contains(Player.ShopData.Cards, card => card.UniqId == other.UniqId);
    }

    [Fact]
    public void A_card_from_the_hand_becomes_a_unit_on_a_free_cell()
    {
        Place(1, 1);
        // The cell is taken, so the squad keeps one unit and no picture of the refused card may
        // remain.
        DragCard(At(1, 1));
        Assert.Single(Squad);
        Assert.Equal(1, Seen());

        DragCard(At(3, 0));
        // A new unit is added at the end of the squad, so it has index 1 after the unit that was
        // placed first.
        Assert.Equal(new Coords(3, 0), Squad[1].Coords);
        Match.Step(30);
        Near(At(3, 0), Squad[1].View!.Node.LocalPosition);
        // The size of a unit depends on the Y of its cell, so a card that becomes a unit must also
        // take on the scale of its row.
        Assert.Equal(Ground.GetDepthScale(At(3, 0).Y), Squad[1].View!.Node.LocalScale.X, 3);
    }

    /// <summary>
    /// The rows show a cell with a unit, a cell in the opponent's half and a point off the field. A
    /// negative row isn't a cell but a Y coordinate: -9 drops the card at Y = -9 in the given
    /// column, where no reason is expected.
    /// </summary>
    [Theory]
    [InlineData(1, 1, "Squad_taken")]
    [InlineData(5, 3, "Squad_opponents")]
    [InlineData(-9, 3, null)]
    public void A_card_that_cant_be_placed_where_it_is_dropped_says_why(int row, int col, string? reason)
    {
        Place(1, 1);
        object? hint = null;
        using var opened = Streams.Subscribe<ScreenQuery>(UiEvent.OpenScreenUnique, query => hint = query.Context);
        DragCard(row < 0 ? new Vector2(At(0, col).X, row) : At(row, col));
        Assert.Single(Squad);
        Assert.Equal(reason == null ? null : Match.Storage.GetPhrase(reason), hint);

        // The reason disappears when the player places a card or moves a unit.
        var closed = new List<ScreenType>();
        // The event carries a tuple with one element, so the subscription must name that type and
        // read Item1.
        using var closing = Streams.Subscribe<ValueTuple<ScreenType>>(UiEvent.CloseScreen, screen => closed.Add(screen.Item1));
        // Placing the card must close the hint once, and moving the unit must close it a second
        // time. This also holds for the row without a reason, where no hint was opened.
        DragCard(At(2, 2));
        Assert.Equal([ScreenType.Hint], closed);
        Drag(At(1, 1), At(3, 3));
        Assert.Equal([ScreenType.Hint, ScreenType.Hint], closed);
    }

    [Fact]
    public void A_unit_that_is_held_when_the_fight_begins_returns_to_its_cell()
    {
        var unit = Place(1, 1);
        Touch(InputKind.PointerDown, At(1, 1));
        Touch(InputKind.PointerMove, At(5, 3));
        Assert.True(unit.IsDragging);
        // The preparation ends during the drag, so the release that follows must not put the unit
        // on (5, 3).
        EndPreparation();
        Assert.Equal(0, Seen());
        Touch(InputKind.PointerUp, At(5, 3));
        Assert.Equal(new Coords(1, 1), Assert.Single(Squad).Coords);

        StartRound(1);
        var hints = 0;
        using var opened = Streams.Subscribe<ScreenQuery>(UiEvent.OpenScreenUnique, query => hints += query.ScreenType == ScreenType.Hint ? 1 : 0);
        // The unit has been through a fight and can't be moved any more. The drag leaves it on (1,
        // 1) and opens one hint.
        Drag(At(1, 1), At(2, 2));
        Assert.Equal(new Coords(1, 1), unit.Coords);
        Assert.Equal(1, hints);

        // The player touches the unit without moving it, and then drags something else, such as a card from the hand.
        // The unit must stay where it is, and the hint must not appear again.
        Touch(InputKind.PointerDown, At(1, 1));
        Touch(InputKind.PointerUp, At(1, 1));
        var canvas = UiRect.Create("Canvas", Stage.Root).Node.Add(new Canvas());
        // This image covers the field like a card of the hand under the finger, so the next drag
        // belongs to the UI and not to a unit.
        UiRect.Create("Hand", canvas.Node).Stretch().Node.Add(new Image());
        Match.Step(2);
        // The drag starts at (0, 0), away from the unit. If the earlier touch were still
        // remembered, the unit would move or a second hint would be counted.
        Drag(At(0, 0), At(2, 2));
        Assert.Equal(1, hints);
        Near(At(1, 1), unit.View!.Node.LocalPosition);
        Assert.False(unit.View.IsMovable);
    }

    [Fact]
    public void A_card_that_is_held_when_the_fight_begins_returns_to_the_hand()
    {
        var unit = Place(1, 1);
        // The callback runs while the card is still held, when it raises Seen() from 1 to 2. The
        // drop then comes after the end of the preparation and must add no unit.
        DragCard(At(2, 1), beforeDrop: () =>
        {
            Assert.Equal(2, Seen());
            EndPreparation();
        });
        Assert.Equal((unit, 0), (Assert.Single(Squad), Seen()));
        StartRound(1);
        Assert.Equal((unit, 1), (Assert.Single(Squad), Seen()));
    }

    [Fact]
    public void A_unit_that_the_player_lets_go_of_while_the_master_is_silent_returns_to_its_cell()
    {
        var unit = Place(1, 1);
        Touch(InputKind.PointerDown, At(1, 1));
        Touch(InputKind.PointerMove, At(2, 3));
        // The flag is set between the last move and the release, so the game gets the release
        // while it waits. After the wait, the unit must neither take (2, 3) nor still count as
        // dragged.
        Match.Context.WaitingForMaster.Value = true;
        Touch(InputKind.PointerUp, At(2, 3));
        Match.Context.WaitingForMaster.Value = false;
        Match.Step();
        Assert.Equal((new Coords(1, 1), false), (unit.Coords, unit.IsDragging));
    }

    [Fact]
    public void Holding_a_unit_when_the_battle_ends_opens_no_window_behind_the_result()
    {
        Place(1, 1);
        var popups = 0;
        using var opened = Streams.Subscribe<ScreenQuery>(UiEvent.OpenScreen, query => popups += query.ScreenType == ScreenType.BattleCardInfo ? 1 : 0);
        Touch(InputKind.PointerDown, At(1, 1));
        // Holding for 120 frames is long enough to open the details once, and the release must not
        // open them again.
        Match.Step(120);
        Touch(InputKind.PointerUp, At(1, 1));
        Assert.Equal(1, popups);

        Touch(InputKind.PointerDown, At(1, 1));
        // The battle ends while the second press has only begun. The press must be dropped, so the
        // count stays at 1 however long the finger remains.
        Streams.RaiseLocal(NetPlayerEvent.BattleFinish, new PlayerBattleFinishData());
        Match.Step(120);
        Assert.Equal(1, popups);
    }

    [Fact]
    public void A_click_on_a_unit_right_after_a_long_frame_isnt_a_long_press()
    {
        Place(1, 1);
        var popups = 0;
        using var opened = Streams.Subscribe<ScreenQuery>(UiEvent.OpenScreen, _ => popups++);
        Stage.Send(new InputEvent(InputKind.PointerDown, Position: Camera.WorldToScreen(At(1, 1))));
        // This single frame lasts half a second. Its length must not be counted as time for which
        // the unit was held.
        Stage.Loop.Step(0.5);
        // The delay is converted to frames at 60 per second, so a delay of 0.5 seconds would give
        // 30. No window may open after 15 of them, and exactly one must be open after 45.
        var frames = (int)(60f * Match.Storage.GameSettings.CardInfoLongTapDelay);
        Match.Step(frames / 2);
        Assert.Equal(0, popups);
        Match.Step(frames);
        Assert.Equal(1, popups);
    }

    /// <summary>
    /// The player presses on their own unit, an opponent's unit or a mob, either briefly or until its details are
    /// shown.
    /// </summary>
    [Theory]
    [InlineData(1, 1, false)]
    [InlineData(1, 1, true)]
    [InlineData(7, 4, false)]
    [InlineData(7, 4, true)]
    [InlineData(4, 0, false)]
    [InlineData(4, 0, true)]
    public void A_long_press_also_ends_if_the_player_lets_go_while_the_master_is_silent(int row, int col, bool isLong)
    {
        Place(1, 1);
        TellOfOpponent(new Coords(0, 0));
        // The mob needs a special cell with a card, because a long press shows the details of a
        // card.
        var special = Match.Storage.SpecialCells.Values.First(static cell => cell.Conf.Card != null);
        Match.Mobs.Place([new MobData { SpecialCellId = special.Id, Coords = new Coords(4, 0) }]);
        EndPreparation();
        Streams.Raise(UiEvent.PlayOpponentFadeOut, 0f);
        StartRound(1);

        // This object plays the details window. The subscriptions below open and close it and hand
        // it to whoever asks for its state, so the game sees whether its own requests took effect.
        var details = new ScreenInfo(ScreenType.BattleCardInfo, [], null, null);
        using var opened = Streams.Subscribe<ScreenQuery>(UiEvent.OpenScreen, _ => details.SetOpened(true));
        using var closed = Streams.Subscribe<ValueTuple<ScreenType>>(UiEvent.CloseScreen, _ => details.SetOpened(false));
        using var asked = Streams.Subscribe<(Action<ScreenInfo?>, ScreenType)>(UiEvent.GetScreenInfo, query => query.Item1(details));
        Touch(InputKind.PointerDown, At(row, col));
        Match.Step(isLong ? 120 : 1);
        Assert.Equal(isLong, details.IsOpened);
        Match.Context.WaitingForMaster.Value = true;
        Touch(InputKind.PointerUp, At(row, col));
        Match.Step();
        Assert.False(details.IsOpened);
        Match.Context.WaitingForMaster.Value = false;
        // A short press that was still remembered after the silence would become a long one during
        // these frames and open the details.
        Match.Step(120);
        Assert.False(details.IsOpened);
    }

    [Fact]
    public void A_unit_that_needs_company_shows_it_until_another_unit_joins_it()
    {
        var golem = Place(0, 1, "loaf");
        // The test only makes sense for this card, so it is skipped if Place gave the unit another
        // one.
        Assert.SkipWhen(golem.Card.TechnicalName != "loaf", "The card that needs company has been removed");
        Assert.Equal("talent", golem.View!.MainAnimation!.Animation);

        // In the fight, too, only fighters count as company.
        Place(2, 1, "kettle");
        Match.Step(120);
        Assert.Equal("talent", golem.View.MainAnimation.Animation);
        // The kettle left the animation at "talent". The pan stands on the cell next to (0, 1) and
        // must change it to "idle".
        Place(1, 1, "pan");
        Match.Step(120);
        Assert.Equal("idle", golem.View.MainAnimation.Animation);
    }

    /// <summary>
    /// The field has one unit of the player and one of the partner, which strengthen each other. The numbers on their
    /// cells show this.
    /// </summary>
    [Theory]
    [InlineData(true, 2, 2)]
    [InlineData(false, 1, 2)]
    public void Numbers_on_the_partners_cells_are_hidden_when_a_round_begins_unless_a_setting_keeps_them(bool isDisabled, int atStart, int afterChange)
    {
        // The setting is changed on the settings object itself, so the old value is kept and
        // restored even if an assertion fails.
        var (before, settings) = (Match.Storage.GameSettings.DisableTeammateField, Match.Storage.GameSettings);
        try
        {
            settings.DisableTeammateField = isDisabled;
            var pan = Place(1, 1, "pan");
            // The partner's unit copies the pan's card but gets its own UniqId, so the two remain
            // different cards. It stands beside the pan, where they can strengthen each other.
            Squad.Add(new SquadUnit(pan.ScreenCardInfo with { ShopCard = new ShopCard { UniqId = 77, CardId = pan.Card.Id } }, 5, 0)
            {
                Coords = new Coords(1, 2), IsTeammateUnit = true, IsStationary = true,
            });
            Slots.UpdateSlots();
            StartRound(1);
            // With the setting off, the round starts with only the player's number, and the next
            // update brings back the partner's: 1, then 2. With it on, both stay: 2 and 2.
            Assert.Equal(atStart, CountNumbers());
            Slots.UpdateSlots();
            Assert.Equal(afterChange, CountNumbers());
        }
        finally
        {
            settings.DisableTeammateField = before;
        }

        // Only active numbers on a cell with a unit of the squad count, so unused views in the
        // pool and numbers on empty cells are ignored.
        int CountNumbers() => Pool.Node.Children.Count(
            node => node.ActiveSelf && node.Get<BuffIndicatorView>() is { } number && Squad.Exists(unit => unit.Coords == number.Coords));
    }

    [Fact]
    public void Opponents_change_their_squad_unseen_until_the_reveal()
    {
        TellOfOpponent(new Coords(0, 0));
        Assert.Equal(0, Seen());
        EndPreparation();
        Streams.Raise(UiEvent.PlayOpponentFadeOut, 0.2f);
        StartRound(1);
        var ghost = Assert.Single(Match.Battle.OpponentSquad).View!;
        // Opponents give cells as seen from their own side, so their (0, 0) appears at (7, 4)
        // here.
        Near(At(7, 4), ghost.Node.LocalPosition);

        TellOfOpponent(new Coords(3, 2), new Coords(1, 1));
        // The news of two units must not touch the shown squad yet: it still has one unit with the
        // same view.
        Assert.Same(ghost, Assert.Single(Match.Battle.OpponentSquad).View);
        EndPreparation();
        Streams.Raise(UiEvent.PlayOpponentFadeOut, 0.2f);
        // At 60 frames per second, 6 frames are half of the 0.2 seconds, so the old unit must be
        // partly faded. After 18 frames the fade is over, and the squad holds the two new units,
        // still unseen.
        Match.Step(6);
        Assert.True(ghost.Renderer!.Opacity < 0.9f);
        Match.Step(12);
        Assert.Equal(0, Seen());
        Assert.Equal(2, Match.Battle.OpponentSquad.Count);
    }

    [Fact]
    public void An_opponents_squad_that_arrives_too_late_for_a_fight_isnt_shown_in_the_next_preparation()
    {
        TellOfOpponent(new Coords(0, 0));
        EndPreparation();
        // This squad comes after the end of the preparation, so it must be ignored. The squad that
        // arrived in time stays, with its cell in the opponent's own coordinates.
        TellOfOpponent(new Coords(3, 2), new Coords(1, 1));
        Streams.Raise(UiEvent.PlayOpponentFadeOut, 0.2f);
        Match.Step(20);
        StartRound(1);
        Assert.Equal(new Coords(0, 0), Assert.Single(Match.Battle.OpponentSquad).Coords);
    }

    [Fact]
    public void Frames_without_touches_allocate_no_memory()
    {
        Place(0, 0);
        Place(1, 0);
        // The units need time to settle first, so that the work of placing them isn't measured.
        Match.Step(120);
        // The delegate is created once, outside the measurement, so that it doesn't count as
        // memory of a frame.
        var step = () => Match.Step();

        // A few frames may allocate memory, because the runtime itself does so now and then.
        Assert.InRange(Steady.FindLeast(() => Enumerable.Range(0, 1000).Count(_ => Allocations.Of(step) > 0), enough: 5), 0, 5);
    }
}
