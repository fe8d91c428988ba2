using System.Numerics;
using Kesh.Client.Battle.Input;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Reveal;
using Kesh.Client.Battle.Match.Shop;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Simulation.Field;
using Kesh.Testing;

namespace Kesh.Client.Tests.Battle.Match;

/// <summary>Tests what a player can do and see on the field during a preparation.</summary>
public sealed class GestureTests : IDisposable
{
    private readonly MatchFixture _match = new();
    private readonly Stage _stage;
    private readonly Camera _camera;
    private readonly BattlegroundView _ground;
    private readonly SharedPool _pool;
    private readonly PlayerManager _player;
    private readonly SlotManager _slots;
    private readonly SquadPlacementController _placement;
    private readonly SquadView _view;
    private readonly SquadGestures _gestures;
    private readonly OpponentSquadController _opponents;
    private readonly MobPlacementController _mobs;
    private readonly BattleSettings _settings = new() { StartTouchDistance = 0.2f, CellBuffIndicator = "battle/buff-indicator" };

    public GestureTests()
    {
        _match.EnterBattle();
        _stage = new Stage(_match.Loop, 562, 1000);
        _camera = new Node("Camera", _stage.Root).Add(new Camera());
        _ground = new Node("Ground", _stage.Root).Add(new BattlegroundView());
        _ground.Construct(_camera, _settings, FightMode.Duel, new BattlegroundSkin("field-hearth"));
        _pool = new Node("Pool", _stage.Root).Add(new SharedPool());
        var services = new UnitViewServices
        {
            Battleground = _ground, Pool = _pool, Templates = new BattleTemplates(_stage), Shows = new CardShows(), HpInCell = 25,
        };
        _pool.Init(instance => instance.Get<UnitView>()?.Construct(services));
        _player = _match.Figures;
        _slots = new SlotManager(_match.Context, _match.Battle, _match.Mobs, MatchFixture.Fights);
        _placement = new SquadPlacementController(_match.Battle, _player, _match.Teams, _match.State, _slots, _match.Storage);
        _view = new SquadView(_match.Battle, _slots, _placement, _match.Teams, _match.Mobs, _match.Storage, services, _settings);
        _gestures = new SquadGestures(
            _stage, _camera, _ground, _match.Context, _match.Battle, _slots, _placement, _view, new HiddenHand(), _match.Storage, _settings);
        _opponents = new OpponentSquadController(
            _match.Battle, _slots, _match.Storage, MatchFixture.Fights, _match.Context, _match.Teams, _match.State, services, _camera, _stage);
        _mobs = new MobPlacementController(
            _match.Battle, _match.Storage, _match.Mobs, _slots, _match.Context, _match.State, _ground, _camera, _stage);
        _player.Initialize();
        _placement.Initialize();
        _view.Initialize();
        _gestures.Initialize();
        _opponents.Initialize();
        _mobs.Initialize();
        _match.Loop.Every(Runtime.FramePhase.Update, () =>
        {
            _gestures.Tick();
            _opponents.Tick();
            _mobs.Tick();
        });
        StartRound(0);
    }

    private List<SquadUnit> Squad => _match.Battle.Squad;

    public void Dispose()
    {
        _mobs.Dispose();
        _opponents.Dispose();
        _gestures.Dispose();
        _view.Dispose();
        _placement.Dispose();
        _player.Dispose();
        _stage.Dispose();
        _match.Dispose();
    }

    [Fact]
    public void A_finger_moves_a_unit_which_follows_it_at_once()
    {
        var unit = Place(0, 1);
        Touch(InputKind.PointerDown, At(0, 1));
        for (var step = 1; step <= 12; step++)
        {
            Touch(InputKind.PointerMove, Vector2.Lerp(At(0, 1), At(2, 3), step / 12f));
        }

        Near(At(2, 3), unit.View!.Node.LocalPosition);
        Touch(InputKind.PointerUp, At(2, 3));
        Assert.Equal(new Coords(2, 3), unit.Coords);
        _match.Step(30);
        Near(At(2, 3), unit.View.Node.LocalPosition);
    }

