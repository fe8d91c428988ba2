using System.Numerics;
using Kesh.Content.Battle;
using Kesh.Engine.Drawing;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;
using Kesh.Simulation.Units;
using SortingTypesE = Kesh.Content.Battle.Cards.ViewOptionsStruct.SortingTypesE;

namespace Kesh.Client.Battle.View;

/// <summary>
/// The view of a unit on the field: its figure from the front or the back, its ring, its health bar and its effects. It
/// contains no rules. When a unit is gone, its view is used for another one.
/// </summary>
public sealed partial class UnitView : Component, IUnitView, IUpdated, IDrawScope
{
    private const int AdditionalHPBarOrder = 2;
    private const int AdditionalMergeOrder = 5;
    private const int AdditionalLabelOrder = 6;
    private const int AdditionalSortingGroupOrder = 20;
    private const int LowestOrder = -32758;
    private const int HighestOrder = 32757;

    /// <summary>
    /// Outline of the units on the player's side. It is light and the outlines of other units are darker, so that the
    /// sides differ even without colours.
    /// </summary>
    private static readonly Rgba RimOwn = new(0xe6, 0xf8, 0xff);

    private static readonly Rgba RimFoe = new(0xb0, 0x12, 0x1c);
    private static readonly Rgba RimMob = new(0x8c, 0x5b, 0xb8);

    private readonly AnimationQueue _animations = new();
    private UnitViewServices _services = null!;
    private int _order = int.MinValue;
    private bool _hidesBuffCount;

    /// <summary>Whether the view returns to the pool as soon as the unit has faded out.</summary>
    private bool _isReleased;

    public UnitView() => _animations.Ended = _ => Unit?.ResumeAnimation();

    /// <summary>Whether the unit is on the field, dying or leaving.</summary>
    public enum Presence
    {
        Standing,

        /// <summary>The unit has died and stays until its death animation is over.</summary>
        Falling,

        /// <summary>The unit is fading from the field.</summary>
        Leaving,
    }

    public enum Face
    {
        Front,
        Back,
    }

    /// <summary>Parent of <see cref="Front"/>, <see cref="Back"/> and <see cref="Ghost"/>.</summary>
    public required Node Body { get; init; }

    /// <summary>The unit as an opponent sees it.</summary>
    public required WorldSkeleton Front { get; init; }

    public required WorldSkeleton Back { get; init; }

    /// <summary>Shows the cell on which an opponent's unit started the previous fight.</summary>
    public required WorldSkeleton Ghost { get; init; }

    public required SpriteRenderer Ring { get; init; }

    public required Sprite RingOwn { get; init; }

    public required Sprite RingFoe { get; init; }

    /// <summary>The sun that glows under a legend; hidden for other units.</summary>
    public required WorldSkeleton Sun { get; init; }

    public required HpBar HpBar { get; init; }

    public required Sprite HpBarGreen { get; init; }

    public required Sprite HpBarRed { get; init; }

    public required Sprite HpBarMob { get; init; }

    /// <summary>Label on the unit's ring that shows how many cards strengthen the unit.</summary>
    public required WorldText BuffCountLabel { get; init; }

    public required WorldSkeleton LevelUpAnimation { get; init; }

    public required WorldSkeleton MergeAnimation { get; init; }

    public float BuffCountSizeBase { get; init; } = 28f;

    public float BuffCountSizeByCount { get; init; } = 2f;

    public Rgba OpponentBuffColor { get; init; } = new(0xff, 0xf3, 0xdc);

    public Rgba TeamBuffColor { get; init; } = new(0x8f, 0xdb, 0xff);

    /// <summary>Moves the unit forward in the drawing order, by 20 times this value.</summary>
    public int AdditionalSortingGroup { get; init; }

    /// <summary>
    /// Whether the unit is on the field, dying or leaving. Once it is dying or leaving, requests for other animations
    /// are ignored.
    /// </summary>
    public Presence State { get; private set; }

    /// <summary>The fight's unit; null if the view doesn't belong to a fight.</summary>
    public BattleUnit? Unit { get; private set; }

    public int UniqId { get; set; } = -1;

    public Cards? Card { get; private set; }

    public bool IsOpponent { get; set; }

    public bool IsMovable { get; private set; } = true;

    public int MergeLevel { get; private set; }

    public int BuffCount { get; private set; } = -1;

    public float BuffFactor { get; private set; } = 1f;

    /// <summary>The skeleton that is shown now: the front, the back or the ghost.</summary>
    public Skeleton? Renderer { get; private set; }

    /// <summary>The skeleton that plays the animations; null while the ghost is shown.</summary>
    public Skeleton? MainAnimation
    {
        get => _animations.Main;
        private set => _animations.Main = value;
    }

