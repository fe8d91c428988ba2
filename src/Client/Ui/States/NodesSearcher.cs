using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;

namespace Kesh.Client.Ui.States;

/// <summary>
/// Finds the states on which a state builds. Its lists are shared: whoever goes on working with a result copies it
/// first, since applying a state may search again.
/// </summary>
public static class NodesSearcher
{
    private static readonly List<StateReference> Found = [];
    private static readonly Queue<StateReference> Next = new();
    private static readonly HashSet<StateReference> Visited = [];

    /// <summary>The farthest first, the direct parents last; each once.</summary>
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

    /// <summary>The states that build on this one, the nearest first.</summary>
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
