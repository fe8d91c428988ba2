namespace Kesh.Engine.Tree;

/// <content>Finds components and other nodes around it.</content>
public sealed partial class Node
{
    /// <summary>The first component of the type, or none.</summary>
    public T? Get<T>()
        where T : class
    {
        foreach (var component in _components)
        {
            if (component is T found)
            {
                return found;
            }
        }

        return null;
    }

    public T GetOrAdd<T>()
        where T : Component, new() => Get<T>() ?? Add<T>();

    /// <summary>The nearest component of the type on this node or above it.</summary>
    public T? GetInParents<T>()
        where T : class
    {
        for (var node = this; node != null; node = node.Parent)
        {
            if (node.Get<T>() is { } found)
            {
                return found;
            }
        }

        return null;
    }

    /// <summary>The first component of the type on this node or below it, in tree order.</summary>
    public T? GetInChildren<T>(bool includeInactive = false)
        where T : class
    {
        if (!includeInactive && !_activeSelf)
        {
            return null;
        }

        if (Get<T>() is { } own)
        {
            return own;
        }

        foreach (var child in _children)
        {
            if (child.GetInChildren<T>(includeInactive) is { } found)
            {
                return found;
            }
        }

        return null;
    }

    /// <summary>Adds all components of the type on this node and below it to the list, in tree order.</summary>
    public void GetAllInChildren<T>(List<T> found, bool includeInactive = false)
        where T : class
    {
        if (!includeInactive && !_activeSelf)
        {
            return;
        }

        foreach (var component in _components)
        {
            if (component is T match)
            {
                found.Add(match);
            }
        }

        foreach (var child in _children)
        {
            child.GetAllInChildren(found, includeInactive);
        }
    }

    /// <summary>The nearest node, from this one up, with a running component of the type.</summary>
    public Node? FindUpwards<T>()
        where T : class
    {
        for (var node = this; node != null; node = node.Parent)
        {
            foreach (var component in node._components)
            {
                if (component is T && component.IsRunning)
                {
                    return node;
                }
            }
        }

        return null;
    }

    /// <summary>Whether this is the other node or stands anywhere below it.</summary>
    public bool IsUnder(Node other)
    {
        var node = this;
        while (node != null && node != other)
        {
            node = node.Parent;
        }

        return node != null;
    }

    /// <summary>Follows names separated by "/" from this node down.</summary>
    public Node? Find(string path)
    {
        var node = this;
        foreach (var part in path.AsSpan().Split('/'))
        {
            node = node.FindChild(path.AsSpan()[part]);
            if (node == null)
            {
                return null;
            }
        }

        return node;
    }

    /// <summary>The first node with the tag, this one included, in tree order.</summary>
    public Node? FindTag(string tag)
    {
        if (Tag == tag)
        {
            return this;
        }

        foreach (var child in _children)
        {
            if (child.FindTag(tag) is { } found)
            {
                return found;
            }
        }

        return null;
    }

    private Node? FindChild(ReadOnlySpan<char> name)
    {
        foreach (var child in _children)
        {
            if (name.SequenceEqual(child.Name))
            {
                return child;
            }
        }

        return null;
    }
}
