/*
 * Checks how a video player sizes, starts, stops and replaces the scene that it plays as a film.
 * Play creates the clip's scene below the player's node, and Begin, called by the scene or the
 * test, tells the player that there is something to show. Until then an earlier scene stays. The
 * tests step the frame loop by hand, so the scene's updates can be counted.
 */
using System.Numerics;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Video;
using Kesh.Runtime;

namespace Kesh.Engine.Tests.Video;

public sealed class VideoPlayerTests : IDisposable
{
    private readonly FrameLoop _loop = new();
    private readonly Stage _stage;
    private readonly VideoPlayer _player = new();

    public VideoPlayerTests()
    {
        _stage = new Stage(_loop, 1000, 1000);
        UiRect.Create("film", _stage.Root).Place(Vector2.Zero, new Vector2(400, 100)).Node.Add(_player);
    }

    public void Dispose()
    {
        _stage.Dispose();
        _loop.Dispose();
    }

    [Fact]
    public void A_film_is_as_large_as_fits_into_its_place()
    {
        var scene = new Template("scene", static root => new Node("ball", root).LocalPosition = new Vector2(2.5f, 0));
        _player.Clip = new VideoClip("ball", scene, new Vector2(20, 10));
        _player.Play();
        var ball = _player.Node.Find("scene/ball")!;
        // The film is scaled by min(400 / 20, 100 / 10) = 10 and centred, so the ball is 2.5 * 10
        // = 25 right of the middle at 200. In the place of 40 x 40 the scale is 2.
        Assert.Equal(new Vector2(200 + 25, 50), ball.WorldPosition);
        _player.Node.Rect!.Place(Vector2.Zero, new Vector2(40, 40));
        _loop.Step(1);
        Assert.Equal(new Vector2(20 + 5, 20), ball.WorldPosition);
        _player.Clip = null;
        Assert.True(ball.IsDestroyed);
    }

    /// <summary>When a playing video is deactivated and activated again, it must start from the beginning.</summary>
    [Fact]
    public void A_scene_that_moves_by_itself_runs_only_while_it_is_played_and_visible()
    {
        var began = 0;
        _player.Began += () => began++;
        _player.Clip = new VideoClip("runner", new Template("scene", static root => root.Add(new Runner())), new Vector2(20, 10));
        _player.Play();
        _loop.Step(1);
        _loop.Step(1);
        Assert.Equal((2, 1), (Runner.Steps, began));
        _player.Stop();
        _loop.Step(1);
        Assert.Equal(2, Runner.Steps);

        _player.Play();
        _loop.Step(1);
        _player.Node.ActiveSelf = false;
        _loop.Step(1);
        // Deactivating the player removes the scene, so the count stays at 1. Activating it builds
        // a new one, whose Runner counts from 0 again and raises Began a third time.
        Assert.Equal((1, 0), (Runner.Steps, _player.Node.Children.Count));
        _player.Node.ActiveSelf = true;
        _loop.Step(1);
        Assert.Equal((1, 3, true), (Runner.Steps, began, _player.IsPlaying));
    }

    [Fact]
    public void A_film_that_starts_again_stays_visible_until_its_new_scene_has_something_to_show()
    {
        // The scene is empty and never calls Begin, so the test decides when it is ready.
        _player.Clip = new VideoClip("slow", new Template("scene", static _ => { }), new Vector2(20, 10));
        _player.Play();
        _player.Begin();
        var shown = _player.Node.Children.Single();
        _player.Play();
        // The second Play replaces the scene that is still waiting, so there are two children and
        // not three.
        _player.Play();
        _loop.Step(1);
        Assert.Equal((true, 2, 0f), (shown.IsActive, _player.Node.Children.Count, _player.Stage.Dissolve.Opacity));
        _player.Begin();
        Assert.Equal((true, 1, 1f), (shown.IsDestroyed, _player.Node.Children.Count, _player.Stage.Dissolve.Opacity));
    }

    /// <summary>
    /// Counts its updates and reports the scene as ready in the first one. The count is static so
    /// that the test can read it without finding the component, and starts over in Awake, which
    /// shows when a new scene was made.
    /// </summary>
    private sealed class Runner : Component, IUpdated
    {
        public static int Steps { get; private set; }

        public void Update()
        {
            if (Steps++ == 0)
            {
                Node.GetInParents<VideoPlayer>()!.Begin();
            }
        }

        protected override void Awake() => Steps = 0;
    }
}
