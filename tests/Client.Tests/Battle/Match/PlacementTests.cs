/*
 * Drives a SquadPlacementController inside an offline duel, without views or touches. The
 * constructor enters the battle, starts the services and begins round 0; the tests then buy cards
 * through UI events and drag units with Take, HoldOver and Drop. Battle.Squad changes at once, but
 * the squad messages collected in _told arrive only after some frames, so tests call Step before
 * they look there. StartRound empties _told at its end, which leaves only what was sent
 * afterwards.
 */
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Core.Events;
using Kesh.Simulation.Field;

namespace Kesh.Client.Tests.Battle.Match;

/// <summary>
/// Tests how the player places, moves and removes units, and which squads the room receives. Nothing is displayed.
/// </summary>
public sealed class PlacementTests : IDisposable
{
    private readonly MatchFixture _match = new();
    /// <summary>
    /// Squad messages in the order of their arrival, so the last one is the latest state that was
    /// sent.
    /// </summary>
    private readonly List<SquadUpdateData> _told = [];
    private readonly IDisposable _listening;
    private readonly PlayerManager _player;
    private readonly SlotManager _slots;
    private readonly SquadPlacementController _placement;

    public PlacementTests()
    {
        // The players and teams exist only after this call, and both StartRound and the services
        // below work with them.
        _match.EnterBattle();
        _player = _match.Figures;
        _slots = new SlotManager(_match.Context, _match.Battle, _match.Mobs, MatchFixture.Fights);
        _placement = new SquadPlacementController(_match.Battle, _player, _match.Teams, _match.State, _slots, _match.Storage);
        // The fixture initializes Figures only in StartFights, which isn't called here. This class
        // therefore starts the service itself and also has to dispose it.
        _player.Initialize();
        _placement.Initialize();
        _listening = Streams.Subscribe<SquadUpdateData>(NetGlobalEvent.SquadUpdate, _told.Add);
        StartRound(0);
    }

    private List<SquadUnit> Squad => _match.Battle.Squad;

    public void Dispose()
    {
        // The listener and the services go before the match, because disposing the match still
        // delivers queued events and closes the teams they work with.
        _listening.Dispose();
        _placement.Dispose();
        _player.Dispose();
        _match.Dispose();
    }

    [Fact]
    public void A_placed_card_is_on_the_field_at_once_and_is_sent_to_the_room_shortly_afterwards()
    {
        var card = _player.ShopData.Cards[0];
        Buy(card, new Coords(1, 2));
        // Buying the same card a second time must not create a second unit.
        Buy(card, new Coords(1, 3));
        var unit = Assert.Single(Squad);
        Assert.Equal((card.UniqId, new Coords(1, 2)), (unit.UniqId, unit.Coords));
        // No frame has run yet, so the field is already ahead of the room.
        Assert.Empty(_told);
        _match.Step(4);
        var told = Assert.Single(_told);
        Assert.Equal((_player.Summons.Value, unit.Info), (told.Summons, Assert.Single(told.Squad)));

        // The player has chosen no cell for this card, so it must get a free one.
        Buy(_player.ShopData.Cards[0], default);
        Assert.True(_slots.IsInsideSquadArea(Squad[1].Coords));
        Assert.NotEqual(Squad[0].Coords, Squad[1].Coords);

        // While this card was flying to its cell, the player moved another unit there. The card must get another cell.
        Buy(_player.ShopData.Cards[0], Squad[0].Coords);
        Assert.Equal(3, Squad.DistinctBy(static unit => unit.Coords).Count());
    }

    [Fact]
    public void Units_can_move_and_swap_places_until_they_are_stationary()
    {
        // The first unit goes from (0, 0) to (2, 2) and then to (0, 1), where the other one
        // stands. The other takes the cell that the first has just left, (2, 2).
        var (one, other) = (Place(0, 0), Place(0, 1));
        // Gives the room time to receive both units. Otherwise the start of round 1 would remove
        // them.
        _match.Step(4);
        Assert.Equal(DropResult.Placed, Drag(one, 2, 2));
        Assert.Equal(DropResult.Placed, Drag(one, 0, 1));
        Assert.Equal((new Coords(0, 1), new Coords(2, 2)), (one.Coords, other.Coords));

        // Units of earlier rounds become stationary when the next round starts, except those
        // listed here.
        _match.Battle.BreakStationaryUnits.Add(one.UniqId);
        StartRound(1);
        Assert.True(_placement.CanMove(one));
        Assert.False(_placement.CanMove(other));
        // A swap would have to move the stationary unit, so it is refused as a whole and both keep
        // their cells.
        Assert.Equal(DropResult.Returned, Drag(one, 2, 2));
        Assert.Equal((new Coords(0, 1), new Coords(2, 2)), (one.Coords, other.Coords));
    }

