using System.Numerics;
using Kesh.Engine.Clips;
using Kesh.Engine.Drawing;
using Kesh.Engine.Scenes;
using Kesh.Engine.StateMachines;
using Kesh.Engine.Tree;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Shows during the preparation how many units strengthen a cell. While the player holds another unit that would
/// strengthen it too, the number pulses. When the unit is dropped, the number grows for a moment.
/// </summary>
public sealed class BuffIndicatorView : Component, IClipListener
{
    private const string LevelUpPrepare = "LevelUpPrepare";
    private const string LevelUp = "LevelUp";

    private const float NumberSize = 0.5f;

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

    /// <summary>Place of the number on a cell with a unit. In the middle, the unit would hide it.</summary>
    private static readonly Vector2 BesideHero = new(-0.42f, -0.26f);

    private bool _isRising;

    public required WorldText BuffCountLabel { get; init; }

    /// <summary>Picture that highlights the cell.</summary>
    public required SpriteRenderer Sprite { get; init; }

    public required Animator Animator { get; init; }

    public Rgba EmptyColor { get; init; } = new(156, 156, 156);

    public Rgba HeroColor { get; init; } = new(64, 191, 255);

    public float BuffCountSizeBase { get; init; } = 70f;

    public float BuffCountSizeByCount { get; init; } = 10f;

    public Coords Coords { get; private set; }

    public int BuffCount { get; private set; }

    /// <param name="sprite">Picture behind the number, which highlights the cell.</param>
    public static Template CreateTemplate(Sprite sprite) => new("Buff indicator", node =>
    {
        var glow = new Node("Glow", node) { LocalScale = new Vector2(0.01f) };
        var number = new Node("Number", node) { LocalScale = new Vector2(NumberSize) };
        node.Add(new BuffIndicatorView
        {
            Sprite = glow.Add(new SpriteRenderer { Sprite = sprite, Layer = SortingLayer.CellsSelf, Order = 50 }),
            BuffCountLabel = new Node("Label", number).Add(new WorldText { Layer = SortingLayer.Effects }),
            Animator = node.Add(new Animator(Machine)),
        });
    });

    /// <param name="count">Number of units that strengthen the cell.</param>
    /// <param name="hero">Whether there is a unit on the cell.</param>
    /// <param name="highlight">Whether the picture behind the number is shown.</param>
    public void UpdateContent(int count, bool hero, Coords coords, bool highlight)
    {
        BuffCount = count;
        Coords = coords;
        _isRising = false;
        BuffCountLabel.Color = hero ? HeroColor : EmptyColor;
        BuffCountLabel.Node.Parent!.LocalPosition = hero ? BesideHero : Vector2.Zero;
        ShowCount();
        Sprite.Node.ActiveSelf = highlight;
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

    private void ShowCount()
    {
        BuffCountLabel.Number = BuffCount;
        BuffCountLabel.FontSize = BuffCountSizeBase + (BuffCountSizeByCount * BuffCount);
    }
}