    /// <summary>
    /// Whether the unit makes no sounds, because it belongs to a <see cref="FightFilm"/>, the silent fight in a card's
    /// window.
    /// </summary>
    public bool IsSilent => _services.IsSilent;

    /// <summary>Height from the ground to the top of the head, in world units before scaling.</summary>
    public float Height { get; private set; }

    /// <summary>
    /// Factor by which units are drawn larger on this field. Their distance from the viewer also changes their size.
    /// </summary>
    public Vector2 MaxScale { get; private set; } = Vector2.One;

    /// <summary>Drawing order of the figure. The bars and effects of the unit are a little above it.</summary>
    public int ShownOrder { get; private set; }

    /// <summary>Called once, when the pool creates the view.</summary>
    public void Construct(UnitViewServices services)
    {
        _services = services;
        _motion = new UnitMotion(Body);
        HpBar.HpInCell = services.HpInCell;
    }

    /// <summary>Prepares the view for a unit with this card. The view may have shown other units before.</summary>
    public void Init(Cards card, BattleUnit? unit = null)
    {
        Card = card;
        Unit = unit;
        State = Presence.Standing;
        _isReleased = false;
        Aside = Vector2.Zero;
        Side = 0f;
        CrowdSize = 1f;
        _hidesBuffCount = false;
        IsDigging = false;
        ResetComing();
        ResetMotion();
        ResetDanger();
        MaxScale = new Vector2(_services.Battleground.FieldScale);
        _order = int.MinValue;
        _animations.Clear();
        _lastAppliedSequence = "";
        Front.Clear();
        Back.Clear();
        Front.Node.ActiveSelf = Back.Node.ActiveSelf = Ghost.Node.ActiveSelf = false;
        MergeAnimation.Node.ActiveSelf = LevelUpAnimation.Node.ActiveSelf = false;
        BuffCountLabel.Node.ActiveSelf = false;
        MainAnimation = null;
        Renderer = null;
        HpBar.Reset();
        ResetBar();
        HpBar.Node.ActiveSelf = !card.ViewOptions.HideHp;
        IsMovable = true;
        ResetEffects();
    }

    /// <param name="subunitsCount">Number of figures that are left; a negative number means all.</param>
    public void ShowFace(Face face, int subunitsCount = -1)
    {
        var (animation, isLoop) = (MainAnimation?.Animation, MainAnimation?.IsLooping ?? true);
        MainAnimation?.Clear();
        Front.Node.ActiveSelf = face == Face.Front;
        Back.Node.ActiveSelf = face == Face.Back;
        Ghost.Node.ActiveSelf = false;
        HpBar.Fill = face == Face.Back ? HpBarGreen : HpBarRed;
        Ring.Sprite = face == Face.Back ? RingOwn : RingFoe;
        SetFaint(false);
        var shown = face switch
        {
            Face.Front => Front,
            Face.Back => Back,
            _ => throw new ArgumentOutOfRangeException(nameof(face), $"Face is unsupported: {face}"),
        };
        shown.RimColor = face == Face.Back ? RimOwn : RimFoe;
        MainAnimation = Renderer = shown;
        ShowMaterial();
        _animations.Forget();
        if (animation != null)
        {
            shown.Play(animation, isLoop);
        }

        var count = subunitsCount < 0 ? Card!.SubunitsNumber : subunitsCount;
        if (Card!.SubunitsNumber > 1 && count > 0)
        {
            LoadSubunitAnimations(count);
        }

        PlaceBar();
    }

    /// <summary>Called when the fight has set or changed the unit's side.</summary>
    public void ShowSide()
    {
        IsOpponent = Unit!.Team != (_services.Battleground.IsInverted ? Team.Red : Team.Blue);
        ShowFace(IsOpponent ? Face.Front : Face.Back, Unit.AliveSubunits);
        if (Unit.Team == Team.Mob)
        {
            ShowMob();
        }

        SetBuffCount(BuffCount);
    }

    public void ShowGhost()
    {
        Front.Node.ActiveSelf = Back.Node.ActiveSelf = false;
        Ghost.Node.ActiveSelf = true;
        HpBar.Node.ActiveSelf = false;
        BuffCountLabel.Node.ActiveSelf = Sun.Node.ActiveSelf = false;
        MainAnimation = null;
        Renderer = Ghost;
        // The view may have shown one of the player's own units before.
        Ring.Sprite = RingFoe;
        _animations.Forget();
        SetFaint(true);
        Ghost.Opacity = 0.75f;
        Ghost.FillColor = new(0xff, 0x9a, 0x7a);
        Ghost.FillPhase = 0.25f;
        Ghost.Play(IdleAnimationName, loop: true);
    }