    [Fact]
    public void A_drag_on_a_popup_doesnt_move_the_units_behind_it()
    {
        var unit = Place(0, 1);
        var canvas = UiRect.Create("Canvas", _stage.Root).Node.Add(new Canvas());
        var shade = UiRect.Create("Shade", canvas.Node).Stretch().Node.Add(new Image());
        _match.Step();
        Drag(At(0, 1), At(2, 3));
        Assert.Equal(new Coords(0, 1), unit.Coords);
        shade.Node.ActiveSelf = false;
        Drag(At(0, 1), At(2, 3));
        Assert.Equal(new Coords(2, 3), unit.Coords);
    }

    [Fact]
    public void A_tap_moves_no_unit()
    {
        var unit = Place(0, 1);
        Touch(InputKind.PointerDown, At(0, 1));
        Touch(InputKind.PointerMove, At(0, 1) + new Vector2(0.15f, 0f));
        Touch(InputKind.PointerUp, At(0, 1));
        Assert.Equal((new Coords(0, 1), false), (unit.Coords, unit.IsDragging));
    }

    [Fact]
    public void Two_units_can_swap_places_and_a_unit_dropped_outside_the_players_half_returns_to_the_hand()
    {
        var (one, other) = (Place(0, 1), Place(2, 2));
        Drag(At(0, 1), At(2, 2));
        Assert.Equal((new Coords(2, 2), new Coords(0, 1)), (one.Coords, other.Coords));
        _match.Step(30);
        Near(At(0, 1), other.View!.Node.LocalPosition);

        Drag(At(0, 1), new Vector2(At(0, 1).X, -3f));
        Assert.Equal(one, Assert.Single(Squad));
        Assert.Null(other.View);
        Assert.Contains(_player.ShopData.Cards, card => card.UniqId == other.UniqId);
    }

    [Fact]
    public void A_card_from_the_hand_becomes_a_unit_on_a_free_cell()
    {
        Place(1, 1);
        DragCard(At(1, 1));
        Assert.Single(Squad);
        Assert.Equal(1, Seen());

        DragCard(At(3, 0));
        Assert.Equal(new Coords(3, 0), Squad[1].Coords);
        _match.Step(30);
        Near(At(3, 0), Squad[1].View!.Node.LocalPosition);
        Assert.Equal(_ground.GetDepthScale(At(3, 0).Y), Squad[1].View!.Node.LocalScale.X, 3);
    }

    [Fact]
    public void A_unit_that_is_held_when_the_fight_begins_returns_to_its_cell()
    {
        var unit = Place(1, 1);
        Touch(InputKind.PointerDown, At(1, 1));
        Touch(InputKind.PointerMove, At(5, 3));
        Assert.True(unit.IsDragging);
        EndPreparation();
        Assert.Equal(0, Seen());
        Touch(InputKind.PointerUp, At(5, 3));
        Assert.Equal(new Coords(1, 1), Assert.Single(Squad).Coords);

        StartRound(1);
        var hints = 0;
        using var opened = Streams.Subscribe<ScreenQuery>(UiEvent.OpenScreenUnique, query => hints += query.ScreenType == ScreenType.Hint ? 1 : 0);
        Drag(At(1, 1), At(2, 2));
        Assert.Equal(new Coords(1, 1), unit.Coords);
        Assert.Equal(1, hints);

        // The player touches the unit without moving it, and then drags something else, such as a card from the hand.
        // The unit must stay where it is, and the hint must not appear again.
        Touch(InputKind.PointerDown, At(1, 1));
        Touch(InputKind.PointerUp, At(1, 1));
        var canvas = UiRect.Create("Canvas", _stage.Root).Node.Add(new Canvas());
        UiRect.Create("Hand", canvas.Node).Stretch().Node.Add(new Image());
        _match.Step(2);
        Drag(At(0, 0), At(2, 2));
        Assert.Equal(1, hints);
        Near(At(1, 1), unit.View!.Node.LocalPosition);
        Assert.False(unit.View.IsMovable);
    }

