/*
 * Runs skeleton components on a real stage and checks what they play, draw, cover and log. Show
 * puts a skeleton on a new node below the stage's root, and Steps moves the frame loop on, after
 * which the tests read the component's state or the quads in the stage's draw list. A step of zero
 * seconds draws the current state again without letting time pass. WorldSkeleton and UiSkeleton
 * share the base type Skeleton, but they differ in how they start and change animations.
 */
using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Engine.Tests.Skeletons;

public sealed class SkeletonTests : IDisposable
{
    private readonly FrameLoop _loop = new();
    private readonly Stage _stage;

    public SkeletonTests() => _stage = new Stage(_loop, 1000, 1000);

    /// <summary>
    /// The stage was built on the loop, so it goes first. The test framework creates a new instance
    /// for each test, so no test sees the nodes of another.
    /// </summary>
    public void Dispose()
    {
        _stage.Dispose();
        _loop.Dispose();
    }

    [Fact]
    public void An_animation_plays_once_or_loops_and_raises_its_events()
    {
        var events = new List<string>();
        var skeleton = Show(new WorldSkeleton { Data = SkeletonFiles.Imp });
        skeleton.Event += events.Add;

        Assert.False(skeleton.IsPlaying);
        Assert.True(skeleton.Play("atack", loop: false));
        // After 0.7 seconds the hit has been raised and the animation still runs. Two more steps
        // take it past its end, where it stops but keeps its name.
        Steps(0.1, 7);
        Assert.True(skeleton.IsPlaying);
        Assert.Equal(["hit"], events);
        Steps(0.1, 2);
        Assert.False(skeleton.IsPlaying);
        Assert.Equal("atack", skeleton.Animation);

        skeleton.Play("atack", loop: true);
        // These 3.4 seconds must bring four more hits to the one already heard.
        Steps(0.1, 34);
        Assert.True(skeleton.IsPlaying);
        Assert.Equal(5, events.Count);

        // An unknown name is refused and leaves the current animation in place.
        Assert.False(skeleton.Play("fly", loop: false));
        Assert.Equal("atack", skeleton.Animation);
        skeleton.Clear();
        Assert.Equal((null, false), (skeleton.Animation, skeleton.IsPlaying));
    }

    [Fact]
    public void A_skeleton_that_is_cleared_while_it_blends_two_animations_returns_to_its_rest_pose()
    {
        var skeleton = Show(new WorldSkeleton { Data = SkeletonFiles.Imp });
        Steps(0.1, 1);
        // Copied here because the draw list is filled again by later steps.
        var rest = _stage.DrawList.Vertices.ToArray();
        skeleton.Play("atack", loop: true);
        Steps(0.1, 3);
        skeleton.Play("idle", loop: true);
        // One short step leaves the change from atack to idle unfinished, so Clear has to drop
        // both animations.
        Steps(0.05, 1);
        skeleton.Clear();
        Steps(0.1, 1);
        Assert.Equal(rest, _stage.DrawList.Vertices.ToArray());
    }

    [Fact]
    public void A_ui_skeleton_starts_by_itself_and_shows_a_new_animation_at_once()
    {
        var skeleton = new UiSkeleton { Data = SkeletonFiles.Imp, StartingAnimation = "idle" };
        // The skeleton becomes ready, and begins its starting animation, only once it is on a node
        // of the stage.
        Assert.False(skeleton.IsReady);
        Show(skeleton);
        Assert.Equal(("idle", true), (skeleton.Animation, skeleton.IsLooping));
        Steps(0.3, 1);

        skeleton.Play("die", loop: false);
        // Half a second into "die" the figure has faded completely. If idle were still blended in,
        // some of its parts would be drawn.
        skeleton.Advance(0.5f);
        _loop.Step(0);
        Assert.Equal(0, _stage.DrawList.QuadCount);

        // New data keeps the animation that was last played and doesn't go back to the starting
        // one.
        skeleton.Data = SkeletonFiles.Imps;
        Assert.Equal("die", skeleton.Animation);
    }

