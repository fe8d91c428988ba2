using Kesh.Engine.Tree;

namespace Kesh.Engine.Scenes;

/// <summary>
/// A recipe for a piece of the tree. What is costly (reading a file, finding pictures) happens once, when the template
/// is made; <see cref="Create"/> only builds nodes. A new instance's root starts inactive when asked to.
/// </summary>
public sealed class Template(string name, Action<Node> build)
{
    public string Name => name;

    public Node Create(Node? parent = null, bool active = true)
    {
        // Built off the stage and switched off, so that no component wakes before the whole instance stands.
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
