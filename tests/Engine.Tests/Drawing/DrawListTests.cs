/*
 * Checks in which order a stage draws its pictures, how masks cut them and when a stage is drawn
 * at all. Most tests build a tree, step the loop, which fills the stage's DrawList, and then read
 * the quads back; the tests of masks and missing pictures fill a DrawList directly. Where order
 * matters, a picture's x position serves as its number, which Order reads from the vertices.
 */
using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Engine.Tests.Drawing;

public class DrawListTests
{
    /// <summary>
    /// The pictures share one page, so neighbours in the list can be joined into one item with
    /// several quads.
    /// </summary>
    private static readonly TexturePage Page = new(4, 4);

    [Fact]
    public void Items_are_drawn_by_layer_then_order_then_position_in_the_tree()
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 100, 100);
        Add(1, SortingLayer.Units, 5001);
        Add(2, SortingLayer.Units, -5000);
        Add(3, SortingLayer.CellsSelf, 40000);
        Add(4, SortingLayer.Units, -5000);
        Add(5, SortingLayer.Default, 0);
        loop.Step(0.1);
        // The layer counts first: 3 comes before the Units in spite of its order of 40000. Among
        // the Units -5000 comes before 5001, and 2 and 4, which are equal, keep their order in the
        // tree.
        Assert.Equal([5, 3, 2, 4, 1], Order(stage.DrawList));

        void Add(int x, SortingLayer layer, int order)
        {
            var node = new Node("n", stage.Root) { LocalPosition = new Vector2(x, 0) };
            node.Add(new SpriteRenderer { Sprite = Dot() }).Layer = layer;
            // Layer and order are set after the component has joined the tree, so the sorting has
            // to use the values at the time of the step.
            node.Get<SpriteRenderer>()!.Order = order;
        }
    }

    /// <summary>The group's pictures may use any layers, but no picture from outside is drawn between them.</summary>
    [Fact]
    public void A_sorting_group_keeps_its_pictures_together_at_its_own_place()
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 100, 100);
        Add(1, stage.Root, SortingLayer.Units);
        var group = new Node("group", stage.Root);
        group.Add(new SortingGroup());
        Add(2, group, SortingLayer.Effects);
        Add(3, group, SortingLayer.Default);
        Add(4, group, SortingLayer.Units);
        Add(5, stage.Root, SortingLayer.Default);
        Add(6, stage.Root, SortingLayer.Default);
        loop.Step(0.1);
        // Inside the group the layers give 3, 4, 2. The group as a whole stands in the Default
        // layer at its place in the tree, before 5 and 6, while 1 follows because it is in Units.
        Assert.Equal([3, 4, 2, 5, 6, 1], Order(stage.DrawList));

        static void Add(int x, Node parent, SortingLayer layer) =>
            new Node("n", parent) { LocalPosition = new Vector2(x, 0) }.Add(new SpriteRenderer { Sprite = Dot() }).Layer = layer;
    }

    /// <summary>While it dissolves, the previous frame would otherwise shine through a new panel.</summary>
    [Fact]
    public void The_previous_frame_is_drawn_right_below_the_elements_that_cover_it()
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 100, 100);
        Add(1, stage.Root, SortingLayer.Units);
        Add(2, stage.Root, SortingLayer.Default);
        var covering = new Node("covering", stage.Root);
        covering.Add(new Covering());
        Add(3, covering, SortingLayer.Default);
        var inside = new Node("inside", covering);
        inside.Add(new Covering());
        Add(4, inside, SortingLayer.Default);
        Add(5, stage.Root, SortingLayer.Default);
        loop.Step(0.1);
        Assert.Equal([2, 3, 4, 5, 1], Order(stage.DrawList));
        // The item without quads marks where the previous frame is drawn: above 2 and below 3. The
        // covering node inside the other one adds no second mark, so 3, 4 and 5 stay together in
        // one item.
        Assert.Equal([1, 0, 3, 1], stage.DrawList.Items.ToArray().Select(static item => item.QuadCount));

        static void Add(int x, Node parent, SortingLayer layer) =>
            new Node("n", parent) { LocalPosition = new Vector2(x, 0) }.Add(new SpriteRenderer { Sprite = Dot() }).Layer = layer;
    }

    [Fact]
    public void A_mask_clips_upright_and_rotated_pictures()
    {
        var list = new DrawList();
        var scope = DrawScope.For(Matrix3x2.Identity);
        // The mask reaches from 0 to 10 in both directions, and it applies to what is added with
        // this scope afterwards.
        scope.ClipTo(new Vector4(0, 0, 10, 10));
        list.Add(Page, new Vector2(-5, 2), new Vector2(5, 4), Vector2.Zero, Vector2.One, Matrix3x2.Identity, scope, Rgba.White);
        Assert.Equal(new Vector2(0, 2), list.Vertices[0].Position);
        // The picture goes from -5 to 5, so the mask cuts off its left half. The texture
        // coordinate must move along to 0.5, or the whole picture would be squeezed into the rest.
        Assert.Equal(0.5f, list.Vertices[0].Uv.X);
        list.Add(Page, new Vector2(20, 2), new Vector2(25, 4), Vector2.Zero, Vector2.One, Matrix3x2.Identity, scope, Rgba.White);
        // The second picture lies completely outside the mask and must not leave an empty quad
        // behind.
        Assert.Equal(1, list.QuadCount);
        list.Clear();
        list.Add(
            Page, new Vector2(-5, -5), new Vector2(5, 5), Vector2.Zero, Vector2.One, Matrix3x2.CreateRotation(MathF.PI / 4),
            scope, Rgba.White);
        // Without any quads the loop below would pass without checking anything.
        Assert.True(list.QuadCount > 0);
        foreach (var vertex in list.Vertices)
        {
            // The corners of the turned square reach about 7.07 from the centre, so it crosses the
            // lower edges of the mask but not the upper ones. The small tolerance is for rounding.
            Assert.InRange(vertex.Position.X, -0.001f, 10f);
            Assert.InRange(vertex.Position.Y, -0.001f, 10f);
        }
    }

    [Theory]
    [InlineData(90f, true)]
    [InlineData(110f, false)]
    public void Pictures_that_are_not_loaded_yet_count_as_missing_only_inside_the_window(float x, bool isMissed)
    {
        var list = new DrawList();
        var scope = DrawScope.For(Matrix3x2.Identity);
        list.Add(Page, Vector2.Zero, Vector2.One, Vector2.Zero, Vector2.One, Matrix3x2.Identity, scope, Rgba.White);
        Assert.False(list.LacksPictures(new Vector2(100f)));
        // A sprite without a page is one that is not loaded yet. With a size of 8 it is inside the
        // window of 100 at x = 90, and beyond its edge at 110 wherever its pivot is.
        list.Add(new Sprite { Name = "late", Size = new Vector2(8f) }, Matrix3x2.CreateTranslation(x, 50f), scope, Rgba.White);
        Assert.Equal(isMissed, list.LacksPictures(new Vector2(100f)));
    }

    [Fact]
    public void A_stage_on_which_nothing_changes_is_drawn_once_and_allocates_nothing()
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 100, 100);
        var node = new Node("n", stage.Root);
        node.Add(new SpriteRenderer { Sprite = Dot() });
        loop.Step(0.1);
        loop.Step(0.1);
        Assert.Equal(0, Allocations.OfSteady(() =>
        {
            for (var i = 0; i < 100; i++)
            {
                loop.Step(0.1);
            }
        }));
        // The one drawing is that of the first step; the many steps since then changed nothing and
        // added none.
        Assert.Equal(1, stage.DrawnCount);
        node.LocalPosition = Vector2.One;
        loop.Step(0.1);
        Assert.Equal(2, stage.DrawnCount);
    }

    [Fact]
    public void A_minimised_stage_runs_without_being_drawn_and_shows_its_changes_afterwards()
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 100, 100);
        var node = new Node("n", stage.Root);
        node.Add(new SpriteRenderer { Sprite = Dot() });
        loop.Step(0.1);
        var (time, drawn) = (loop.Clock.Time, stage.DrawnCount);

        stage.IsMinimized = true;
        node.LocalPosition = Vector2.One;
        loop.Step(0.1);
        Assert.Equal((time + 0.1, drawn), (loop.Clock.Time, stage.DrawnCount));
        // The list still has the old position, because it is not rebuilt while the stage is
        // minimised.
        Assert.Equal(Vector2.Zero, stage.DrawList.Vertices[0].Position);

        stage.IsMinimized = false;
        loop.Step(0.1);
        // Nothing has changed since the stage was restored, so the earlier change must have been
        // remembered.
        Assert.Equal(Vector2.One, stage.DrawList.Vertices[0].Position);
    }

    /// <summary>
    /// The size of zero puts all four corners at the node's position, which lets Order read the
    /// node's x from any corner.
    /// </summary>
    private static Sprite Dot() =>
        new() { Name = "dot", Page = Page, UvMin = Vector2.Zero, UvMax = Vector2.One, Size = Vector2.Zero };

    /// <summary>
    /// Returns the numbers of the pictures in the order of drawing. FirstQuad counts quads and each
    /// has four vertices, so quad 3 starts at vertex 12. An item without quads adds nothing.
    /// </summary>
    private static int[] Order(DrawList list)
    {
        var found = new List<int>();
        foreach (var item in list.Items)
        {
            for (var quad = 0; quad < item.QuadCount; quad++)
            {
                found.Add((int)list.Vertices[(item.FirstQuad + quad) * 4].Position.X);
            }
        }

        return [.. found];
    }

    /// <summary>
    /// Marks its node and what is below it as covering the previous frame, by changing the scope
    /// that is passed on while drawing.
    /// </summary>
    private sealed class Covering : Component, IDrawScope
    {
        public void Apply(ref DrawScope scope) => scope.CoversPreviousFrame = true;
    }
}
