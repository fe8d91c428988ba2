/*
 * Tests small scene helpers (tags, flags, tweens, masks and debug lines) on a stage without a
 * window, where time moves only when a test steps the loop.
 */
using System.Numerics;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Scene;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;

namespace Kesh.Client.Tests.Foundation;

public sealed class SceneUtilsTests : SceneTest
{
    [Fact]
    public void Child_nodes_can_be_found_by_their_tag_and_destroyed()
    {
        var root = Stage.Root.AddChild("Root");
        var card = root.AddChild("Card");
        var icon = card.AddChild("Icon");
        card.Tag = icon.Tag = "x";
        card.ActiveSelf = false;

        Assert.EndsWith("/Root/Card/Icon", icon.GetScenePath());
        Assert.Equal([card, icon], root.FindChildrenByTag("x"));
        // The icon is still found under its inactive card, so the filter looks at a node's own
        // switch and not at its parents'.
        Assert.Equal([icon], root.FindChildrenByTag("x", includeInactive: false));

        root.AddChild("Other");
        root.DestroyAllChildAtRuntime();
        // On a stage, the children stay until the next frame. A node outside the stage, like the
        // one below, is emptied at once.
        Assert.Equal(2, root.Children.Count);
        Loop.Step(0.1);
        Assert.Empty(root.Children);

        var alone = new Node("Alone");
        alone.AddChild("A");
        alone.AddChild("B");
        alone.DestroyAllChildAtRuntime();
        Assert.Empty(alone.Children);
    }

    [Fact]
    public void A_flag_is_set_while_one_of_its_owners_exists()
    {
        var flag = new Flag();
        var owner = new Node("owner", Stage.Root);
        flag.Add(owner);
        flag.Add(owner);
        flag.Toggle(this, true);
        flag.Remove(this);
        // The owner was added twice, yet its single destruction below must clear the flag.
        Assert.True(flag.IsSet);
        owner.DestroyNow();
        Assert.False(flag.IsSet);
    }

    [Fact]
    public void Tweens_from_the_same_builder_have_their_own_end_values()
    {
        var value = 0f;
        var step = TweenBuilder.Create<float>().Getter(() => value).Setter(v => value = v).Duration(1f);
        Tween.Sequence().Append(step.EndValue(10f).Build()).Append(step.EndValue(5f).Build());
        Loop.Step(0.1);
        // Together with the first step this makes 0.1 + 3 * 0.3 = 1 second, the length of the
        // first tween.
        for (var i = 0; i < 3; i++)
        {
            Loop.Step(0.3);
        }

        Assert.Equal(10f, value, 0.1f);
        for (var i = 0; i < 4; i++)
        {
            Loop.Step(0.3);
        }

        Assert.Equal(5f, value);
    }

    [Fact]
    public void A_bar_is_cropped_from_the_right()
    {
        var mask = new RectMask { Insets = new Vector4(1, 2, 3, 4) };
        mask.SetMaskSize(200f, 0.25f);
        // A quarter of 200 stays visible, so the right inset is 200 * (1 - 0.25) = 150. The left
        // and bottom insets are kept, and the last one becomes 0.
        Assert.Equal(new Vector4(1, 2, 150, 0), mask.Insets);
    }

    [Fact]
    public void Debug_lines_are_visible_for_a_while_and_only_where_the_camera_looks()
    {
        var camera = Stage.Root.AddChild("Camera").Add(new Camera { HalfHeight = 5f });
        var lines = Stage.Root.AddChild("Lines").Add(new DebugLines());
        Assert.False(lines.IsVisibleFrom(camera));

        lines.DrawDebugBox(new Vector2(1f, 1f), 0.5f, Rgba.White, duration: 1f);
        Assert.True(lines.IsVisibleFrom(camera));
        Assert.False(lines.IsVisibleFrom(null));
        camera.Node.LocalPosition = new Vector2(100f, 0f);
        Assert.False(lines.IsVisibleFrom(camera));

        lines.DrawPillar(Vector2.Zero);
        Loop.Step(0.5);
        // The box lasts 1 second. It is still alive at 0.5 seconds and gone at 1.1.
        Assert.Equal(4, Stage.DrawList.QuadCount);
        Loop.Step(0.6);
        Assert.Equal(0, Stage.DrawList.QuadCount);
    }
}
