/*
 * Builds the field, its camera and the controllers of the preparation on top of a MatchFixture, so
 * that derived tests can play by touch. The constructor enters the battle, creates the views,
 * initializes the services, hooks three controllers into the frame loop and starts round 0.
 * Touches are given in world coordinates, converted by the camera and sent to the stage, whereas
 * cards of the hand and news of the opponent come as events. The helpers that act also run frames,
 * so a test can check the result right after the call.
 */
using System.Numerics;
using Kesh.Client.Battle.Input;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Reveal;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Pools;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Simulation.Field;

namespace Kesh.Client.Tests.Battle.Match;

/// <summary>
/// Base of tests in which the player touches the field during the preparations of a duel. There is no window.
/// </summary>
public abstract class PreparationFixture : IDisposable
{
    private readonly SquadPlacementController _placement;
    private readonly SquadView _view;
    private readonly SquadGestures _gestures;
    private readonly OpponentSquadController _opponents;
    private readonly MobPlacementController _mobs;
    private readonly BattleSettings _settings = new() { StartTouchDistance = 0.2f, CellBuffIndicator = "battle/buff-indicator" };

    /// <param name="isRed">Whether the player is on the red side. They see the field turned by 180 degrees.</param>
    protected PreparationFixture(bool isRed = false)
    {
        if (isRed)
        {
            // Swaps teams 0 and 1. This has to happen before EnterBattle, which starts the match
            // with this room.
            Match.RoomInfo.Players.ForEach(static seat => seat.TeamId = 1 - seat.TeamId);
        }

        Match.EnterBattle();
        Stage = new Stage(Match.Loop, 562, 1000);
        Camera = new Node("Camera", Stage.Root).Add(new Camera());
        Ground = new Node("Ground", Stage.Root).Add(new BattlegroundView());
        Ground.Construct(Camera, _settings, FightMode.Duel, new BattlegroundSkin("field-hearth"));
        Ground.IsInverted = !Match.Context.NormalAutoPositions;
        Pool = new Node("Pool", Stage.Root).Add(new SharedPool());
        var services = new UnitViewServices
        {
            Battleground = Ground, Pool = Pool, Templates = new BattleTemplates(Stage), Shows = new CardShows(), HpInCell = 25,
        };
        // Hands the services to each pooled instance that has a UnitView and skips the others. The
        // services refer to the pool themselves, so the pool can be initialized only after both
        // exist.
        Pool.Init(instance => instance.Get<UnitView>()?.Construct(services));
        Fight = new Node("Fight", Stage.Root).Add(new FightView { Services = services, Settings = _settings });
        Player = Match.Figures;
        Slots = new SlotManager(Match.Context, Match.Battle, Match.Mobs, MatchFixture.Fights);
        _placement = new SquadPlacementController(Match.Battle, Player, Match.Teams, Match.State, Slots, Match.Storage);
        _view = new SquadView(Match.Battle, Slots, _placement, Match.Teams, Match.Mobs, Match.Storage, services, _settings);
        // The gestures, the opponent's squad and the mobs share one finder.
        var figures = new FigureFinder(Match.Battle, Match.Mobs, Slots, Match.Context, Ground, Fight);
        _gestures = new SquadGestures(
            Stage, Camera, Ground, Match.Context, Match.Battle, Slots, _placement, _view, figures, new HiddenHand(), Match.Storage, _settings);
        _opponents = new OpponentSquadController(
            Match.Battle, figures, Match.Storage, MatchFixture.Fights, Match.Context, Match.Teams, Match.State, services, Camera, Stage);
        _mobs = new MobPlacementController(Match.Battle, Match.Storage, figures, Match.Context, Match.State, Ground, Camera, Stage);
        Player.Initialize();
        _placement.Initialize();
        _view.Initialize();
        _gestures.Initialize();
        _opponents.Initialize();
        _mobs.Initialize();
        // Hooks the three controllers into the update phase, so each Step of the match ticks them
        // once, in this order.
        Match.Loop.Every(Runtime.FramePhase.Update, () =>
        {
            _gestures.Tick();
            _opponents.Tick();
            _mobs.Tick();
        });
        StartRound(0);
    }

    /// <summary>
    /// Created before the constructor's body runs, which is why the body can use it from its first
    /// line.
    /// </summary>
    protected MatchFixture Match { get; } = new();

    protected Stage Stage { get; }

    protected Camera Camera { get; }

    protected BattlegroundView Ground { get; }

    protected SharedPool Pool { get; }

    /// <summary>Shows the mobs if a test creates a fight for them.</summary>
    protected FightView Fight { get; }

    protected PlayerManager Player { get; }

    protected SlotManager Slots { get; }

    protected List<SquadUnit> Squad => Match.Battle.Squad;

