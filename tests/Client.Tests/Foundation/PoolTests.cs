/*
 * Tests the object pools and the Singletons that create them. Templates describe what a pool
 * creates, and an instance is free again once its node is inactive, so the tests return instances
 * by switching them off or by letting an effect run out. Effects are timed by stepping the loop
 * through the short animations of Figure.
 */
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Foundation.Scene;
using Kesh.Engine.Scenes;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Testing;

namespace Kesh.Client.Tests.Foundation;

public sealed class PoolTests : SceneTest
{
    private const string Figure = """
        {
          "art": "none.svg", "bones": { "root": { "at": [0, 0] } }, "parts": ["root"],
          "animations": { "appear": { "length": 0.5 }, "idle": { "length": 1, "loop": true }, "away": { "length": 0.25 } }
        }
        """;

    /// <summary>
    /// The reader gets Figure for whatever file it asks for, so no file is needed.
    /// </summary>
    private static readonly SkeletonData Data = new SkeletonReader(_ => Figure).Read("figure");

    private readonly Template _unit = new("Unit", static node => node.Add(new Pooled()));
    private readonly Template _effect = new("Effect", static node => node.Add(new WorldSkeleton { Data = Data }));
    private readonly Template _bare = new("Bare", static _ => { });
    private readonly SharedPool _pool;

    public PoolTests() => _pool = new Singletons(Stage, Scenes).Get<SharedPool>()!;

    [Fact]
    public void A_free_instance_is_used_again()
    {
        _pool.Reserve(_unit, 2);
        Assert.Equal((2, 2), (_pool.Count(_unit), _pool.Count(_unit, all: true)));

        var first = _pool.Get(_unit);
        var second = _pool.Get(_unit);
        // Both reserved instances are taken, so this one is newly created: none is free, and three
        // exist.
        var third = _pool.Get(_unit);
        Assert.Equal((0, 3), (_pool.Count(_unit), _pool.Count(_unit, all: true)));

        // Switching a node off is all it takes to return it.
        second.ActiveSelf = false;
        first.ActiveSelf = false;
        Assert.Same(first, _pool.Get(_unit));
        // It has been handed out twice but activated only once.
        Assert.Equal(1, first.Get<Pooled>()!.Activations);
        third.DestroyNow();
        second.DestroyNow();
        // Destroyed instances leave both counts, whether they were in use like third or free like
        // second. Only first remains, and it is in use.
        Assert.Equal((0, 1), (_pool.Count(_unit), _pool.Count(_unit, all: true)));
        Assert.True(_pool.Get(_unit).IsActive);
    }

    [Fact]
    public void An_effect_ends_by_itself_and_starts_from_the_beginning_when_it_is_used_again()
    {
        var observer = _pool.GetFxObserver(_effect);
        var skeleton = observer.Node.Get<WorldSkeleton>()!;
        var ended = 0;
        observer.SetOnDisableAction(_ => ended++);
        Assert.Equal("appear", skeleton.Animation);

        // "appear" lasts 0.5 seconds, so after 0.6 "idle" plays. The effect ends after one round
        // of "idle", although that loops: at 1.2 seconds it is still active, and at 1.51 it has
        // passed 0.5 + 1 and is switched off.
        Steps(0.3, 2);
        Assert.Equal("idle", skeleton.Animation);
        Steps(0.3, 2);
        Assert.True(observer.Node.IsActive);
        Steps(0.31, 1);
        Assert.False(observer.Node.IsActive);

        Assert.Same(observer, _pool.GetFxObserver(_effect));
        Assert.Equal("appear", skeleton.Animation);
        Steps(0.3, 10);
        // The second use has ended too, after 3 seconds, but the action belonged to the first use
        // and must not run again.
        Assert.Equal(1, ended);
    }

    [Fact]
    public void The_ending_of_an_effect_doesnt_affect_its_next_use()
    {
        var observer = _pool.GetFxObserver(_effect);
        observer.DisappearClip = "away";
        observer.Disappear();
        Steps(0.1, 1);
        Assert.True(observer.Node.IsActive);

        // "away" lasts 0.25 seconds and is cut off after 0.1. The same instance is then used
        // again, and the 0.3 seconds that follow would reach the end of the old clip. If that
        // ending were still pending, it would switch off the new use.
        observer.Release();
        _pool.GetFx(_effect);
        Steps(0.3, 1);

        Assert.True(observer.Node.IsActive);
        // Without a clip there is nothing to wait for, so the effect disappears at once.
        observer.DisappearClip = "";
        observer.Disappear();
        Assert.False(observer.Node.IsActive);
    }

    [Fact]
    public void An_empty_effect_ends_in_its_first_frame()
    {
        var effect = _pool.GetFx(_bare);
        Loop.Step(0.01);
        Assert.False(effect.ActiveSelf);
    }

    [Fact]
    public void A_ui_effect_is_drawn_on_top()
    {
        var pool = new Singletons(Stage, Scenes).Get<UiSharedPool>()!;
        var canvas = new Node("canvas", Stage.Root);
        canvas.Add(new Canvas());
        var effect = pool.GetEffect(new Template("e", node => node.Add(new UiRect())), canvas, overrideSorting: true);
        // A later sibling would normally be drawn over the effect. The effect's template has no
        // Canvas, so the one with order 10 comes from the pool.
        _ = new Node("later", canvas);

        Assert.Same(canvas, effect.Parent);
        Assert.Equal(10, effect.Get<Canvas>()!.Order);
    }

    [Fact]
    public void Singletons_survive_a_change_of_scene_but_arent_created_again_once_destroyed()
    {
        using var log = new CapturedLog();
        var singles = new Singletons(Stage, Scenes);
        // This is a different Singletons object from the one in the constructor, yet it finds the
        // same pool.
        Assert.Same(_pool, singles.Get<SharedPool>());
        Scenes.Register(new Template("a", static _ => { }));
        Scenes.Load("a");
        Scenes.Load("a");
        Assert.Same(_pool, singles.Get<SharedPool>());
        Assert.Empty(log.Lines);

        // From here on, a request gives null and a log line instead of a new pool.
        _pool.Node.DestroyNow();

        Assert.Null(singles.Get<SharedPool>());
        Assert.StartsWith("[Singleton] Instance 'Kesh.Client.Foundation.Pools.SharedPool' already", log.Lines[^1]);
    }

    private void Steps(double seconds, int count)
    {
        for (; count > 0; count--)
        {
            Loop.Step(seconds);
        }
    }

    private sealed class Pooled : Component, IPoolObject
    {
        public int Activations { get; private set; }

        void IPoolObject.OnActivate() => Activations++;
    }
}