    [Fact]
    public void A_skeletons_parts_are_drawn_where_the_picture_has_them()
    {
        var sprite = new Sprite
        {
            Name = "whole", Page = new TexturePage(4, 4), UvMin = new Vector2(0, 1), UvMax = new Vector2(1, 0),
            Size = new Vector2(200, 200), Pivot = new Vector2(0.25f, 0.25f),
        };
        var names = new List<string>();
        var library = new SkeletonLibrary(File.ReadAllText, name =>
        {
            // The library asks for a picture by the path of the art, a "#" and the part's name.
            // The folder is cut off because it differs between machines.
            names.Add(Path.GetFileName(name));
            return sprite;
        });
        var skeleton = Show(new UiSkeleton { Data = library.Get(SkeletonFiles.Path("imp.skel.json")) });
        skeleton.Node.LocalPosition = new Vector2(500, 300);
        _loop.Step(0);

        Assert.Contains("imp#armL", names);
        Assert.Equal(5, _stage.DrawList.QuadCount);
        // The five parts share one texture page, so they become a single item.
        Assert.Equal(1, _stage.DrawList.Items.Length);
        // The drawing is 200 pixels wide and high. Its point (100, 190) is drawn at the node's position.
        Assert.Equal(new Vector2(400, 290), _stage.DrawList.Vertices[0].Position);
        Assert.Equal(new Vector2(0, 1), _stage.DrawList.Vertices[0].Uv);
        Assert.Equal(new Vector2(600, 490), _stage.DrawList.Vertices[2].Position);
    }

    /// <summary>The figure raises its arm, whose picture isn't in the middle of the drawing.</summary>
    [Fact]
    public void A_skeleton_covers_the_places_where_its_parts_are_drawn()
    {
        // The piece lies around (50, 100), left of the middle of the 200 by 200 drawing, so an
        // area worked out from the whole drawing would be wrong.
        var arm = new Sprite
        {
            Name = "arm", Page = new TexturePage(4, 4), Size = new Vector2(200, 200), PieceMin = new Vector2(40, 70), PieceMax = new Vector2(60, 130),
        };
        // Only this arm gets a picture, so its page identifies its item in the draw list.
        var library = new SkeletonLibrary(File.ReadAllText, name => name.EndsWith("#armL", StringComparison.Ordinal) ? arm : null);
        var skeleton = Show(new UiSkeleton { Data = library.Get(SkeletonFiles.Path("imp.skel.json")) });
        skeleton.Node.LocalPosition = new Vector2(500, 300);
        skeleton.Play("atack", loop: false);
        Steps(0.1, 3);

        var drawn = _stage.DrawList.Items.ToArray().First(item => item.Page == arm.Page);
        var corners = _stage.DrawList.Vertices.Slice(drawn.FirstQuad * 4, 4).ToArray();
        // Corners 0 and 2 are opposite each other, so their average is the middle even when the
        // arm is turned.
        var middle = (corners[0].Position + corners[2].Position) / 2f;
        Assert.True(skeleton.Covers(middle));
        Assert.All(corners, corner =>
        {
            // The covered area is a little smaller than the picture: on the way from the middle to
            // a corner it ends between 80 and 90 percent.
            Assert.True(skeleton.Covers(Vector2.Lerp(middle, corner.Position, 0.8f)));
            Assert.False(skeleton.Covers(Vector2.Lerp(middle, corner.Position, 0.9f)));
        });
    }

    [Fact]
    public void A_missing_skeleton_is_logged_once_and_shown_as_a_square()
    {
        using var log = new CapturedLog();
        var library = new SkeletonLibrary(File.ReadAllText, _ => null);
        var skeleton = Show(new UiSkeleton { Data = library.Get("nowhere/gone.skel.json") });
        // The second request for the same path must not log again.
        library.Get("nowhere/gone.skel.json");
        _loop.Step(0);

        Assert.Contains("nowhere/gone.skel.json", Assert.Single(log.Lines));
        // The replacement has no animations, so Play returns false instead of failing.
        Assert.False(skeleton.Play("idle", loop: true));
        Assert.Equal(1, _stage.DrawList.QuadCount);
    }

    [Fact]
    public void Steady_frames_allocate_nothing()
    {
        for (var i = 0; i < 40; i++)
        {
            Show(new WorldSkeleton { Data = SkeletonFiles.Imps }).Play(i % 2 == 0 ? "idle" : "atack", loop: true);
        }

        // Lets buffers grow to their final size before anything is measured.
        Steps(0.016, 30);
        Assert.Equal(0, Allocations.OfSteady(() => Steps(0.016, 60)));
    }

    private T Show<T>(T skeleton)
        where T : Skeleton => new Node("skeleton", _stage.Root).Add(skeleton);

    private void Steps(double seconds, int count)
    {
        for (var i = 0; i < count; i++)
        {
            _loop.Step(seconds);
        }
    }
}
