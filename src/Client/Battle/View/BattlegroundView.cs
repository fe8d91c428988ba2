using System.Numerics;
using Kesh.Client.Foundation.Scene;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Clips;
using Kesh.Engine.Drawing;
using Kesh.Engine.StateMachines;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;

namespace Kesh.Client.Battle.View;

/// <summary>
/// The battlefield: the ground, the cells and both castles. It converts positions of the fight to positions in the
/// world, and keeps the whole field visible in every window.
/// </summary>
public sealed partial class BattlegroundView : Component, IUpdated, IClipListener
{
    /// <summary>Size of a unit at the far end of the field, relative to one at the near end.</summary>
    private const float FarScale = 0.85f;

    /// <summary>Size of the stones in the wall beside the player's castle, relative to their drawing.</summary>
    private const float NearWallSize = 0.9f;

    /// <summary>
    /// Time in which <see cref="PlayerArea"/> fades in or out, and <see cref="LockedArea"/> fades in, in seconds.
    /// </summary>
    public const float AreaSeconds = 0.25f;

    /// <summary>
    /// Time for which the end of a round is shown, in seconds: one castle has fallen, and the winners have cheered.
    /// </summary>
    private const float EndSeconds = 1.3f;

    private Camera? _camera;
    private BattleSettings _settings = null!;
    private FightMode _fightMode;
    private Node _ground = null!;
    private Node _cloth = null!;
    private BattlegroundSkin? _skin;
    private Animator _animator = null!;
    private bool _showNexus;

    /// <summary>Game time until which the end of a round is shown.</summary>
    private double _endsAt;

    /// <summary>Size of the window for which <see cref="Layout"/> was chosen.</summary>
    private Vector2 _window;

    /// <summary>The cells of <see cref="LockedArea"/> and <see cref="PlayerArea"/>, by row and column.</summary>
    private CellView[,] _covers = new CellView[0, 0];

    /// <summary>
    /// Raised when the cells have moved because the window's shape has changed. Everything on a cell must be placed
    /// again.
    /// </summary>
    public event Action? Reshaped;

    /// <summary>Shape of the cells and places of the castles, which depend on the window's shape.</summary>
    internal FieldLayout Layout { get; private set; } = FieldLayout.Narrow;

    /// <summary>Adjusts the camera so that the window shows the whole field.</summary>
    public FieldCamera View { get; } = new();

    public Rgba ColorHero { get; set; } = new(0x62, 0xbd, 0xea);

    public Rgba ColorBuff { get; set; } = new(0xff, 0xcb, 0x48);

    public Rgba ColorHint { get; set; } = new(0xff, 0xf3, 0xdc);

    public Rgba ColorPing { get; set; } = new(0xf5, 0x8b, 0x35);

    /// <summary>The regular grid on which the fight is calculated.</summary>
    public FieldGeometry Geometry { get; private set; } = null!;

    public FieldProjection Projection { get; private set; } = null!;

    /// <summary>Whether the viewer is on Red's side and sees the field turned by 180 degrees.</summary>
    public bool IsInverted { get; set; }

    public float FieldScale { get; private set; } = 1f;

    /// <summary>Size of a unit at the near end of the field, relative to its drawing.</summary>
    public float FigureScale { get; init; } = 0.72f;

    public float SlotHeight => Geometry.SlotHeight;

    public float SlotWidth => Geometry.SlotWidth * Layout.CellAspect;

    /// <summary>The cells by row and column, as the viewer sees them. Row 0 is the viewer's back row.</summary>
    public CellView[,] Slots { get; private set; } = new CellView[0, 0];

    public Vector2[,] SlotPositions { get; private set; } = new Vector2[0, 0];

    public int[,] SlotOrders { get; private set; } = new int[0, 0];

    public Node CellsRoot { get; private set; } = null!;

    /// <summary>Covers the opponent's half until the reveal of the opponent's units begins.</summary>
    public FieldCover LockedArea { get; private set; } = null!;

    /// <summary>Highlights the player's half, on which they can place cards.</summary>
    public Node PlayerArea { get; private set; } = null!;

    /// <summary>The opponent's castle.</summary>
    public CastleView NexusTop { get; private set; } = null!;

    public CastleView NexusBottom { get; private set; } = null!;

    /// <summary>
    /// The scenery around the field; null in narrow windows and if the field is shown in a card's window.
    /// </summary>
    public SurroundingsView? Surroundings { get; private set; }

    /// <summary>
    /// How much longer the end of the previous round is shown, in seconds. Whatever belongs to the next preparation
    /// already works, but appears only afterwards.
    /// </summary>
    public float EndLeft => MathF.Max(0f, (float)(_endsAt - Stage.Loop.Clock.Time));

    /// <summary>Name of the most recent event that the intro's animation raised.</summary>
    public ReactiveStream<string> AnimationEvent { get; } = new("");

