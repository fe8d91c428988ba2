using System.Numerics;
using Kesh.Client.Battle.View.Shows;
using Kesh.Client.Foundation.Pools;
using Kesh.Engine.Drawing;
using Kesh.Engine.Scenes;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Templates of the units, effects and bullets on the battlefield, by their paths in the content and the settings.
/// </summary>
public sealed class BattleTemplates(Stage stage)
{
    private const float ChestHeight = 0.6f;

    /// <summary>Drawing order of areas on the ground: above the cells and below the units' rings.</summary>
    private const int AreaOrder = 60;

    /// <summary>Drawing order of short effects on the ground: above the areas and below the units' rings.</summary>
    public const int GroundFxOrder = AreaOrder + 2;

    /// <summary>
    /// Short effects that appear on the ground, or at a place of their own above it. Other short effects appear at the
    /// height of a unit's chest. Lasting effects aren't listed here, because they are always on the ground.
    /// </summary>
    private static readonly HashSet<string> OnGround =
    [
        "battle/fx/teleport", "battle/fx/appear-own", "battle/fx/appear-foe", "battle/fx/appear-new", "battle/fx/ping",
        "battle/fx/double",
    ];

    /// <summary>Lasting effects that belong to a unit's head.</summary>
    private static readonly HashSet<string> AtHead =
        ["battle/fx/aura-double", "battle/fx/aura-lunch", "battle/fx/aura-silence", "battle/fx/aura-stun"];

    private readonly Dictionary<string, Template> _units = [];
    private readonly Dictionary<string, Template> _fx = [];
    private readonly Dictionary<string, Template> _bullets = [];
    private readonly Dictionary<string, Template> _areas = [];
    private readonly Dictionary<string, Template> _things = [];

    /// <param name="prefab">Path from the card's record, such as "units/pan".</param>
    public Template Unit(string prefab) =>
        _units.TryGetValue(prefab, out var known) ? known : _units[prefab] = new Template(prefab, BuildUnit);

    /// <summary>Returns the template of an effect, or null if the path is empty.</summary>
    public Template? Fx(string path) =>
        path == "" ? null : _fx.TryGetValue(path, out var known) ? known : _fx[path] = new Template(path, BuildFx);

    public static bool IsAtHead(Template fx) => AtHead.Contains(fx.Name);

    public Template Bullet(string prefab) =>
        _bullets.TryGetValue(prefab, out var known) ? known : _bullets[prefab] = new Template(prefab, BuildBullet);

    /// <summary>Returns the template of an area on the ground, which is an <see cref="AreaView"/>.</summary>
    public Template Area(string path) =>
        _areas.TryGetValue(path, out var known) ? known : _areas[path] = new Template(path, BuildArea);

    /// <summary>Returns the template of a <see cref="ThingView"/> with the drawing of a bullet.</summary>
    public Template Thing(string path) =>
        _things.TryGetValue(path, out var known) ? known : _things[path] = new Template(path, BuildThing);

    private void BuildArea(Node node)
    {
        var data = stage.Skeletons.Get($"{node.Name}.skel.json");
        node.Add(new AreaView
        {
            Skeleton = node.Add(new WorldSkeleton { Data = data, Layer = SortingLayer.CellsSelf, Order = AreaOrder }),
            Fx = node.Add(new FxCacheObserver()), Size = data.Figures[0].Size,
        });
    }

    private void BuildThing(Node node)
    {
        var data = stage.Skeletons.Get($"{node.Name}.skel.json");
        node.Add(new ThingView { Skeleton = node.Add(new WorldSkeleton { Data = data, Layer = SortingLayer.Effects }) });
    }

    private void BuildFx(Node node)
    {
        var data = stage.Skeletons.Get($"{node.Name}.skel.json");
        var isOnGround = data.HasAnimation("idle") || OnGround.Contains(node.Name);
        new Node("Picture", node) { LocalPosition = new Vector2(0f, isOnGround ? 0f : ChestHeight) }
            .Add(new WorldSkeleton { Data = data, Layer = SortingLayer.Effects });
        node.Add(new FxCacheObserver());
    }

    private void BuildBullet(Node node)
    {
        var data = stage.Skeletons.Get($"{node.Name}.skel.json");
        var picture = new Node("Picture", node);
        node.Add(new BulletView { Skeleton = picture.Add(new WorldSkeleton { Data = data, Layer = SortingLayer.Units }) });
    }

    private void BuildUnit(Node node)
    {
        var folder = node.Name;
        var art = stage.Art;
        var body = new Node("Body", node);
        var bar = new Node("HpBar", node) { LocalPosition = new Vector2(0f, 1.62f) };
        node.Add(new UnitView
        {
            Body = body,
            Front = Show(body, "Front", $"{folder}/front.skel.json"),
            Back = Show(body, "Back", $"{folder}/back.skel.json"),
            Ghost = Show(body, "Ghost", $"{folder}/front.skel.json"),
            RingOwn = art.Find("battle/ring-own"),
            RingFoe = art.Find("battle/ring-foe"),
            Ring = new Node("Ring", node) { LocalPosition = new Vector2(0f, 0.02f), LocalScale = new Vector2(0.0085f) }
                .Add(new SpriteRenderer { Layer = SortingLayer.CellsSelf, Order = 100 }),
            Sun = ShowSun(node),
            HpBar = bar.Add(new HpBar
            {
                Back = art.Find("battle/hp-back"), DangerFrame = art.Find("battle/hp-danger"), Heart = art.Find("battle/heart-broken"),
                Width = 108f, Height = 22f, IsHiddenWhenFull = true,
            }),
            HpBarGreen = art.Find("battle/hp-own"),
            HpBarRed = art.Find("battle/hp-foe"),
            HpBarMob = art.Find("battle/hp-mob"),
            BuffCountLabel = new Node("Buffs", node).Add(new WorldText { Glides = true }),
            LevelUpAnimation = Show(node, "LevelUp", "battle/fx/level-up.skel.json"),
            MergeAnimation = Show(node, "Merge", "battle/fx/merge.skel.json"),

            // Cards name a single animation where a sequence is expected, so make each animation a sequence of its own.
            // It is repeated until another one starts.
            AnimationSequences =
            [
                .. stage.Skeletons.Get($"{folder}/front.skel.json").AnimationNames
                    .Select(static name => new UnitAnimationSequence(name, [new UnitAnimationInfo(name, Loop: true)])),
            ],
        });
    }

    private WorldSkeleton ShowSun(Node parent)
    {
        var sun = Show(parent, "Sun", "battle-ground/sun.skel.json");
        (sun.Layer, sun.Order, sun.StartingAnimation) = (SortingLayer.CellsSelf, AreaOrder + 1, "idle");
        return sun;
    }

    private WorldSkeleton Show(Node parent, string name, string path) =>
        new Node(name, parent) { ActiveSelf = false }.Add(new WorldSkeleton { Data = stage.Skeletons.Get(path) });
}
