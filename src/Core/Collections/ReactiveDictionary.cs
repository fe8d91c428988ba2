using System.Collections;
using System.Diagnostics.CodeAnalysis;
using R3;

namespace Kesh.Core.Collections;

/// <param name="Key">The changed key; the default if the dictionary was cleared.</param>
/// <param name="Old">The value before the change, if there was one.</param>
/// <param name="New">The value after the change, if there is one.</param>
public readonly record struct DictionaryChange<TKey, TValue>(ChangeKind Kind, TKey? Key, TValue? Old, TValue? New);

/// <summary>A dictionary that notifies its observers of every change.</summary>
public sealed class ReactiveDictionary<TKey, TValue> : IReadOnlyDictionary<TKey, TValue>
    where TKey : notnull
{
    private readonly Dictionary<TKey, TValue> _items = [];
    private readonly Subject<DictionaryChange<TKey, TValue>> _changes = new();

    public Observable<DictionaryChange<TKey, TValue>> Changes => _changes;

    public int Count => _items.Count;

    public IEnumerable<TKey> Keys => _items.Keys;

    public IEnumerable<TValue> Values => _items.Values;

    /// <summary>The key's value. Setting it adds the key if it is missing.</summary>
    public TValue this[TKey key]
    {
        get => _items[key];
        set
        {
            var kind = _items.TryGetValue(key, out var old) ? ChangeKind.Replaced : ChangeKind.Added;
            _items[key] = value;
            _changes.OnNext(new(kind, key, old, value));
        }
    }

    public bool ContainsKey(TKey key) => _items.ContainsKey(key);

    public bool TryGetValue(TKey key, [MaybeNullWhen(false)] out TValue value) => _items.TryGetValue(key, out value);

    public bool Remove(TKey key)
    {
        if (!_items.Remove(key, out var old))
        {
            return false;
        }

        _changes.OnNext(new(ChangeKind.Removed, key, old, default));
        return true;
    }

    public void Clear()
    {
        if (_items.Count > 0)
        {
            _items.Clear();
            _changes.OnNext(new(ChangeKind.Cleared, default, default, default));
        }
    }

    public Dictionary<TKey, TValue>.Enumerator GetEnumerator() => _items.GetEnumerator();

    IEnumerator<KeyValuePair<TKey, TValue>> IEnumerable<KeyValuePair<TKey, TValue>>.GetEnumerator() => GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
