/*
 * Stages a fight as one script that checks itself. The constructor builds the scene and links the
 * hen's animation events to the hits, and the script then walks the hen to the frog, attacks three
 * times and shows a banner. Hits are counted by the events and not by the script, so the final
 * count proves that the animations really sent them. The waits are matched to the lengths of the
 * clips.
 */
using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Particles;
using Kesh.Engine.Skeletons;
using Kesh.Engine.StateMachines;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;

namespace Kesh.Engine.Demos;

/// <summary>
/// Shows a small fight between two units, with skeletons, tweens, a state machine, particles and sounds.
/// </summary>
public sealed class MotionDemo
{
    /// <summary>
    /// The banner grows to full size by 0.35 s, holds it until 1.2 s and is gone at 1.4 s. The end
    /// of the clip leads back to Hidden.
    /// </summary>
    private const string Banner = """
        {
          "states": {
            "Hidden": {},
            "Shown": { "clip": {
              "tracks": { "": { "scale": "0:0~back 0.35:1 1.2:1~in 1.4:0", "rotation": "0:-20~back 0.4:0" } },
              "events": "0.35:thud" }, "next": { "Hidden": "end" } }
          }
        }
        """;

    private static readonly ParticleRecipe Sparks = ParticleRecipe.Parse("""
        {
          "burst": 14, "length": 0.1, "life": [0.2, 0.5], "speed": [150, 420], "angle": [0, 360], "drag": 4,
          "size": [10, 26], "turn": [0, 90], "colors": ["#fff2b0", "#ffc83c", "#ff7a3c"], "grow": "0:1 1:0"
        }
        """);

    private readonly Stage _stage;
    private readonly WorldSkeleton _hen;
    private readonly WorldSkeleton _frog;
    private readonly Animator _banner;
    /// <summary>
    /// Raised only by the hen's "hit" event. Each attack must send it exactly once.
    /// </summary>
    private int _hits;

    private MotionDemo(Stage stage)
    {
        _stage = stage;
        new Node("Camera", stage.Root).Add(new Camera { HalfHeight = 5f });
        _hen = AddFighter("hen", -2f);
        _frog = AddFighter("frog", 2f);
        _hen.Event += name =>
        {
            if (name == "hit")
            {
                Hit();
            }
        };
        // Starts at scale zero, so nothing shows before the trigger. The disc is a child and
        // therefore grows and turns with it.
        _banner = new Node("Banner", stage.Root) { LocalPosition = new Vector2(0, 3), LocalScale = Vector2.Zero }
            .Add(new Animator(StateMachine.Parse(Banner)));
        new Node("Disc", _banner.Node) { LocalScale = new Vector2(0.04f) }
            .Add(new SpriteRenderer { Sprite = DemoArt.Disc, Color = DemoArt.Gold });
    }

    /// <summary>
    /// Each play gets a new instance, so the hit count starts at zero.
    /// </summary>
    public static Demo Demo { get; } = new("motion", async hand => await new MotionDemo(hand.Stage).Fight(hand));

    private async Task Fight(ScriptedHand hand)
    {
        Demo.Expect(_hen.HasAnimation("walk") && _frog.HasAnimation("idle"), "fighters that can move");
        _frog.Play("idle", loop: true);
        _hen.Play("walk", loop: true);
        var node = _hen.Node;
        // Linear, so that the hen keeps an even pace while its walk animation loops: 2.6 units in
        // 1.5 s.
        await Tween.To(() => node.LocalPosition, v => node.LocalPosition = v, new Vector2(0.6f, 0f), 1.5f)
            .SetEase(Ease.Linear).SetTarget(node).Finished;
        Demo.Expect(node.LocalPosition == new Vector2(0.6f, 0f), "a hen that arrived");

        for (var i = 0; i < 3; i++)
        {
            _hen.Play("atack", loop: false);
            // The extra 0.05 s lets the animation pass its end before the check, whatever the
            // length of a frame.
            await hand.Wait(_hen.GetDuration("atack") + 0.05);
            Demo.Expect(!_hen.IsPlaying, "an attack that ended");
        }

        Demo.Expect(_hits == 3, "three hits");
        _hen.Play("idle", loop: true);
        _frog.Play("death", loop: false);
        _stage.Audio.Play("battle/death");
        _banner.SetTrigger("Shown");
        // 0.6 s lies between 0.35 s and 1.2 s, while the banner holds its full size. One second
        // later, at 1.6 s, its clip is over, and the frog's death must be too.
        await hand.Wait(0.6);
        Demo.Expect(_banner.Node.LocalScale == Vector2.One, "a banner at its full size");
        await hand.Wait(1);
        Demo.Expect(_banner.State == "Hidden" && !_frog.IsPlaying, "an end");
    }

    private WorldSkeleton AddFighter(string name, float x)
    {
        var node = new Node(name, _stage.Root) { LocalPosition = new Vector2(x, 0f) };
        return node.Add(new WorldSkeleton { Data = _stage.Skeletons.Get($"units/{name}/front.skel.json") });
    }

    private void Hit()
    {
        _hits++;
        _stage.Audio.Play("battle/hit");
        // Placed on the side of the frog that faces the hen.
        var sparks = new Node("Sparks", _stage.Root) { LocalPosition = _frog.Node.LocalPosition + new Vector2(-0.3f, 0.7f) };
        sparks.Add(new ParticleSystem(Sparks));
        _frog.Play("hurt", loop: false);
        _frog.FillColor = Rgba.White;
        // The white flash fades within 0.25 s. The sparks are destroyed after 0.75 s in all, later
        // than the longest particle life of 0.5 s, so none vanishes early.
        Tween.Sequence()
            .Append(Tween.To(() => 0.8f, v => _frog.FillPhase = v, 0f, 0.25f))
            .AppendInterval(0.5f)
            .AppendCallback(sparks.Destroy);
    }
}
