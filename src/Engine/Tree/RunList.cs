using Kesh.Runtime;

namespace Kesh.Engine.Tree;

/// <summary>
/// Components that are called every frame, in the order in which they were added. The list may change while it runs: a
/// new component is first called in the next run, and a removed one isn't called any more.
/// </summary>
internal sealed class RunList<T>
    where T : class
{
    private readonly List<T?> _items = [];
    private readonly Dictionary<T, int> _places = new(ReferenceEqualityComparer.Instance);
    private int _holes;

    public void Add(T item)
    {
        _places[item] = _items.Count;
        _items.Add(item);
    }

    public void Remove(T item)
    {
        if (_places.Remove(item, out var at))
        {
            _items[at] = null;
            _holes++;
        }
    }

    public void Run(Action<T> call)
    {
        var count = _items.Count;
        for (var i = 0; i < count; i++)
        {
            if (_items[i] is not { } item)
            {
                continue;
            }

            try
            {
                call(item);
            }
            catch (Exception error)
            {
                Log.Error($"#app# {item.GetType().Name} failed in its frame", error);
            }
        }

        if (_holes > 32 && _holes > _items.Count / 2)
        {
            Compact();
        }
    }

    private void Compact()
    {
        var kept = 0;
        for (var i = 0; i < _items.Count; i++)
        {
            if (_items[i] is { } item)
            {
                _places[item] = kept;
                _items[kept++] = item;
            }
        }

        _items.RemoveRange(kept, _items.Count - kept);
        _holes = 0;
    }
}
