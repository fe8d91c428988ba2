using System.Collections;
using R3;

namespace Kesh.Core.Collections;

public enum ChangeKind { Added, Removed, Replaced, Cleared }

/// <param name="Index">Index of the element; 0 if the list was cleared.</param>
/// <param name="Old">The element before the change, if there was one.</param>
/// <param name="New">The element after the change, if there is one.</param>
public readonly record struct CollectionChange<T>(ChangeKind Kind, int Index, T? Old, T? New);

/// <summary>A list that notifies its observers of every change.</summary>
public sealed class ReactiveCollection<T> : IReadOnlyList<T>
{
    private readonly List<T> _items = [];
    private readonly Subject<CollectionChange<T>> _changes = new();

    public Observable<CollectionChange<T>> Changes => _changes;

    public int Count => _items.Count;

    public T this[int index]
    {
        get => _items[index];
        set
        {
            var old = _items[index];
            _items[index] = value;
            _changes.OnNext(new(ChangeKind.Replaced, index, old, value));
        }
    }

    public void Add(T item)
    {
        _items.Add(item);
        _changes.OnNext(new(ChangeKind.Added, _items.Count - 1, default, item));
    }

    public bool Remove(T item)
    {
        var index = _items.IndexOf(item);
        if (index >= 0)
        {
            RemoveAt(index);
        }

        return index >= 0;
    }

    public void RemoveAt(int index)
    {
        var old = _items[index];
        _items.RemoveAt(index);
        _changes.OnNext(new(ChangeKind.Removed, index, old, default));
    }

    public void Clear()
    {
        if (_items.Count > 0)
        {
            _items.Clear();
            _changes.OnNext(new(ChangeKind.Cleared, 0, default, default));
        }
    }

    public List<T>.Enumerator GetEnumerator() => _items.GetEnumerator();

    IEnumerator<T> IEnumerable<T>.GetEnumerator() => GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