    [Fact]
    public void A_unit_that_is_dropped_outside_the_players_half_becomes_a_card_again()
    {
        // The field has eight rows and the player's half ends with row 3, so the drags to row 4
        // leave it by a single row.
        var unit = Place(3, 4);
        var left = _player.Summons.Value;
        Streams.Raise(UiEvent.SetBattleUnitSellingDisabled, true);
        Assert.Equal(DropResult.Returned, Drag(unit, 4, 4));
        Streams.Raise(UiEvent.SetBattleUnitSellingDisabled, false);
        Assert.Equal(DropResult.Sold, Drag(unit, 4, 4));
        Assert.Empty(Squad);
        // The count was read after the purchase, so the sale gives back the one summon that the
        // unit had cost. The card returns to the end of the shop.
        Assert.Equal((left + 1, unit.ScreenCardInfo.ShopCard), (_player.Summons.Value, _player.ShopData.Cards[^1]));
        _match.Step(8);
        // Removing the last unit must be sent as well, as an empty squad.
        Assert.Empty(_told[^1].Squad);
    }

    [Fact]
    public void A_card_from_the_hand_can_be_placed_only_on_a_free_cell_of_the_players_half()
    {
        Place(1, 1);
        var card = CardOf(_player.ShopData.Cards[0]);
        var left = _player.Summons.Value;
        // The cells stand for no cell at all, a taken cell and the opponent's half. The default
        // value isn't the cell (0, 0), which is an ordinary free one. Unlike a unit, a card
        // doesn't swap with whoever stands on its cell.
        foreach (var cell in (Coords[])[default, new(1, 1), new(4, 0)])
        {
            _placement.Take(card);
            _placement.HoldOver(cell);
            Assert.Equal(DropResult.Returned, _placement.Drop());
            Assert.Single(Squad);
        }

        Assert.Equal(left, _player.Summons.Value);
        _placement.Take(card);
        _placement.HoldOver(new Coords(1, 0));
        Assert.Equal(DropResult.Placed, _placement.Drop());
        Assert.Equal((2, left - 1), (Squad.Count, _player.Summons.Value));
    }

    [Fact]
    public void Constraints_on_placement_apply_before_any_unit_moves()
    {
        var (one, other) = (Place(0, 0), Place(0, 1));
        Streams.Raise(UiEvent.EnableMovingConstraints, new PlacementConstraints(new Coords(1, 2)));
        // Without the constraint this would be a swap. It is refused before the other unit gives
        // up its cell.
        Assert.Equal(DropResult.Returned, Drag(one, 0, 1));
        Assert.Equal((new Coords(0, 0), new Coords(0, 1)), (one.Coords, other.Coords));
        Assert.Equal(DropResult.Placed, Drag(one, 1, 2));
        Streams.Raise(UiEvent.DisableMovingConstraints);

        // The player is already dragging a unit when the tutorial begins to forbid it.
        _placement.Take(other);
        _placement.HoldOver(new Coords(2, 2));
        Streams.Raise(UiEvent.SetUnitMovingState, false);
        Assert.Equal((DropResult.Returned, new Coords(0, 1)), (_placement.Drop(), other.Coords));
    }

