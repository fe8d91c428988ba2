/*
 * Checks where a pose puts the parts of a figure at a given time, as numbers rather than as
 * pixels. Each test builds a SkeletonPose from skeleton data, mostly calls Set with an animation,
 * a time and whether it loops, and then reads Parts, which lists the visible parts in drawing
 * order. The drawings count y downwards and the world counts it upwards, so the expected points
 * have their sign turned.
 */
using System.Numerics;
using Kesh.Engine.Skeletons;

namespace Kesh.Engine.Tests.Skeletons;

public class SkeletonPoseTests
{
    [Fact]
    public void A_figures_origin_is_at_zero_and_a_hundred_pixels_are_one_world_unit()
    {
        // Set isn't called here, so this is the rest pose.
        var pose = new SkeletonPose(SkeletonFiles.Imp);

        Assert.Equal(["legL", "legR", "body", "armL", "head"], Names(pose));
        foreach (var part in pose.Parts)
        {
            AssertNear(Vector2.Zero, Vector2.Transform(new Vector2(100, 190), part.Transform));
            // The point is 50 pixels right of the origin at (100, 190) and 90 above it, which
            // gives (0.5, 0.9).
            AssertNear(new Vector2(0.5f, 0.9f), Vector2.Transform(new Vector2(150, 100), part.Transform));
        }
    }

    [Fact]
    public void Bones_turn_clockwise_around_their_joint_and_carry_their_children()
    {
        var data = Figure("""{ "length": 1, "body": { "turn": "0:90", "move": "0:10,0" }, "arm": { "size": "0:2" } }""");
        var pose = new SkeletonPose(data);
        pose.Set("a", 0, false);

        // The body turns clockwise by a quarter and moves 10 to the right. Its top, which was 20 above the joint, is
        // now 20 to the right of the joint.
        AssertNear(new Vector2(0.3f, 0.5f), Vector2.Transform(new Vector2(0, -70), Part(pose, "body").Transform));
        // The arm's joint is at the top of the body. The arm is drawn at twice its size, so its end is twice as far
        // away.
        AssertNear(new Vector2(0.3f + 0.2f, 0.5f), Vector2.Transform(new Vector2(0, -80), Part(pose, "arm").Transform));
    }

    [Fact]
    public void Animation_keys_change_the_order_visibility_and_opacity_of_parts()
    {
        var pose = new SkeletonPose(SkeletonFiles.Imp);

        pose.Set("atack", 0.4, false);
        Assert.Equal(["legL", "legR", "body", "head", "armL"], Names(pose));
        pose.Set("atack", 0.7, false);
        Assert.Equal(["legL", "legR", "body", "armL", "head"], Names(pose));

        pose.Set("idle", 1.2 + 0.95, true);
        Assert.Equal("blink", Names(pose)[^1]);
        pose.Set("idle", 1.05, true);
        Assert.DoesNotContain("blink", Names(pose));

        // The root bone fades, and with it all parts, because they are attached to it.
        pose.Set("die", 0.25, false);
        Assert.All(pose.Parts.ToArray(), p => Assert.Equal(0.5f, p.Alpha, 3));
        pose.Set("die", 9, false);
        Assert.Empty(pose.Parts.ToArray());
    }

    [Fact]
    public void Each_figure_of_a_group_plays_the_animation_with_its_own_delay_and_place()
    {
        var data = SkeletonFiles.Imps;
        var alone = new SkeletonPose(SkeletonFiles.Imp);
        var group = new SkeletonPose(data);
        // The second figure starts 0.2 seconds late, so at 0.5 it must look like a lone figure at
        // 0.3.
        group.Set("atack", 0.5, false);
        alone.Set("atack", 0.3, false);

        Assert.Equal(1f, data.GetDuration("atack"), 4);
        var late = group.Parts.ToArray().Where(p => p.Figure == 1).ToArray();
        Assert.Equal(alone.Parts.Length, late.Length);
        var hand = new Vector2(60, 160);
        for (var i = 0; i < late.Length; i++)
        {
            // The second figure is drawn at 0.8 of its size and then shifted in world units.
            // Scaling must come first, or the shift would shrink too.
            var expected = (Vector2.Transform(hand, alone.Parts[i].Transform) * 0.8f) + new Vector2(0.5f, -0.2f);
            AssertNear(expected, Vector2.Transform(hand, late[i].Transform));
        }
    }

    /// <summary>
    /// The arm is declared before the body that it hangs from, so the order of the bones in the
    /// file must not matter. Both joints are given in the coordinates of the drawing, not relative
    /// to the parent.
    /// </summary>
    private static SkeletonData Figure(string animation) => SkeletonFiles.Read("f.json", ("f.json", $$"""
        {
          "art": "f.svg",
          "bones": { "arm": { "parent": "body", "at": [0, -70] }, "body": { "at": [0, -50] } },
          "parts": ["body", "arm"],
          "animations": { "a": {{animation}} }
        }
        """));

    /// <summary>
    /// Part indexes are looked up in the imp's own rig, so this fits only poses of that figure.
    /// </summary>
    private static string[] Names(SkeletonPose pose) =>
        [.. pose.Parts.ToArray().Select(p => SkeletonFiles.Imp.Figures[0].Rig.Parts[p.Part].Name)];

    /// <summary>
    /// The index follows the part list in Figure, where the body comes first.
    /// </summary>
    private static PosedPart Part(SkeletonPose pose, string name) => pose.Parts[name == "body" ? 0 : 1];

    private static void AssertNear(Vector2 expected, Vector2 actual) =>
        Assert.True(Vector2.Distance(expected, actual) < 1e-4f, $"{actual} should be {expected}");
}