    public void ShowMob()
    {
        HpBar.Fill = HpBarMob;
        Front.RimColor = RimMob;
        Renderer = Front;
    }

    /// <summary>Shows the skeletons for this number of figures.</summary>
    public void LoadSubunitAnimations(int aliveSubunits)
    {
        var data = Card!.SubunitsAnimations.Find(animation => animation.SubunitsCount == aliveSubunits);
        if (data == null)
        {
            Runtime.Log.Error($"#{BattleUnit.MakeCode(Card.TechnicalName, UniqId)}# Incorrect SubunitAnimationData");
            return;
        }

        Front.Data = Stage.Skeletons.Get(SkeletonPath(data.FrontAnimation));
        Back.Data = Stage.Skeletons.Get(SkeletonPath(data.BackAnimation));

        static string SkeletonPath(string path) => path.EndsWith(".json", StringComparison.Ordinal) ? path : path + ".skel.json";
    }

    public void SetMaxHp(int value) => HpBar.SetMaxHp(value);

    public void SetHp(int value) => HpBar.SetHp(value);

    public void SetBuffCount(int count)
    {
        BuffCount = count;
        BuffCountLabel.Node.ActiveSelf = count > 0 && !_hidesBuffCount;
        BuffCountLabel.Number = count;
        BuffCountLabel.FontSize = BuffCountSizeBase + (BuffCountSizeByCount * count);
        BuffCountLabel.Color = IsOpponent ? OpponentBuffColor : TeamBuffColor;
    }

    /// <summary>Hides the number of cards that strengthen the unit. Fights don't show this number.</summary>
    public void HideBuffCount()
    {
        _hidesBuffCount = true;
        BuffCountLabel.Node.ActiveSelf = false;
    }

    public void SetBuffFactor(float factor) => BuffFactor = factor;

    public void SetMergeLevel(int level) => MergeLevel = level;

    /// <summary>Sets the drawing order; a higher order is in front. The card's options can shift it.</summary>
    public void SetSortingOrder(int order)
    {
        if (order == _order)
        {
            return;
        }

        _order = order;
        order += Card!.ViewOptions.SortingType switch
        {
            SortingTypesE.Top => 2500,
            SortingTypesE.Bottom => -5000,
            _ => 0,
        };
        order = int.Clamp(order, LowestOrder, HighestOrder) + (AdditionalSortingGroup * AdditionalSortingGroupOrder);
        ShownOrder = order = int.Clamp(order, LowestOrder, HighestOrder);
        Set(Front, order);
        Set(Back, order);
        Set(Ghost, order);
        Set(MergeAnimation, order + AdditionalMergeOrder);
        Set(LevelUpAnimation, order + AdditionalMergeOrder);
        PlaceBarInOrder();
        foreach (var fx in FxInstances)
        {
            SetFxOrder(fx);
        }

        static void Set(Renderer renderer, int order)
        {
            renderer.Layer = SortingLayer.Units;
            renderer.Order = order;
        }
    }

    /// <summary>
    /// Ends the unit's lasting effects and resets its colours, scale, animation speed and movements. Effects with a
    /// time limit play to their end. The view stays on the field.
    /// </summary>
    public void PreRelease()
    {
        ClearFx();
        ResetEffects();
        ResetMotion();
        SetAnimationSpeed(1f);
    }

    /// <summary>Returns the view to the pool. If the unit is fading out, this happens when it is invisible.</summary>
    public void Release()
    {
        Unit = null;
        UniqId = -1;
        _isReleased = _change == Change.Leave;
        if (!_isReleased)
        {
            PreRelease();
            Node.ActiveSelf = false;
        }
    }

    /// <summary>
    /// Sets whether the ring is faint and the number lies on it, below all units. Ghosts look like that, so that they
    /// don't distract from the player's own units.
    /// </summary>
    /// <remarks>
    /// The numbers of all other units are drawn above the units. So they stay readable in a crowd and can be drawn in
    /// one go.
    /// </remarks>
    private void SetFaint(bool isFaint)
    {
        Ring.Opacity = isFaint ? 0.8f : 1f;
        (BuffCountLabel.Layer, BuffCountLabel.Order) = isFaint ? (SortingLayer.CellsSelf, 110) : (SortingLayer.Effects, 500);
    }

    /// <summary>Called in each displayed frame.</summary>
    public void Update()
    {
        if (Unit == null)
        {
            _animations.Tick();
        }

        AdvanceComing(Stage.Loop.Clock.Delta);
        AdvanceMotion(Stage.Loop.Clock.Delta);
        AdvanceBar(Stage.Loop.Clock.Delta);
        AdvanceEffects(Stage.Loop.Clock.Delta);
    }
}