    /// <param name="battleCamera">
    /// The camera that shows the field; null if the field is shown in a card's window. Then its shape doesn't depend on
    /// the game's window.
    /// </param>
    /// <param name="battleSettings">Contains the size of the field for each mode.</param>
    public void Construct(Camera? battleCamera, BattleSettings battleSettings, FightMode fightMode, BattlegroundSkin skin)
    {
        _camera = battleCamera;
        _settings = battleSettings;
        _fightMode = fightMode;
        CellsRoot = new Node("Cells", Node);
        LockedArea = new Node("LockedArea", Node) { ActiveSelf = false }.Add(new FieldCover());
        PlayerArea = new Node("PlayerArea", Node) { ActiveSelf = false };
        Layout = FindLayout();
        UpdateField(fightMode);
        SetSkin(skin);
        _animator = Node.Add(new Animator(Intro));
        StartIntro(fightMode, showNexus: false, skip: true);
    }

    /// <summary>Creates the cells for a fight mode.</summary>
    public void UpdateField(FightMode fightMode)
    {
        var info = _settings.GetFightModeInfo(fightMode);
        FieldScale = info.FieldScale;
        Geometry = new FieldGeometry(info.Rows, info.Cols, info.FieldScale);
        Projection = new FieldProjection(Geometry, widening: Layout.CellAspect);
        CellsRoot.DestroyAllChild();
        Slots = new CellView[info.Rows, info.Cols];
        SlotPositions = new Vector2[info.Rows, info.Cols];
        SlotOrders = new int[info.Rows, info.Cols];
        for (var row = 0; row < info.Rows; row++)
        {
            for (var col = 0; col < info.Cols; col++)
            {
                var at = SlotPositions[row, col] = ToWorld(Projection.SlotPosition(row, col));
                SlotOrders[row, col] = info.Rows - row;
                Slots[row, col] = new Node($"Cell {row} {col}", CellsRoot) { LocalPosition = at }
                    .Add(new CellView { Corners = CornersOf(row, col) });
            }
        }

        RestoreSlotOrders();
        BuildAreas();
        if (_skin != null)
        {
            SetSkin(_skin);
        }
    }

    /// <summary>Replaces the pictures of the field. Castles that are damaged or have fallen stay like that.</summary>
    public void SetSkin(BattlegroundSkin skin)
    {
        _skin = skin;
        var art = Stage.Art;
        for (var row = 0; row < Geometry.Rows; row++)
        {
            for (var col = 0; col < Geometry.Cols; col++)
            {
                Slots[row, col].Sprite = skin.Cell(art, row < Geometry.Rows / 2, row, col);
            }
        }

        _ground?.DestroyNow();
        _ground = new Node("Ground", Node);
        _ground.MoveToFirst();
        var around = new Node("Around", _ground);
        if (Layout.IsWide)
        {
            Surroundings = around.Add(new SurroundingsView());
            Surroundings.Construct(skin);
        }
        else
        {
            Surroundings = null;
            around.Add(new MeadowView { Sprite = skin.Ground(art), Side = skin.Side(art), Layer = SortingLayer.Default, Order = -10 });
        }

        _cloth = new Node("Cloth", _ground);
        // The cloth is drawn right after the ground, because the two pictures share a texture.
        _cloth.Add(new SpriteRenderer { Sprite = skin.Cloth(art), Layer = SortingLayer.Default, Order = -9 });
        NexusTop = ShowCastle(NexusTop, skin.FoeCastle, skin.Wall(art, isOwn: false), -5000);
        NexusBottom = ShowCastle(NexusBottom, skin.OwnCastle, skin.Wall(art, isOwn: true), 5000);
        ArrangeAround();
    }

    public LogicPoint GetLogicPosition(int row, int col) => Geometry.GetLogicPosition(row, col);

    public Coords GetCoordsByLogic(LogicPoint logicPosition) => Geometry.GetCoordsByLogic(logicPosition);

    public Vector2 GetNormalViewPosition(LogicPoint logic) => ToWorld(Projection.GetNormalViewPosition(logic));

    public Vector2 GetNormalViewPosition(int row, int col) => GetNormalViewPosition(GetLogicPosition(row, col));

    public Vector2 GetInvertViewPosition(LogicPoint logic) => ToWorld(Projection.GetInvertViewPosition(logic));

    public Vector2 GetInvertViewPosition(int row, int col) => GetInvertViewPosition(GetLogicPosition(row, col));

    /// <summary>Returns where the viewer sees a position of the fight.</summary>
    public Vector2 GetViewPosition(LogicPoint logic) =>
        IsInverted ? GetInvertViewPosition(logic) : GetNormalViewPosition(logic);

    /// <summary>
    /// Returns the scale of things that are drawn at this height of the field. It decreases towards the far end.
    /// </summary>
    public float GetDepthScale(float y) =>
        FigureScale * Layout.FigureSize * float.Lerp(1f, FarScale, float.Clamp(y / SlotPositions[Geometry.Rows - 1, 0].Y, 0f, 1f));

    /// <summary>
    /// Returns the cell at a point in the world, as the viewer sees the field. The result has no value if the point is
    /// outside the field.
    /// </summary>
    public Coords GetCoords(Vector2 viewPosition) => Projection.GetCoords(new LogicPoint(viewPosition.X, viewPosition.Y));

