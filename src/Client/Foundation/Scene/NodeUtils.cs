using System.Numerics;
using Kesh.Core.Geometry;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Client.Foundation.Scene;

public static class NodeUtils
{
    public static Node AddChild(this Node node, string name) => new(name, node);

    public static void ResetPositionAndRotation(this Node node)
    {
        node.LocalPosition = Vector2.Zero;
        node.LocalRotation = 0f;
    }

    /// <summary>
    /// Searches this node and all nodes below it for the tag. In the result, parents come before their children.
    /// </summary>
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

    /// <summary>Returns the names of the nodes from the root down to this one, separated by slashes.</summary>
    public static string GetScenePath(this Node node) =>
        node is { Parent: null, Name: "" } ? "" : $"{node.Parent?.GetScenePath()}/{node.Name}";

    public static void DestroyAllChild(this Node node)
    {
        while (node.Children.Count > 0)
        {
            node.Children[0].DestroyNow();
        }
    }

    /// <summary>Destroys all children at the end of the frame, or at once if the node isn't on a stage.</summary>
    public static void DestroyAllChildAtRuntime(this Node node)
    {
        foreach (var child in node.Children.ToArray())
        {
            child.Destroy();
        }
    }

    /// <summary>Removes all components except the node's rectangle and those that draw something.</summary>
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

    /// <summary>Whether the nodes are at most this distance apart.</summary>
    public static bool Within(this Node a, Node target, float distance) =>
        a.WorldPosition.Within(target.WorldPosition, distance);

    public static bool Within(this Node a, Vector2 target, float distance) => a.WorldPosition.Within(target, distance);

    public static bool Within(this Vector2 a, Node target, float distance) => a.Within(target.WorldPosition, distance);
}
