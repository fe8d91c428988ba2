using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Engine.Input;

/// <summary>Finds the touchable nodes under a point, the topmost first.</summary>
internal sealed class HitTester(Stage stage)
{
    private readonly List<(uint Key, Node Node)> _hits = [];

    /// <summary>
    /// Returns the topmost node that catches touches at a point in window pixels, or null. It may be locked.
    /// </summary>
    public Node? Top(Vector2 point)
    {
        Find(point);
        return _hits.Count == 0 ? null : _hits[0].Node;
    }

    public void All(Vector2 point, List<Node> found)
    {
        Find(point);
        foreach (var (_, node) in _hits)
        {
            found.Add(node);
        }
    }

    private void Find(Vector2 point)
    {
        _hits.Clear();
        Visit(stage.Root, DrawScope.For(stage.Camera?.View ?? Matrix3x2.Identity), point);
    }

    private void Visit(Node node, DrawScope scope, Vector2 point)
    {
        if (!node.ActiveSelf || node.Get<AlphaGroup>() is { IsRunning: true, BlocksTouches: false })
        {
            return;
        }

        node.ChangeScope(ref scope);
        foreach (var component in node.ComponentList)
        {
            if (component is Graphic { IsRunning: true, IsTouchable: true } && Contains(scope, node, point))
            {
                Insert(scope.SortKey, node);
            }
        }

        foreach (var child in node.ChildList)
        {
            Visit(child, scope, point);
        }
    }

    private static bool Contains(in DrawScope scope, Node node, Vector2 point)
    {
        var clip = scope.Clip;
        return point.X >= clip.X && point.Y >= clip.Y && point.X < clip.Z && point.Y < clip.W &&
            node.Rect is { } rect &&
            Matrix3x2.Invert(node.WorldMatrix * scope.View, out var inverse) &&
            rect.LocalBox.Contains(Vector2.Transform(point, inverse));
    }

    /// <summary>
    /// Inserts a hit so that the topmost is first. If two nodes have the same key, the one that is drawn later is on
    /// top.
    /// </summary>
    private void Insert(uint key, Node node)
    {
        var at = 0;
        while (at < _hits.Count && _hits[at].Key > key)
        {
            at++;
        }

        _hits.Insert(at, (key, node));
    }
}
