using System.Collections;
using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using System.Runtime.CompilerServices;

namespace Kesh.Core.Amf3;

/// <summary>
/// The content of an array: children with keys, in the order in which they were added, and a list. As a dictionary, it
/// contains only the children with keys.
/// </summary>
public sealed class AmfContent : IReadOnlyDictionary<string, Amf>
{
    /// <summary>Up to this number of entries, searching them one by one is faster than a hash table.</summary>
    private const int SmallSize = 8;

    /// <summary>
    /// Up to this number of new entries, duplicates are found by comparing the entries with each other. For more
    /// entries, a hash table is used.
    /// </summary>
    private const int MaxCompared = 32;

    private Entry[] _entries = [];
    private int[]? _buckets;
    private Amf[] _dense = [];
    private int _denseCount;

    public int Count { get; private set; }

    public IEnumerable<string> Keys
    {
        get
        {
            for (var i = 0; i < Count; i++)
            {
                yield return _entries[i].Key;
            }
        }
    }

    public IEnumerable<Amf> Values
    {
        get
        {
            for (var i = 0; i < Count; i++)
            {
                yield return _entries[i].Value;
            }
        }
    }

    internal Span<Amf> Dense => _dense.AsSpan(0, _denseCount);

    internal ReadOnlySpan<Entry> Entries => _entries.AsSpan(0, Count);

    public Amf this[string key] =>
        TryGetValue(key, out var value) ? value : throw new KeyNotFoundException($"There is no key '{key}'.");

    public bool ContainsKey(string key) => Find(key, key.GetHashCode()) >= 0;

    public bool TryGetValue(string key, [MaybeNullWhen(false)] out Amf value)
    {
        var at = Find(key, key.GetHashCode());
        value = at >= 0 ? _entries[at].Value : null;
        return at >= 0;
    }

    public Enumerator GetEnumerator() => new(this);

    IEnumerator<KeyValuePair<string, Amf>> IEnumerable<KeyValuePair<string, Amf>>.GetEnumerator() => GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    internal void Add(Amf value)
    {
        if (_denseCount == _dense.Length)
        {
            Array.Resize(ref _dense, Math.Max(4, _denseCount * 2));
        }

        _dense[_denseCount++] = value;
    }

    /// <summary>Allocates memory for this number of list elements. The list must still be empty.</summary>
    internal void ReserveDense(int count) => _dense = new Amf[count];

    internal void Set(string key, Amf value) => Set(key, key.GetHashCode(), value);

    /// <summary>Sets the value of a key. An existing key keeps its position.</summary>
    internal void Set(string key, int hash, Amf value)
    {
        var at = Find(key, hash);
        if (at >= 0)
        {
            _entries[at].Value = value;
            return;
        }

        if (Count == _entries.Length)
        {
            Array.Resize(ref _entries, Count == 0 ? 4 : Count * 2);
        }

        _entries[Count] = new Entry { Key = key, Hash = hash, Value = value };
        if (_buckets != null && Count < _buckets.Length)
        {
            Link(_entries, _buckets, Count);
        }
        else
        {
            _buckets = null;
        }

        Count++;
    }

    internal void Reserve(int count) => _entries = new Entry[count];

    /// <summary>
    /// Adds an entry without checking whether its key exists. Call <see cref="Reserve"/> before the first entry, and
    /// <see cref="Settle"/> right after the last.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal void Append(string key, int hash, Amf value)
    {
        if (Count == _entries.Length)
        {
            Array.Resize(ref _entries, Count * 2);
        }

        ref var entry = ref _entries[Count++];
        entry.Key = key;
        entry.Hash = hash;
        entry.Value = value;
    }

    /// <summary>Removes duplicate keys. The first position and the last value of each key are kept.</summary>
    internal void Settle()
    {
        if (Count < _entries.Length / 2)
        {
            Array.Resize(ref _entries, Count);
        }

        var entries = Entries;
        if (entries.Length > MaxCompared || !AreKeysDifferent(entries))
        {
            _entries = new Entry[entries.Length];
            Count = 0;
            foreach (ref readonly var entry in entries)
            {
                Set(entry.Key, entry.Hash, entry.Value);
            }
        }
    }

    internal void Remove(string key)
    {
        var at = Find(key, key.GetHashCode());
        if (at < 0)
        {
            return;
        }

        Count--;
        Array.Copy(_entries, at + 1, _entries, at, Count - at);
        _entries[Count] = default;
        _buckets = null;
    }

    /// <summary>
    /// Whether no two entries have the same hash. A hash is compared with others only if its last six bits have
    /// occurred before.
    /// </summary>
    private static bool AreKeysDifferent(ReadOnlySpan<Entry> entries)
    {
        var endings = 0UL;
        for (var i = 0; i < entries.Length; i++)
        {
            var hash = entries[i].Hash;
            var ending = 1UL << hash;
            if ((endings & ending) != 0)
            {
                foreach (ref readonly var earlier in entries[..i])
                {
                    if (earlier.Hash == hash)
                    {
                        return false;
                    }
                }
            }

            endings |= ending;
        }

        return true;
    }

    private int Find(string key, int hash)
    {
        var entries = _entries;
        if (Count <= SmallSize)
        {
            for (var i = 0; i < Count; i++)
            {
                if (entries[i].Hash == hash && entries[i].Key == key)
                {
                    return i;
                }
            }

            return -1;
        }

        var buckets = _buckets ??= CreateBuckets();
        for (var i = buckets[hash & (buckets.Length - 1)] - 1; i >= 0; i = entries[i].Next)
        {
            if (entries[i].Hash == hash && entries[i].Key == key)
            {
                return i;
            }
        }

        return -1;
    }

    /// <summary>
    /// Creates the hash table only when it is needed, because many decoded values are never looked up.
    /// </summary>
    private int[] CreateBuckets()
    {
        var buckets = new int[BitOperations.RoundUpToPowerOf2((uint)_entries.Length)];
        for (var i = 0; i < Count; i++)
        {
            Link(_entries, buckets, i);
        }

        return buckets;
    }

    private static void Link(Entry[] entries, int[] buckets, int at)
    {
        ref var bucket = ref buckets[entries[at].Hash & (buckets.Length - 1)];
        entries[at].Next = bucket - 1;
        bucket = at + 1;
    }

    public struct Enumerator(AmfContent content) : IEnumerator<KeyValuePair<string, Amf>>
    {
        private int _at = -1;

        public readonly KeyValuePair<string, Amf> Current =>
            new(content._entries[_at].Key, content._entries[_at].Value);

        readonly object IEnumerator.Current => Current;

        public bool MoveNext() => ++_at < content.Count;

        public void Reset() => _at = -1;

        public readonly void Dispose()
        {
        }
    }

    internal struct Entry
    {
        public string Key;
        public Amf Value;
        public int Hash;
        public int Next;
    }
}
