using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;

namespace Kesh.Client.Ui.States;

/// <summary>
/// Finds the states on which a state is based, and those that are based on it. Each search returns the same list with
/// new contents. Copy the list before you apply states from it, because that may start another search.
/// </summary>
public static class NodesSearcher
{
    private static readonly List<StateReference> Found = [];
    private static readonly Queue<StateReference> Next = new();
    private static readonly HashSet<StateReference> Visited = [];

    /// <summary>
    /// The states on which this one is based, each of them once. The most distant come first, the direct parents last.
    /// </summary>
    public static List<StateReference> GetParents(StateReference state, ReferenceView view)
    {
        Begin(state);
        while (Next.TryDequeue(out var at))
        {
            foreach (var role in at.ParentRoles)
            {
                if (role != StateRole.Unknown && view.States.Find(s => s.Role == role) is { } parent)
                {
                    Visit(parent);
                }
            }
        }

        Found.Reverse();
        return Found;
    }

    /// <summary>The states that are based on this one. The nearest come first.</summary>
    public static List<StateReference> GetChildren(StateReference state, ReferenceView view)
    {
        Begin(state);
        while (Next.TryDequeue(out var at))
        {
            foreach (var child in view.States)
            {
                if (child.Role != StateRole.Unknown && child.ParentRoles.Contains(at.Role))
                {
                    Visit(child);
                }
            }
        }

        return Found;
    }

    private static void Begin(StateReference state)
    {
        Found.Clear();
        Next.Clear();
        Visited.Clear();
        Visited.Add(state);
        Next.Enqueue(state);
    }

    private static void Visit(StateReference state)
    {
        if (Visited.Add(state))
        {
            Found.Add(state);
            Next.Enqueue(state);
        }
    }
}
