using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.View;

/// <summary>
/// The scenery around the field in a wide window: a picture that is repeated on all sides, moving figures, and leaves
/// in the window's corners. All of it is drawn behind cells and units.
/// </summary>
public sealed class SurroundingsView : Component, IUpdated
{
    /// <summary>World units in one drawing unit.</summary>
    private const float Unit = 0.01f;

    /// <summary>
    /// Half of the visible height at which the leaves have their original size, in world units. At other heights, they
    /// are scaled to keep their size in the window.
    /// </summary>
    private const float UsualHalfHeight = 6.2f;

    /// <summary>Half the width of the field for which the cloth's shadow is drawn, in world units.</summary>
    private const float ShadowedHalfField = 5.54f;

    private readonly List<(Node Node, Vector2 Size, bool IsRight, bool IsHigh)> _leaves = [];
    private Node _shadow = null!;
    private WorldSkeleton _life = null!;
    private WorldSkeleton _lamps = null!;
    private WorldSkeleton _ownCrowd = null!;
    private WorldSkeleton _foeCrowd = null!;

    public void Construct(BattlegroundSkin skin)
    {
        var art = Stage.Art;
        new Node("Scene", Node).Add(new MeadowView { Sprite = skin.Scene(art), Side = null, Layer = SortingLayer.Default, Order = -10 });
        _shadow = new Node("Shadow", Node);
        _shadow.Add(new SpriteRenderer { Sprite = skin.ClothShadow(art), Layer = SortingLayer.Default, Order = -10 });
        _lamps = Show("lamps", -8);
        _life = Show("life", -7);
        _foeCrowd = Show("crowd-foe", -6);
        _ownCrowd = Show("crowd-own", -5);
        AddLeaves(skin.NearLow(art), isRight: false, isHigh: false);
        AddLeaves(skin.NearLow(art), isRight: true, isHigh: false);
        // The other upper corner has no leaves, because the buttons are there.
        AddLeaves(skin.NearHigh(art), isRight: false, isHigh: true);

        WorldSkeleton Show(string name, int order) => new Node(name, Node).Add(new WorldSkeleton
        {
            Data = Stage.Skeletons.Get(skin.Figures(name)), StartingAnimation = "idle", Layer = SortingLayer.Default, Order = order,
        });
    }

    /// <summary>Lets spectators cheer, because their side has hit a castle.</summary>
    /// <param name="isOwn">
    /// Whether the spectators on the player's half cheer; otherwise those on the opponent's half do.
    /// </param>
    public void Cheer(bool isOwn)
    {
        var crowd = isOwn ? _ownCrowd : _foeCrowd;
        if (crowd.IsLooping)
        {
            crowd.Play("cheer", loop: false);
        }
    }

    /// <summary>Makes the lamps flicker, because a piece of a falling castle has hit the ground.</summary>
    public void Flicker() => _lamps.PlayOver("flicker");

    /// <summary>
    /// Lets the pot or kettle in the scene boil over for a moment. To keep it boiling, call this in every frame.
    /// </summary>
    public void BoilOver() => _life.PlayOver("boil");

    public void Update()
    {
        Calm(_ownCrowd);
        Calm(_foeCrowd);

        static void Calm(WorldSkeleton crowd)
        {
            if (crowd.IsComplete)
            {
                crowd.Play("idle", loop: true);
            }
        }
    }

    /// <summary>
    /// Adapts the shadow of the cloth to the field's width. Also puts the leaves into the window's corners, but only as
    /// far as there is room beside the field.
    /// </summary>
    /// <param name="halfField">Half the width of the cloth that lies under the field's cells, in world units.</param>
    public void Fit(Camera camera, float halfField)
    {
        _shadow.LocalScale = new Vector2(Unit * halfField / ShadowedHalfField, Unit);
        var middle = Node.WorldPosition.X;
        var (low, high) = (camera.ScreenToWorld(Vector2.Zero), camera.ScreenToWorld(Stage.Size));
        var scale = Unit * camera.HalfHeight / UsualHalfHeight;
        foreach (var (node, size, isRight, isHigh) in _leaves)
        {
            var room = isRight ? high.X - middle - halfField : middle - halfField - low.X;
            var hidden = MathF.Max(0f, (size.X * scale) - room);
            node.LocalPosition = new Vector2(isRight ? high.X + hidden : low.X - hidden, isHigh ? high.Y : low.Y) - Node.WorldPosition;
            node.LocalScale = new Vector2(isRight ? -scale : scale, scale);
        }
    }

    private void AddLeaves(Sprite sprite, bool isRight, bool isHigh)
    {
        var node = new Node("Leaves", Node);
        node.Add(new SpriteRenderer { Sprite = sprite, Layer = SortingLayer.Default, Order = -4 });
        _leaves.Add((node, sprite.Size, isRight, isHigh));
    }
}