    /// <summary>Returns how far an animation is currently lifting a cell.</summary>
    public Vector2 GetViewVisualOffset(int row, int col) =>
        new(0f, Slots[row, col].Node.WorldPosition.Y - SlotPositions[row, col].Y);

    public void Update()
    {
        if (FindLayout() is var layout && layout != Layout)
        {
            Reshape(layout);
        }

        FitCamera();
    }

    private FieldLayout FindLayout()
    {
        if (_camera == null || _window == Stage.Size)
        {
            return Layout;
        }

        _window = Stage.Size;
        return FieldLayout.For(_window);
    }

    /// <summary>
    /// Adapts the field to another shape of the window. The cells stay the same objects, so their highlights continue.
    /// </summary>
    private void Reshape(FieldLayout layout)
    {
        var needsOtherGround = layout.IsWide != Layout.IsWide;
        Layout = layout;
        Projection = new FieldProjection(Geometry, widening: Layout.CellAspect);
        for (var row = 0; row < Geometry.Rows; row++)
        {
            for (var col = 0; col < Geometry.Cols; col++)
            {
                var at = SlotPositions[row, col] = ToWorld(Projection.SlotPosition(row, col));
                var (cell, cover) = (Slots[row, col], _covers[row, col]);
                cell.Node.LocalPosition = cover.Node.LocalPosition = at;
                cell.Corners = cover.Corners = CornersOf(row, col);
            }
        }

        PlaceLock();
        if (needsOtherGround)
        {
            SetSkin(_skin!);
        }
        else
        {
            ArrangeAround();
        }

        Reshaped?.Invoke();
    }

    /// <summary>Places the ground and the castles around the cells.</summary>
    private void ArrangeAround()
    {
        var (low, high) = (SlotPositions[0, 0], SlotPositions[Geometry.Rows - 1, Geometry.Cols - 1]);
        var middle = new Vector2((low.X + SlotPositions[0, Geometry.Cols - 1].X) / 2f, (low.Y + high.Y) / 2f);
        _ground.LocalPosition = middle;
        _cloth.LocalScale = new Vector2(0.01f * Layout.Widening, 0.01f);
        NexusTop.Place(new Vector2(middle.X, high.Y + Layout.FarCastle), Layout.CastleSize, high.Y + FieldLayout.FarWall);
        NexusBottom.Place(new Vector2(middle.X, low.Y - Layout.NearCastle), Layout.CastleSize, low.Y - FieldLayout.NearWall);
        (NexusTop.Wall.HalfWidth, NexusTop.Wall.Size) = (Layout.FarHalfWidth, FarScale);
        (NexusBottom.Wall.HalfWidth, NexusBottom.Wall.Size) = (Layout.HalfWidth, NearWallSize);
        // Adjust the camera now, because the next frame may be drawn before the next update.
        FitCamera();
    }

    private static Vector2 ToWorld(LogicPoint point) => new(point.X, point.Y);

    /// <summary>Shows the field with both castles. In narrow windows it is as wide as the reference canvas.</summary>
    private void FitCamera()
    {
        if (_camera == null)
        {
            return;
        }

        var (low, high) = (SlotPositions[0, 0], SlotPositions[Geometry.Rows - 1, 0]);
        var middle = (low.X + SlotPositions[0, Geometry.Cols - 1].X) / 2f;
        var half = 3.75f * Layout.Widening;
        (View.PaddingTop, View.PaddingBottom) = (Layout.PaddingTop, Layout.PaddingBottom);
        View.Fit(
            _camera, new Vector2(middle - half, low.Y - Layout.Below), new Vector2(middle + half, high.Y + Layout.Above), Layout.Widening);
        Surroundings?.Fit(_camera, Layout.HalfWidth);
    }

    private void BuildAreas()
    {
        LockedArea.Clear();
        PlayerArea.DestroyAllChild();
        var (rows, cols) = (Geometry.Rows, Geometry.Cols);
        var middle = new Vector2((cols - 1) / 2f, (rows - 1 + (rows / 2)) / 2f);
        _covers = new CellView[rows, cols];
        for (var row = 0; row < rows; row++)
        {
            for (var col = 0; col < cols; col++)
            {
                var cell = Slots[row, col];
                _covers[row, col] = row < rows / 2
                    ? new Node("Cell", PlayerArea).Add(new CellView
                    {
                        Corners = cell.Corners, Layer = SortingLayer.CellsSelf, Order = 40, Sprite = Stage.Art.Find("battle/free-cell"),
                    })
                    : LockedArea.AddTile(cell, Vector2.Distance(middle, new Vector2(col, row)));
                _covers[row, col].Node.LocalPosition = SlotPositions[row, col];
            }
        }

        PlaceLock();
    }

    private void PlaceLock() =>
        LockedArea.Middle = (SlotPositions[Geometry.Rows / 2, 0] + SlotPositions[Geometry.Rows - 1, Geometry.Cols - 1]) / 2f;
}
