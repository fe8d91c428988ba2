using Kesh.Engine.Tree;

namespace Kesh.Engine.Scenes;

/// <summary>
/// A recipe for a part of the tree. Nothing is built until <see cref="Create"/> is called. The first call can take
/// longer, because it reads the files that the nodes need.
/// </summary>
public sealed class Template(string name, Action<Node> build)
{
    public string Name => name;

    public Node Create(Node? parent = null, bool active = true)
    {
        // Switch the nodes on only at the end, so that all of them are on the stage before any component wakes.
        var node = new Node(name) { ActiveSelf = false };
        build(node);
        if (parent != null)
        {
            node.SetParent(parent, keepWorldPlace: false);
        }

        node.ActiveSelf = active;
        return node;
    }

    public override string ToString() => name;
}