    [Fact]
    public void A_unit_that_the_player_lets_go_of_while_the_master_is_silent_returns_to_its_cell()
    {
        var unit = Place(1, 1);
        Touch(InputKind.PointerDown, At(1, 1));
        Touch(InputKind.PointerMove, At(2, 3));
        _match.Context.WaitingForMaster.Value = true;
        Touch(InputKind.PointerUp, At(2, 3));
        _match.Context.WaitingForMaster.Value = false;
        _match.Step();
        Assert.Equal((new Coords(1, 1), false), (unit.Coords, unit.IsDragging));
    }

    [Fact]
    public void Holding_a_unit_when_the_battle_ends_opens_no_window_behind_the_result()
    {
        Place(1, 1);
        var popups = 0;
        using var opened = Streams.Subscribe<ScreenQuery>(UiEvent.OpenScreen, query => popups += query.ScreenType == ScreenType.BattleCardInfo ? 1 : 0);
        Touch(InputKind.PointerDown, At(1, 1));
        _match.Step(120);
        Touch(InputKind.PointerUp, At(1, 1));
        Assert.Equal(1, popups);

        Touch(InputKind.PointerDown, At(1, 1));
        Streams.RaiseLocal(NetPlayerEvent.BattleFinish, new PlayerBattleFinishData());
        _match.Step(120);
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
        var special = _match.Storage.SpecialCells.Values.First(static cell => cell.Conf.Card != null);
        _match.Mobs.Place([new MobData { SpecialCellId = special.Id, Coords = new Coords(4, 0) }]);
        EndPreparation();
        Streams.Raise(UiEvent.PlayOpponentFadeOut, 0f);
        StartRound(1);

        var details = new ScreenInfo(ScreenType.BattleCardInfo, [], null, null);
        using var opened = Streams.Subscribe<ScreenQuery>(UiEvent.OpenScreen, _ => details.SetOpened(true));
        using var closed = Streams.Subscribe<ValueTuple<ScreenType>>(UiEvent.CloseScreen, _ => details.SetOpened(false));
        using var asked = Streams.Subscribe<(Action<ScreenInfo?>, ScreenType)>(UiEvent.GetScreenInfo, query => query.Item1(details));
        Touch(InputKind.PointerDown, At(row, col));
        _match.Step(isLong ? 120 : 1);
        Assert.Equal(isLong, details.IsOpened);
        _match.Context.WaitingForMaster.Value = true;
        Touch(InputKind.PointerUp, At(row, col));
        _match.Step();
        Assert.False(details.IsOpened);
        _match.Context.WaitingForMaster.Value = false;
        _match.Step(120);
        Assert.False(details.IsOpened);
    }

