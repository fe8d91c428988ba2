using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Core.Events;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;

namespace Kesh.Client.Tests.Battle.Match;

/// <summary>
/// Tests what happens if two partners take the same cell before they see each other's unit there. The one whose message
/// reaches the room first keeps it.
/// </summary>
public sealed class SharedHalfTests : IDisposable
{
    private const int PartnerId = 5;
    private const int SecondOpponentId = 6;

    private static readonly Coords Wanted = new(1, 2);

    /// <summary>All cells of the partners' half.</summary>
    private static readonly Coords[] All = [.. Enumerable.Range(0, 20).Select(static i => new Coords(i / 5, i % 5))];

    private readonly MatchFixture _match = new();
    private readonly SlotManager _slots;
    private readonly SquadPlacementController _placement;

    public SharedHalfTests()
    {
        _match.RoomInfo.Players.Add(new RoomPlayerInfo { UserId = PartnerId, Order = 1, BotId = _match.Bot.Id });
        _match.RoomInfo.Players.Add(new RoomPlayerInfo { UserId = SecondOpponentId, TeamId = (int)Team.Red, Order = 1, BotId = _match.Bot.Id });
        _match.EnterBattle();
        _slots = new SlotManager(_match.Context, _match.Battle, _match.Mobs, MatchFixture.Fights);
        _placement = new SquadPlacementController(_match.Battle, _match.Figures, _match.Teams, _match.State, _slots, _match.Storage);
        _match.Start(_match.Figures);
        _match.Start(_placement);
        _match.Start(new SquadTeammateController(_match.Battle, _slots, _match.Teams, _match.State, _match.Storage));
        MobData[] mobs = [new() { Coords = new Coords(1, 1) }, new() { Coords = new Coords(1, 3) }, new() { Coords = new Coords(5, 3) }];
        _match.Teams.Self.Send(new PlayerStartBattleData { Mobs = [.. mobs] });
        StartRound(0);
    }

    public void Dispose() => _match.Dispose();

    [Fact]
    public void The_later_unit_gets_the_nearest_free_cell_in_its_row()
    {
        TellOfPartner(Wanted);
        var own = Place(Wanted);
        Check();
        Assert.Equal((Wanted, new Coords(1, 0)), (_match.State.GetState(PartnerId)!.SquadInfo[0].Coords, own.Coords));

        // The partner's next message still contains the cell that this player has now.
        TellOfPartner(Wanted, own.Coords);
        Check();
        Assert.Equal([Wanted, new Coords(1, 4)], _match.State.GetState(PartnerId)!.SquadInfo.Select(static unit => unit.Coords));
        Assert.Equal(new Coords(1, 0), own.Coords);
    }

    /// <summary>
    /// Opponents see the field from the other side. For them, the mob in their half is in row 2 and column 1.
    /// </summary>
    [Fact]
    public void Opponents_get_no_cell_with_a_mob_either()
    {
        TellOf(_match.Opponent.PlayerId, new Coords(2, 2), new Coords(2, 3));
        TellOf(SecondOpponentId, new Coords(2, 2));
        _match.Step(4);
        Assert.Equal(new Coords(2, 0), _match.State.GetState(SecondOpponentId)!.SquadInfo[0].Coords);
    }

    /// <summary>
    /// In the last round of a co-op battle, the half can be full. Without a cell of its own, a unit wouldn't fight.
    /// </summary>
    [Fact]
    public void Opponents_get_the_last_free_cell_even_if_a_mob_was_there()
    {
        TellOf(_match.Opponent.PlayerId, [.. All.Where(static cell => cell != new Coords(2, 1))]);
        TellOf(SecondOpponentId, Wanted);
        _match.Step(4);
        Assert.Equal(new Coords(2, 1), _match.State.GetState(SecondOpponentId)!.SquadInfo[0].Coords);
    }

    [Fact]
    public void A_unit_that_was_moved_to_the_partners_new_cell_returns_to_its_own()
    {
        var own = Place(new Coords(3, 3));
        _match.Step(4);
        TellOfPartner(Wanted);
        _placement.Take(own);
        _placement.HoldOver(Wanted);
        Assert.Equal(DropResult.Placed, _placement.Drop());
        Check();
        Assert.Equal(new Coords(3, 3), own.Coords);
    }

    [Fact]
    public void A_unit_that_is_being_dragged_returns_to_its_new_cell()
    {
        TellOfPartner(Wanted);
        var own = Place(Wanted);
        _placement.Take(own);
        _placement.HoldOver(new Coords(0, 0));
        Check();
        Assert.Equal((true, new Coords(0, 0)), (own.IsDragging, own.Coords));
        _placement.Cancel();
        Check();
        Assert.NotEqual(Wanted, own.Coords);
    }

    /// <summary>
    /// The messages arrive when the fight has started, so the player sees the unit on its new cell in the next round.
    /// </summary>
    [Fact]
    public void Units_that_arrive_during_the_fight_are_on_different_cells_in_the_next_round()
    {
        TellOfPartner(Wanted);
        var own = Place(Wanted);
        Streams.Raise(NetGlobalEvent.RoundPreparationFinished);
        _match.Step(4);
        StartRound(1);
        Check();
        Assert.Equal(new Coords(1, 0), own.Coords);
    }

    [Fact]
    public void If_the_half_is_full_two_units_share_a_cell_until_another_one_is_free()
    {
        TellOfPartner(All);
        var own = Place(Wanted);
        _match.Step(8);
        Assert.Equal(Wanted, own.Coords);
        TellOfPartner([.. All.Where(static cell => cell != new Coords(3, 0))]);
        Check();
    }

    /// <summary>Checks that no cell is taken twice, and that the player sees the same cells as everybody.</summary>
    private void Check()
    {
        _match.Step(8);
        var (own, partners) = (_match.State.GetState(MatchFixture.UserId)!.SquadInfo, _match.State.GetState(PartnerId)!.SquadInfo);
        Assert.Equal(own.Count + partners.Count, own.Concat(partners).DistinctBy(static unit => unit.Coords).Count());
        Assert.Equal(
            own.Concat(partners).Select(static unit => (unit.UniqId, unit.Coords)).Order(Comparer<(int Id, Coords)>.Create(static (a, b) => a.Id - b.Id)),
            _match.Battle.Squad.Select(static unit => (unit.UniqId, unit.Info.Coords)).OrderBy(static unit => unit.UniqId));
    }

    private void StartRound(int index)
    {
        var player = _match.Teams.Self;
        player.Summons.Value = 5;
        player.FillBattleShop(null);
        Streams.Raise(NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(player, index));
        _match.Step(4);
    }

    /// <summary>Places a card. The room gets to know of it only in the next frame.</summary>
    private SquadUnit Place(Coords cell)
    {
        var card = _match.Figures.ShopData.Cards[0];
        Streams.Raise(UiEvent.BuyCardUnit, new BuyCardUnitInfo(_match.Storage.Cards[card.CardId], card) { Coords = cell });
        return _match.Battle.Squad.Find(unit => unit.UniqId == card.UniqId)!;
    }

    private void TellOfPartner(params Coords[] cells) => TellOf(PartnerId, cells);

    private void TellOf(int playerId, params Coords[] cells)
    {
        var card = _match.Storage.Cards.Keys.First();
        Streams.Raise(NetGlobalEvent.SquadUpdate, SquadUpdateData.Create(
            playerId, 0, cells.Select((cell, i) => new SquadUnitInfo { UniqId = 501 + i, CardUnitId = card, OwnerId = playerId, Coords = cell })));
    }
}
