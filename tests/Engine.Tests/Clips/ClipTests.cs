/*
 * Checks how a clip is parsed from JSON, bound to a tree of nodes and sampled at chosen moments.
 * Clip.Parse rejects mistakes that show in the text alone, such as unknown or repeated properties.
 * Whether a node or component exists depends on the tree, so this is logged when a BoundClip is
 * used and does not stop the other tracks.
 */
using System.Numerics;
using Kesh.Engine.Clips;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Testing;

namespace Kesh.Engine.Tests.Clips;

public class ClipTests
{
    [Fact]
    public void A_clip_sets_a_node_and_its_children_to_any_moment()
    {
        // The empty path means the root itself, and "field/cell" leads from it through its
        // children.
        var clip = Clip.Parse("intro", """
            {
              "tracks": {
                "": { "scale": "0:1~linear 1:3" },
                "field/cell": { "y": "0:0~linear 0.5:4", "alpha": "0:1 0.4:0", "active": "0:0~step 0.6:1" },
              },
              "events": "0.3:Show 1.5:Finish=duel", // the last thing gives the length
            }
            """);
        var root = new Node("root");
        var cell = new Node("cell", new Node("field", root)) { LocalPosition = new Vector2(9, 9) };
        var sprite = cell.Add<SpriteRenderer>();
        var bound = new BoundClip(clip, root);

        bound.Sample(0.25f);
        // After 0.25 seconds the scale is 1 + 2 * 0.25 = 1.5 and y is half of 4. X keeps its 9
        // because no track sets it, and the step holds "active" at 0 until 0.6.
        Assert.Equal((new Vector2(1.5f), new Vector2(9, 2), false), (root.LocalScale, cell.LocalPosition, cell.ActiveSelf));
        bound.Sample(7f);
        // A moment after the end gives the last value of each track.
        Assert.Equal((new Vector2(3f), new Vector2(9, 4), true), (root.LocalScale, cell.LocalPosition, cell.ActiveSelf));
        Assert.Equal(0f, sprite.Opacity);
        Assert.Equal((1.5f, false), (clip.Length, clip.IsLoop));
        Assert.Equal([new ClipEvent(0.3f, "Show"), new ClipEvent(1.5f, "Finish", "duel")], clip.Events);
    }

    [Fact]
    public void Tracks_for_missing_nodes_or_properties_are_logged_and_the_others_play()
    {
        using var log = new CapturedLog();
        var clip = Clip.Parse("c", """{ "tracks": { "gone": { "x": "0:1" }, "": { "alpha": "0:1", "x": "0:5" } } }""");
        var node = new Node("n");
        new BoundClip(clip, node).Sample(0);

        Assert.Equal(5, node.LocalPosition.X);
        // One line is for the missing node "gone", the other for "alpha", which the node can't
        // take without a SpriteRenderer.
        Assert.Equal(2, log.Lines.Count);
        Assert.Contains("n has no \"gone.x\"", log.Lines[0]);
        var error = Assert.Throws<FormatException>(() => Clip.Parse("c", """{ "tracks": { "a": { "colour": "0:1" } } }"""));
        Assert.StartsWith("a.colour: there is no such property; there are position", error.Message);
    }

    [Fact]
    public void A_property_that_is_written_twice_is_reported()
    {
        // JSON parsers often accept a repeated key and keep one of the values, which would hide
        // the mistake from the author.
        var error = Assert.Throws<FormatException>(() => Clip.Parse("c", """{ "tracks": { "": { "x": "0:1", "x": "0:5" } } }"""));
        Assert.Contains("'x'", error.Message);
    }
}