    /// <summary>
    /// While the player holds a unit over a cell where it can't stand, the other players' games must still receive its
    /// old cell.
    /// </summary>
    [Fact]
    public void The_end_of_a_preparation_puts_back_whatever_the_player_holds()
    {
        var unit = Place(2, 2);
        _placement.Take(unit);
        _placement.HoldOver(new Coords(6, 1));
        _match.Step(4);
        // The message carries the cell to which the unit would return, not (6, 1), over which it
        // is held.
        Assert.Equal(new Coords(2, 2), Assert.Single(_told[^1].Squad).Coords);
        End();
        Assert.Equal((new Coords(2, 2), false), (unit.Coords, unit.IsDragging));
        Assert.False(_placement.CanMove(unit));

        StartRound(1);
        _placement.Take(CardOf(_player.ShopData.Cards[0]));
        // Losing the focus with a card in hand must not place it, and a later Drop must still
        // answer with Returned.
        Streams.Raise(UiEvent.AppFocusChanged, false);
        Assert.Single(Squad);
        Assert.Equal(DropResult.Returned, _placement.Drop());
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_card_doesnt_get_the_cell_to_which_a_dragged_unit_may_return(bool isCellChosen)
    {
        var unit = Place(1, 1);
        for (var cell = 0; cell < _slots.Rows * _slots.Cols; cell++)
        {
            // Turns a running number into a row and a column: with five columns, 6 becomes (1, 1).
            // All cells except the unit's own are filled, so its cell is the only one that could
            // look free while the unit is held.
            if (new Coords(cell / _slots.Cols, cell % _slots.Cols) is var other && other != unit.Coords)
            {
                var card = new ShopCard { UniqId = 1000 + cell, CardId = unit.Card.Id };
                Squad.Add(new SquadUnit(CardOf(card), 0, 0) { Coords = other, IsTeammateUnit = true });
            }
        }

        _placement.Take(unit);
        _placement.HoldOver(default);
        // Whether the card asks for that cell or for any free one, it must not get it, since
        // Cancel brings the held unit back there.
        Buy(_player.ShopData.Cards[0], isCellChosen ? new Coords(1, 1) : default);
        _placement.Cancel();
        Assert.Same(unit, Assert.Single(Squad, static unit => unit.Coords == new Coords(1, 1)));
    }

    /// <summary>
    /// The connection was broken when the player placed the unit, so the other games don't know it. They would now
    /// refuse every squad that contains it.
    /// </summary>
    [Fact]
    public void A_unit_that_the_room_hasnt_received_before_the_next_round_is_removed()
    {
        var unit = Place(0, 0);
        _match.Step(4);
        // No frame runs between this purchase and the next round, so the room doesn't learn of
        // this unit.
        Place(0, 1);
        SquadUpdateData? last = null;
        // Needs its own listener, because StartRound clears _told before it returns.
        using var telling = Streams.Subscribe<SquadUpdateData>(NetGlobalEvent.SquadUpdate, data => last = data);
        StartRound(1);
        Assert.Same(unit, Assert.Single(Squad));
        Assert.Equal(unit.UniqId, Assert.Single(last!.Squad).UniqId);
    }

    [Fact]
    public void Units_strengthen_their_neighbours_but_a_preview_over_another_unit_doesnt()
    {
        // Picks a card that strengthens a close neighbour. With these offsets the cell computed
        // below stays in rows 0 to 1 and columns 1 to 3, inside the player's half.
        var (card, offset) = MatchFixture.Fights.Cards.Values
            .SelectMany(card => card.BuffCells.Select(cell => (card, cell)))
            .First(entry => entry.cell.Row is 0 or 1 && Math.Abs(entry.cell.Col) == 1 || entry.cell is { Row: 1, Col: 0 });
        var unit = Place(1, 2);
        var shop = new ShopCard { UniqId = 77, CardId = card.Id };
        // Goes back from the unit by the offset, so that the unit lies on a strengthened cell. For
        // the offset (0, 1) the card is held over (1, 1).
        var from = new Coords(1 - offset.Row, 2 - offset.Col);
        _placement.Take(CardOf(shop));
        _placement.HoldOver(from);
        // Holding the card is enough: the preview already counts as one source of strength, before
        // any drop.
        Assert.Equal((1, 1f + card.BuffFactor), (unit.BuffCount, unit.BuffFactor));
        Assert.True(_slots.IsStrengthenedByHeld(unit.Coords));
        _placement.HoldOver(unit.Coords);
        Assert.Equal((0, 1f), (unit.BuffCount, unit.BuffFactor));
    }

    /// <summary>
    /// Begins a round with five summons and a new shop. Both are set before the message is created
    /// from the player, and the frames let the event take effect.
    /// </summary>
    private void StartRound(int index)
    {
        var player = _match.Teams.Self;
        player.Summons.Value = 5;
        player.FillBattleShop(null);
        Streams.Raise(NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(player, index));
        _match.Step(4);
        _told.Clear();
    }

    private void End()
    {
        Streams.Raise(NetGlobalEvent.RoundPreparationFinished);
        _match.Step(4);
    }

    private ScreenCardInfo CardOf(ShopCard card) => new(_match.Storage.Cards[card.CardId], card);

    private void Buy(ShopCard card, Coords cell) =>
        Streams.Raise(UiEvent.BuyCardUnit, new BuyCardUnitInfo(_match.Storage.Cards[card.CardId], card) { Coords = cell });

    /// <summary>
    /// Uses up the first card of the shop and a summon. The new unit is expected at the end of the
    /// squad, so the purchase must succeed; otherwise this would return an older unit or throw on
    /// an empty squad.
    /// </summary>
    private SquadUnit Place(int row, int col)
    {
        Buy(_player.ShopData.Cards[0], new Coords(row, col));
        return Squad[^1];
    }

    /// <summary>
    /// Goes through a whole drag without running a frame, so the outcome doesn't depend on time.
    /// </summary>
    private DropResult Drag(SquadUnit unit, int row, int col)
    {
        _placement.Take(unit);
        _placement.HoldOver(new Coords(row, col));
        return _placement.Drop();
    }
}