    /// <summary>
    /// Goes backwards through the constructor. The stage outlives the controllers that use it, and
    /// the match comes last because it owns the frame loop on which the stage runs.
    /// </summary>
    public void Dispose()
    {
        _mobs.Dispose();
        _opponents.Dispose();
        _gestures.Dispose();
        _view.Dispose();
        _placement.Dispose();
        Player.Dispose();
        Stage.Dispose();
        Match.Dispose();
    }

    /// <summary>
    /// Allows a small distance, since positions pass through conversions and interpolation in
    /// floating point.
    /// </summary>
    protected static void Near(Vector2 expected, Vector2 actual) =>
        Assert.True(Vector2.Distance(expected, actual) < 0.02f, $"{actual} should be {expected}");

    /// <summary>
    /// Counts only active units directly below the pool. Instances that wait for reuse are inactive
    /// and don't count, nor do figures below Fight.
    /// </summary>
    protected int Seen() => Pool.Node.Children.Count(static node => node.ActiveSelf && node.Get<UnitView>() != null);

    protected Vector2 At(int row, int col) => Ground.GetNormalViewPosition(row, col);

    /// <summary>
    /// Runs one frame for each event, so the controllers see a press, each move and the release one
    /// after another.
    /// </summary>
    protected void Touch(InputKind kind, Vector2 world)
    {
        Stage.Send(new InputEvent(kind, Position: Camera.WorldToScreen(world)));
        Match.Step();
    }

    protected void Drag(Vector2 from, Vector2 to)
    {
        Touch(InputKind.PointerDown, from);
        for (var step = 1; step <= 12; step++)
        {
            // Needs the float divisor: whole numbers would give 0 up to the last step. The twelfth
            // move reaches the target exactly, so the release happens where the pointer already
            // is. The whole drag takes 14 frames.
            Touch(InputKind.PointerMove, Vector2.Lerp(from, to, step / 12f));
        }

        Touch(InputKind.PointerUp, to);
    }

    /// <param name="beforeDrop">Called while the player still holds the card.</param>
    protected void DragCard(Vector2 to, Action? beforeDrop = null)
    {
        // Takes the first card of the shop, which must not be empty. The hand isn't on this stage,
        // so its drag is told through events instead of touches.
        var card = Player.ShopData.Cards[0];
        var info = new ScreenCardInfo(Match.Storage.Cards[card.CardId], card);
        Streams.Raise(UiEvent.CardDragBegin, info);
        Streams.Raise(UiEvent.CardDrag, new CardDragInfo(Camera.WorldToScreen(to)));
        // Gives the preview a third of a second to follow before the callback looks at it.
        Match.Step(20);
        beforeDrop?.Invoke();
        Streams.Raise(UiEvent.CardDragEnd, info);
        Match.Step();
    }

    protected void StartRound(int index)
    {
        // The phase is set first, so that it already holds when the start of the round is
        // delivered.
        Match.Context.BattlePhase.Value = BattlePhase.RoundPreparation;
        var player = Match.Teams.Self;
        player.Summons.Value = 5;
        player.FillBattleShop(null);
        Streams.Raise(NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(player, index));
        Match.Step(4);
    }

    protected void EndPreparation()
    {
        // Raises only the event and doesn't set BattlePhase itself.
        Streams.Raise(NetGlobalEvent.RoundPreparationFinished);
        Match.Step(4);
    }

    protected void TellOfOpponent(params Coords[] cells)
    {
        // Each unit gets a different card, so there can't be more cells than cards. The position
        // in the list is also the unit's id: a call with (a, b) and then one with (c, b) describes
        // unit 0 at a new cell. Calling it without cells sends an empty squad.
        int[] cards = [.. Match.Storage.Cards.Keys];
        Streams.Raise(NetGlobalEvent.SquadUpdate, SquadUpdateData.Create(
            Match.Opponent.PlayerId, 0, cells.Select((cell, i) => new SquadUnitInfo { UniqId = i, CardUnitId = cards[i], Coords = cell })));
        Match.Step(4);
    }

    protected SquadUnit Place(int row, int col, string? name = null)
    {
        var card = Player.ShopData.Cards[0];
        // Lets a test choose the kind of unit by its technical name. Without a name, or with an
        // unknown one, the record of the shop's first card is used. That card is the one being
        // bought in either case.
        var record = Match.Storage.Cards.Values.FirstOrDefault(record => record.TechnicalName == name) ?? Match.Storage.Cards[card.CardId];
        Streams.Raise(UiEvent.BuyCardUnit, new BuyCardUnitInfo(record, card) { Coords = new Coords(row, col) });
        // Waits half a second, so that the view can catch up with the squad.
        Match.Step(30);
        return Squad[^1];
    }
}
