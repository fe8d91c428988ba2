using System.Numerics;
using Kesh.Engine.Clips;
using Kesh.Engine.Drawing;
using Kesh.Engine.Scenes;
using Kesh.Engine.StateMachines;
using Kesh.Engine.Tree;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Shows during the preparation how many units strengthen a cell. The number is beside the feet of the cell's unit; on
/// an empty cell, it lies on the ground beside an arrow. While the player holds another unit that would strengthen the
/// cell too, the number pulses. When the unit is dropped, the number grows for a moment.
/// </summary>
public sealed class BuffIndicatorView : Component, IClipListener
{
    private const string LevelUpPrepare = "LevelUpPrepare";
    private const string LevelUp = "LevelUp";

    private const float NumberSize = 0.45f;
    private const float ArrowSize = 0.01f;

    /// <summary>Opacity of arrows and their numbers while the player holds no unit.</summary>
    private const float CalmOpacity = 0.8f;

    /// <summary>Size of arrows and their numbers while the player holds a unit.</summary>
    private const float HeldSize = 1.2f;

    /// <summary>Distance of an arrow from the middle of its cell to the left, as a share of the cell's width.</summary>
    private const float Aside = 0.33f;

    /// <summary>
    /// Distance of a unit's number from the middle of its cell, as a share of the cell's width. There it is between the
    /// columns, so that it doesn't cover the unit behind.
    /// </summary>
    private const float AsideOfUnit = 0.44f;

    private const float AboveFeet = 0.06f;

    /// <summary>Distance from an arrow to its number, in world units.</summary>
    private const float ArrowToNumber = 0.34f;

    private static readonly StateMachine Machine = StateMachine.Parse("""
        {
          "values": { "LevelUpPrepare": false, "LevelUp": "trigger" },
          "states": {
            "Idle": { "next": { "Prepare": "LevelUpPrepare" } },
            "Prepare": {
              "clip": { "loop": true, "tracks": { "Number/Label": { "scale": "0:1 0.3:1.12 0.6:1" } } },
              "next": { "Idle": "!LevelUpPrepare" } },
            "LevelUp": {
              "clip": { "tracks": { "Number/Label": { "scale": "0:1~out 0.12:1.5~out 0.3:1" } }, "events": "0.12:Show" },
              "next": { "Idle": "end" } }
          },
          "always": { "LevelUp": "LevelUp" }
        }
        """);

    private bool _isRising;

    public required WorldText BuffCountLabel { get; init; }

    /// <summary>The arrow on an empty cell.</summary>
    public required SpriteRenderer Sprite { get; init; }

    public required Animator Animator { get; init; }

    public Rgba EmptyColor { get; init; } = new(156, 156, 156);

    public Rgba HeroColor { get; init; } = new(64, 191, 255);

    public float BuffCountSizeBase { get; init; } = 70f;

    public float BuffCountSizeByCount { get; init; } = 10f;

    /// <summary>Width of the cell, in world units. Like the next property, set it before the content.</summary>
    public float CellWidth { get; set; } = 1f;

    /// <summary>Whether the player holds a unit and looks for a place for it.</summary>
    public bool IsPlacing { get; set; }

    public Coords Coords { get; private set; }

    public int BuffCount { get; private set; }

    public static Template CreateTemplate(Sprite arrow) => new("Buff indicator", node =>
    {
        var picture = new Node("Arrow", node);
        var number = new Node("Number", node);
        node.Add(new BuffIndicatorView
        {
            Sprite = picture.Add(new SpriteRenderer { Sprite = arrow, Layer = SortingLayer.CellsSelf, Order = 50 }),
            BuffCountLabel = new Node("Label", number).Add(new WorldText { Layer = SortingLayer.Effects }),
            Animator = node.Add(new Animator(Machine)),
        });
    });

    /// <param name="count">Number of units that strengthen the cell.</param>
    /// <param name="hero">Whether there is a unit on the cell.</param>
    /// <param name="highlight">Whether the arrow is shown.</param>
    public void UpdateContent(int count, bool hero, Coords coords, bool highlight)
    {
        BuffCount = count;
        Coords = coords;
        _isRising = false;
        BuffCountLabel.Color = hero ? HeroColor : EmptyColor;
        // On the ground, the heads of the units in the next row cover the number, not the other way round.
        (BuffCountLabel.Layer, BuffCountLabel.Order) = hero ? (SortingLayer.Effects, 0) : (SortingLayer.CellsSelf, 51);
        BuffCountLabel.Opacity = Sprite.Opacity = hero || IsPlacing ? 1f : CalmOpacity;
        ShowCount();
        Sprite.Node.ActiveSelf = highlight;
        Place(hero);
        Animator.SetBool(LevelUpPrepare, false);
    }

    /// <summary>
    /// Called while the player holds a unit that would strengthen the cell. Shows the number without this unit.
    /// </summary>
    public void PrepareAnimation()
    {
        if (!Animator.GetBool(LevelUpPrepare))
        {
            Animator.SetBool(LevelUpPrepare, true);
            BuffCountLabel.Number = BuffCount - 1;
        }
    }

    /// <summary>Called when the player has dropped the unit. During the animation, the number increases by 1.</summary>
    public void FinishPrepareAnimation()
    {
        BuffCountLabel.Number = BuffCount - 1;
        _isRising = true;
        Animator.SetTrigger(LevelUp);
    }

    void IClipListener.OnClipEvent(string name, string parameter)
    {
        if (_isRising)
        {
            _isRising = false;
            ShowCount();
        }
    }

    private void Place(bool isBesideUnit)
    {
        var size = !isBesideUnit && IsPlacing ? HeldSize : 1f;
        var (arrow, number) = (Sprite.Node, BuffCountLabel.Node.Parent!);
        arrow.LocalPosition = new Vector2(-(isBesideUnit ? AsideOfUnit : Aside) * CellWidth, AboveFeet);
        number.LocalPosition = arrow.LocalPosition + new Vector2(isBesideUnit ? 0f : ArrowToNumber * size, 0f);
        arrow.LocalScale = new Vector2(ArrowSize * size);
        number.LocalScale = new Vector2(NumberSize * size);
    }

    private void ShowCount()
    {
        BuffCountLabel.Number = BuffCount;
        BuffCountLabel.FontSize = BuffCountSizeBase + (BuffCountSizeByCount * BuffCount);
    }
}
