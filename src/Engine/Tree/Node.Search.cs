namespace Kesh.Engine.Tree;

/// <content>Searches for components and other nodes.</content>
public sealed partial class Node
{
    /// <summary>Returns the node's first component of the type, or null.</summary>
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

    /// <summary>Returns the nearest component of the type on this node or above it, or null.</summary>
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

    /// <summary>Returns the first component of the type on this node or below it, in tree order, or null.</summary>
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

    /// <summary>
    /// Returns the nearest node with a running component of the type, starting with this one and going up; or null.
    /// </summary>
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

    /// <summary>Whether this node is the other one or anywhere below it.</summary>
    public bool IsUnder(Node other)
    {
        var node = this;
        while (node != null && node != other)
        {
            node = node.Parent;
        }

        return node != null;
    }

    /// <summary>
    /// Finds a node below this one by its path, which is names separated by "/". Returns null if there is none.
    /// </summary>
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

    /// <summary>Returns the first node with the tag in tree order, starting with this one; or null.</summary>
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
