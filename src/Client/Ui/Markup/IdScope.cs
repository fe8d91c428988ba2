using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Markup;

/// <summary>Finds the nodes of one markup file by their ids. Included files have scopes of their own.</summary>
internal sealed class IdScope
{
    private readonly Dictionary<string, (Node Node, IdScope? Inner)> _known = [];

    public void Add(MarkupElement element, Node node, IdScope? inner = null)
    {
        if (element["id"] is { } id && !_known.TryAdd(id, (node, inner)))
        {
            throw element.Fault($"the id \"{id}\" stands here twice");
        }
    }

    public Node? Find(string id)
    {
        if (_known.TryGetValue(id, out var found))
        {
            return found.Node;
        }

        var slash = id.IndexOf('/');
        return slash > 0 && _known.TryGetValue(id[..slash], out found) ? found.Inner?.Find(id[(slash + 1)..]) : null;
    }
}