    [Fact]
    public void A_unit_that_needs_company_shows_it_until_another_unit_joins_it()
    {
        var golem = Place(0, 1, "loaf");
        Assert.Equal("talent", golem.View!.MainAnimation!.Animation);

        // In the fight, too, only fighters count as company.
        Place(2, 1, "kettle");
        _match.Step(120);
        Assert.Equal("talent", golem.View.MainAnimation.Animation);
        Place(1, 1, "pan");
        _match.Step(120);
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
        var (before, settings) = (_match.Storage.GameSettings.DisableTeammateField, _match.Storage.GameSettings);
        try
        {
            settings.DisableTeammateField = isDisabled;
            var pan = Place(1, 1, "pan");
            Squad.Add(new SquadUnit(pan.ScreenCardInfo with { ShopCard = new ShopCard { UniqId = 77, CardId = pan.Card.Id } }, 5, 0)
            {
                Coords = new Coords(1, 2), IsTeammateUnit = true, IsStationary = true,
            });
            _slots.UpdateSlots();
            StartRound(1);
            Assert.Equal(atStart, CountNumbers());
            _slots.UpdateSlots();
            Assert.Equal(afterChange, CountNumbers());
        }
        finally
        {
            settings.DisableTeammateField = before;
        }

        int CountNumbers() => _pool.Node.Children.Count(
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
        var ghost = Assert.Single(_match.Battle.OpponentSquad).View!;
        Near(At(7, 4), ghost.Node.LocalPosition);

        TellOfOpponent(new Coords(3, 2), new Coords(1, 1));
        Assert.Same(ghost, Assert.Single(_match.Battle.OpponentSquad).View);
        EndPreparation();
        Streams.Raise(UiEvent.PlayOpponentFadeOut, 0.2f);
        _match.Step(6);
        Assert.True(ghost.Renderer!.Opacity < 0.9f);
        _match.Step(12);
        Assert.Equal(0, Seen());
        Assert.Equal(2, _match.Battle.OpponentSquad.Count);
    }

    [Fact]
    public void An_opponents_squad_that_arrives_too_late_for_a_fight_isnt_shown_in_the_next_preparation()
    {
        TellOfOpponent(new Coords(0, 0));
        EndPreparation();
        TellOfOpponent(new Coords(3, 2), new Coords(1, 1));
        Streams.Raise(UiEvent.PlayOpponentFadeOut, 0.2f);
        _match.Step(20);
        StartRound(1);
        Assert.Equal(new Coords(0, 0), Assert.Single(_match.Battle.OpponentSquad).Coords);
    }

    [Fact]
    public void Frames_without_touches_allocate_no_memory()
    {
        Place(0, 0);
        Place(1, 0);
        _match.Step(120);
        var step = () => _match.Step();

        // A few frames may allocate memory, because the runtime itself does so now and then.
        Assert.InRange(Steady.FindLeast(() => Enumerable.Range(0, 1000).Count(_ => Allocations.Of(step) > 0), enough: 5), 0, 5);
    }

    private static void Near(Vector2 expected, Vector2 actual) =>
        Assert.True(Vector2.Distance(expected, actual) < 0.02f, $"{actual} should be {expected}");

    private int Seen() => _pool.Node.Children.Count(static node => node.ActiveSelf && node.Get<UnitView>() != null);

    private Vector2 At(int row, int col) => _ground.GetNormalViewPosition(row, col);

    private void Touch(InputKind kind, Vector2 world)
    {
        _stage.Send(new InputEvent(kind, Position: _camera.WorldToScreen(world)));
        _match.Step();
    }

    private void Drag(Vector2 from, Vector2 to)
    {
        Touch(InputKind.PointerDown, from);
        for (var step = 1; step <= 12; step++)
        {
            Touch(InputKind.PointerMove, Vector2.Lerp(from, to, step / 12f));
        }

        Touch(InputKind.PointerUp, to);
    }

    private void DragCard(Vector2 to)
    {
        var card = _player.ShopData.Cards[0];
        var info = new ScreenCardInfo(_match.Storage.Cards[card.CardId], card);
        Streams.Raise(UiEvent.CardDragBegin, info);
        Streams.Raise(UiEvent.CardDrag, new CardDragInfo(_camera.WorldToScreen(to)));
        _match.Step(20);
        Streams.Raise(UiEvent.CardDragEnd, info);
        _match.Step();
    }

    private void StartRound(int index)
    {
        _match.Context.BattlePhase.Value = BattlePhase.RoundPreparation;
        var player = _match.Teams.Self;
        player.Summons.Value = 5;
        player.FillBattleShop(null);
        Streams.Raise(NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(player, index));
        _match.Step(4);
    }

    private void EndPreparation()
    {
        Streams.Raise(NetGlobalEvent.RoundPreparationFinished);
        _match.Step(4);
    }

    private void TellOfOpponent(params Coords[] cells)
    {
        var card = _match.Storage.Cards.Keys.First();
        Streams.Raise(NetGlobalEvent.SquadUpdate, SquadUpdateData.Create(
            _match.Opponent.PlayerId, 0, cells.Select((cell, i) => new SquadUnitInfo { UniqId = i, CardUnitId = card, Coords = cell })));
        _match.Step(4);
    }

    private SquadUnit Place(int row, int col, string? name = null)
    {
        var card = _player.ShopData.Cards[0];
        var record = _match.Storage.Cards.Values.FirstOrDefault(record => record.TechnicalName == name) ?? _match.Storage.Cards[card.CardId];
        Streams.Raise(UiEvent.BuyCardUnit, new BuyCardUnitInfo(record, card) { Coords = new Coords(row, col) });
        _match.Step(30);
        return Squad[^1];
    }
}
