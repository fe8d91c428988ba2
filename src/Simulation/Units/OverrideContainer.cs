namespace Kesh.Simulation.Units;

/// <summary>
/// Values with which buffs replace a default value. The value with the highest priority is used. Among values of equal
/// priority, it is the one that was added first.
/// </summary>
public sealed class OverrideContainer<T>
    where T : class
{
    private readonly List<(object Owner, T Value, int Priority)> _entries = [];
    private T? _current;

    /// <summary>Adds a value. Does nothing if the value is null or the owner already has one.</summary>
    public void Add(object owner, T? value, int priority)
    {
        if (value is null || Find(owner) >= 0)
        {
            return;
        }

        _entries.Add((owner, value, priority));
        Choose();
    }

    public void Remove(object owner)
    {
        var at = Find(owner);
        if (at >= 0)
        {
            _entries.RemoveAt(at);
            Choose();
        }
    }

    public void Clear()
    {
        _entries.Clear();
        _current = null;
    }

    public T? GetValue(T? defaultValue) => _current ?? defaultValue;

    private int Find(object owner)
    {
        for (var i = 0; i < _entries.Count; i++)
        {
            if (ReferenceEquals(_entries[i].Owner, owner))
            {
                return i;
            }
        }

        return -1;
    }

    private void Choose()
    {
        _current = null;
        var best = int.MinValue;
        foreach (var (_, value, priority) in _entries)
        {
            if (_current is null || priority > best)
            {
                (_current, best) = (value, priority);
            }
        }
    }
}
