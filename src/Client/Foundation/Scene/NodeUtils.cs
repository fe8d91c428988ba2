using System.Numerics;
using Kesh.Core.Geometry;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Client.Foundation.Scene;

/// <summary>What game code does with nodes beyond the engine's own members.</summary>
public static class NodeUtils
{
    public static Node AddChild(this Node node, string name) => new(name, node);

    public static void ResetPositionAndRotation(this Node node)
    {
        node.LocalPosition = Vector2.Zero;
        node.LocalRotation = 0f;
    }

    /// <summary>All nodes with the tag from this one down, parents first.</summary>
    public static List<Node> FindChildrenByTag(this Node parent, string tag, bool includeInactive = true)
    {
        var found = new List<Node>();
        Add(parent);
        return found;

        void Add(Node node)
        {
            if (node.Tag == tag && (includeInactive || node.ActiveSelf))
            {
                found.Add(node);
            }

            foreach (var child in node.Children)
            {
                Add(child);
            }
        }
    }

    /// <summary>The node's names from the root down, for error texts.</summary>
    public static string GetScenePath(this Node node) =>
        node is { Parent: null, Name: "" } ? "" : $"{node.Parent?.GetScenePath()}/{node.Name}";

    public static void DestroyAllChild(this Node node)
    {
        while (node.Children.Count > 0)
        {
            node.Children[0].DestroyNow();
        }
    }

    /// <summary>They go when the frame ends; in a tree that no stage shows, at once.</summary>
    public static void DestroyAllChildAtRuntime(this Node node)
    {
        foreach (var child in node.Children.ToArray())
        {
            child.Destroy();
        }
    }

    /// <summary>Leaves what draws the node and its rectangle.</summary>
    public static void DestroyAllComponents(this Node node)
    {
        for (var i = node.Components.Count - 1; i >= 0; i--)
        {
            if (node.Components[i] is not (IDrawn or Engine.Ui.UiRect))
            {
                node.Remove(node.Components[i]);
            }
        }
    }

    public static void SetIsActive(this Node? node, bool value)
    {
        if (node is { IsDestroyed: false })
        {
            node.ActiveSelf = value;
        }
    }

    public static void SetIsActive(this Component? component, bool value)
    {
        if (component is { IsDestroyed: false })
        {
            component.Node.ActiveSelf = value;
        }
    }

    public static float DistanceTo(this Node a, Node b) => a.WorldPosition.DistanceTo(b.WorldPosition);

    public static float DistanceTo(this Node a, Vector2 b) => a.WorldPosition.DistanceTo(b);

    public static float DistanceTo(this Vector2 a, Node b) => a.DistanceTo(b.WorldPosition);

    /// <summary>The boundary counts as within.</summary>
    public static bool Within(this Node a, Node target, float distance) =>
        a.WorldPosition.Within(target.WorldPosition, distance);

    public static bool Within(this Node a, Vector2 target, float distance) => a.WorldPosition.Within(target, distance);

    public static bool Within(this Vector2 a, Node target, float distance) => a.Within(target.WorldPosition, distance);
}
