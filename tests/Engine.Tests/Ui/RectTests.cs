/*
 * Checks how rectangles get their size and place from their parent's, and how a canvas maps them
 * to the window or to a camera's view. The first tests need no stage, as a rectangle follows its
 * parent as soon as the parent changes. The canvas tests build a frame loop and a stage, and run a
 * frame with Step where a new window size or a moved camera must take effect.
 */
using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Engine.Tests.Ui;

public class RectTests
{
    [Fact]
    public void A_rectangle_follows_its_parent_by_its_anchors()
    {
        var parent = UiRect.Create("parent");
        // With its pivot at the bottom left, the parent's lower left corner stays at the world's
        // origin when it grows, so the world boxes below can be read as distances from that
        // corner.
        parent.Size = new Vector2(400, 200);
        parent.Pivot = At.BottomLeft;
        // The margins are left, bottom, right and top: 400 - 10 - 30 = 360 wide and 200 - 20 - 40
        // = 140 high.
        var child = UiRect.Create("child", parent.Node).Stretch(10, 20, 30, 40);
        var resized = 0;
        child.SizeChanged += () => resized++;
        Assert.Equal(new Vector2(360, 140), child.Size);
        Assert.Equal((10f, 20f, 30f, 40f), (child.Left, child.Bottom, child.Right, child.Top));
        parent.Size = new Vector2(500, 300);
        Assert.Equal(new Vector2(460, 240), child.Size);
        Assert.Equal(1, resized);
        Assert.Equal(new Vector2(10, 20), child.WorldBox.Min);

        // Only the upper edge moves: the height becomes 300 - 20 - 0 = 280, and the lower left
        // corner stays.
        child.Top = 0;
        Assert.Equal(new Vector2(460, 280), child.Size);
        Assert.Equal(new Vector2(10, 20), child.WorldBox.Min);
        Assert.Equal(0, child.OffsetMax.Y);

        // The offset runs from the parent's upper right corner to the child's own: 500 - 5 - 50 =
        // 445 and 300 - 5 - 50 = 245.
        var corner = UiRect.Create("corner", parent.Node).Place(At.TopRight, new Vector2(50, 50), new Vector2(-5, -5));
        Assert.Equal(new Vector2(445, 245), corner.WorldBox.Min);
        // Moving the node changes the anchored position too, from -5 to -2, and the next resize
        // keeps it: 600 - 2 - 50 = 548.
        corner.Node.LocalPosition += new Vector2(3, 0);
        Assert.Equal(new Vector2(-2, -5), corner.AnchoredPosition);
        parent.Size = new Vector2(600, 300);
        Assert.Equal(new Vector2(548, 245), corner.WorldBox.Min);
    }

    [Fact]
    public void A_rectangle_keeps_its_place_in_the_world_or_its_anchored_position_under_a_new_parent()
    {
        var left = UiRect.Create("left");
        var right = UiRect.Create("right").Place(At.BottomLeft, new Vector2(300, 300));
        right.Node.LocalPosition = new Vector2(1000, 0);
        var child = UiRect.Create("child", left.Node).Place(At.TopLeft, new Vector2(10, 10), new Vector2(4, -4));
        var before = child.WorldBox;
        // By default the world box is kept, so the anchored position changes and has to be set
        // again before the move back, which keeps that instead.
        child.Node.SetParent(right.Node);
        Assert.Equal(before, child.WorldBox);
        child.AnchoredPosition = new Vector2(4, -4);
        child.Node.SetParent(left.Node, keepWorldPlace: false);
        Assert.Equal(before, child.WorldBox);
    }

    /// <summary>
    /// The scale is the smaller of width / 750 and height / 1334, and the canvas measures the
    /// window divided by it. A window of 1500 x 1334 gives min(2, 1) = 1, so the canvas becomes
    /// wider instead of larger.
    /// </summary>
    [Theory]
    [InlineData(750, 1334, 750, 1334, 1f)]
    [InlineData(375, 667, 750, 1334, 0.5f)]
    [InlineData(1500, 1334, 1500, 1334, 1f)]
    [InlineData(750, 2668, 750, 2668, 1f)]
    [InlineData(1, 1, 1334, 1334, 1 / 1334f)]
    public void An_overlay_canvas_fills_any_window_and_counts_in_pixels(int width, int height, float x, float y, float scale)
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 100, 100);
        var canvas = UiRect.Create("canvas", stage.Root).Node.Add(new Canvas());
        stage.Size = new Vector2(width, height);
        loop.Step(0.1);
        Assert.Equal(scale, canvas.ScaleFactor, 5);
        Assert.Equal(x, canvas.Node.Rect!.Size.X, 1);
        Assert.Equal(y, canvas.Node.Rect!.Size.Y, 1);
        Assert.Equal(width, canvas.Node.Rect!.WorldBox.Max.X, 2);
        Assert.Equal(0, canvas.Node.Rect!.WorldBox.Min.Y, 2);
    }

    [Fact]
    public void A_canvas_can_switch_between_the_overlay_and_a_cameras_world()
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 750, 1334);
        // The camera sees 2 * 6.67 = 13.34 units over 1334 pixels, so a pixel is 0.01 units and
        // the button of 75 pixels is 0.75 units wide.
        var camera = new Node("camera", stage.Root) { LocalPosition = new Vector2(100, 50) }.Add(new Camera { HalfHeight = 6.67f });
        var canvas = UiRect.Create("canvas", stage.Root).Node.Add(new Canvas());
        var button = UiRect.Create("b", canvas.Node).Place(At.BottomLeft, new Vector2(75, 75));
        Assert.Equal(new Vector2(75, 75), button.WorldBox.Max);
        canvas.Camera = camera;
        (canvas.Layer, canvas.Order) = (SortingLayer.Units, 5000);
        AssertOnScreen();
        camera.Node.LocalPosition += new Vector2(7, 0);
        loop.Step(0.1);
        AssertOnScreen();
        canvas.Camera = null;
        Assert.Equal(new Vector2(75, 75), button.WorldBox.Max);

        void AssertOnScreen()
        {
            Assert.Equal(0.75f, button.WorldBox.Size.X, 4);
            var pixels = canvas.WorldToScreen(button.WorldBox.Max);
            Assert.Equal(75, pixels.X, 2);
            Assert.Equal(75, pixels.Y, 2);
        }
    }

    [Fact]
    public void A_safe_area_keeps_clear_of_the_screens_unsafe_edges()
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 750, 1334);
        var canvas = UiRect.Create("canvas", stage.Root).Node.Add(new Canvas());
        var safe = UiRect.Create("safe", canvas.Node).Node.Add(new SafeArea());
        // The insets are left, bottom, right and top, so the upper edge is at 1334 - 100 = 1234.
        stage.SafeInsets = new Vector4(0, 34, 0, 100);
        Assert.Equal(34, safe.Node.Rect!.WorldBox.Min.Y, 2);
        Assert.Equal(1234, safe.Node.Rect!.WorldBox.Max.Y, 2);
    }
}
