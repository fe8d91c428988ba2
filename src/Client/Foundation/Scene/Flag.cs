using Kesh.Engine.Tree;

namespace Kesh.Client.Foundation.Scene;

/// <summary>
/// A flag that several objects can set. It stays set until each of them has removed itself or is destroyed.
/// </summary>
public sealed class Flag
{
    private readonly HashSet<object> _objects = new(ReferenceEqualityComparer.Instance);

    public bool IsSet
    {
        get
        {
            CleanUp();
            return _objects.Count > 0;
        }
    }

    public static bool IsDestroyed(object? obj) => obj is Node { IsDestroyed: true } or Component { IsDestroyed: true };

    public void Add(object owner) => _objects.Add(owner);

    public void Remove(object owner) => _objects.Remove(owner);

    public void Toggle(object owner, bool value)
    {
        if (value)
        {
            Add(owner);
        }
        else
        {
            Remove(owner);
        }
    }

    public void Reset() => _objects.Clear();

    public void CleanUp() => _objects.RemoveWhere(IsDestroyed);
}
