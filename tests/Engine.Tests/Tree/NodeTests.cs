/*
 * Drives a node tree with a FrameLoop stepped by hand to check component callbacks, re-parenting,
 * destruction and failures. Probe writes a word into Calls for each callback it gets, so a test
 * compares that list with the order it expects. Updates need a Step, while moving a node on and
 * off the stage adds enable and disable entries without one.
 */
using System.Numerics;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Engine.Tests.Tree;

public class NodeTests
{
    [Fact]
    public void Components_wake_once_and_are_enabled_while_their_node_is_active_on_the_stage()
    {
        // Using declarations are disposed in reverse order, so the stage goes before the loop it
        // was built on.
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 100, 100);
        var node = new Node("a");
        var probe = new Probe();
        node.Add(probe);
        Assert.Empty(probe.Calls);
        var parent = new Node("parent", stage.Root) { ActiveSelf = false };
        node.SetParent(parent);
        Assert.Empty(probe.Calls);
        // Activation gives awake and enable, and the step gives update and late. The next step
        // adds nothing because the parent is inactive again. The three moves that follow give
        // enable, disable, enable, with no second awake.
        parent.ActiveSelf = true;
        loop.Step(0.1);
        parent.ActiveSelf = false;
        loop.Step(0.1);
        node.SetParent(stage.Root);
        node.SetParent(null);
        node.SetParent(stage.Root);
        // Destroy takes effect in the next step, which adds disable and destroy but no further
        // update.
        node.Destroy();
        Assert.False(node.IsDestroyed);
        loop.Step(0.1);
        Assert.True(node.IsDestroyed);
        Assert.Equal(
            ["awake", "enable", "update", "late", "disable", "enable", "disable", "enable", "disable", "destroy"], probe.Calls);
    }

    [Fact]
    public void A_node_keeps_its_place_in_the_world_under_a_new_parent()
    {
        // The scale of 2 has to be cancelled by a local scale of 0.5, and the rotation and offset
        // likewise, for the node to stay at (3, 4).
        var far = new Node("far") { LocalPosition = new Vector2(10, 5), LocalScale = new Vector2(2, 2), LocalRotation = 90 };
        var node = new Node("node") { LocalPosition = new Vector2(3, 4) };
        node.SetParent(far);
        Assert.Equal(3, node.WorldPosition.X, 4);
        Assert.Equal(4, node.WorldPosition.Y, 4);
        Assert.Equal(new Vector2(0.5f, 0.5f), node.LocalScale);
        far.LocalPosition += new Vector2(1, 0);
        Assert.Equal(4, node.WorldPosition.X, 4);
        // The node is already a child of far, so this would close a cycle.
        Assert.Throws<InvalidOperationException>(() => far.SetParent(node));
    }

    [Fact]
    public void Remaining_components_are_still_updated_after_many_were_destroyed()
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 100, 100);
        // ToList creates the nodes once; a lazy query would make new ones at every enumeration.
        var nodes = Enumerable.Range(0, 100).Select(_ => new Node("n", stage.Root)).ToList();
        nodes.ForEach(n => n.Add(new Probe()));
        nodes.Take(90).ToList().ForEach(n => n.DestroyNow());
        for (var i = 0; i < 3; i++)
        {
            loop.Step(0.1);
        }

        Assert.All(nodes.Skip(90), n => Assert.Equal(3, n.Get<Probe>()!.Calls.Count(c => c == "update")));
    }

    [Fact]
    public void A_failing_component_stops_neither_the_others_nor_the_frame()
    {
        using var log = Log.AddSink((_, _) => { });
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 100, 100);
        // Both probes sit on the same node, so the good one must get its update and late calls in
        // the very frame in which this one throws.
        stage.Root.Add(new Probe { Fails = true });
        var good = stage.Root.Add(new Probe());
        loop.Step(0.1);
        Assert.Equal(["awake", "enable", "update", "late"], good.Calls);
    }

    private sealed class Probe : Component, IUpdated, ILateUpdated
    {
        public List<string> Calls { get; } = [];

        public bool Fails { get; init; }

        public void Update()
        {
            // Noted before the throw, so a failing update is recorded too.
            Calls.Add("update");
            if (Fails)
            {
                throw new InvalidOperationException("as asked");
            }
        }

        public void LateUpdate() => Calls.Add("late");

        protected override void Awake() => Calls.Add("awake");

        protected override void OnEnable() => Calls.Add("enable");

        protected override void OnDisable() => Calls.Add("disable");

        protected override void OnDestroy() => Calls.Add("destroy");
    }
}
