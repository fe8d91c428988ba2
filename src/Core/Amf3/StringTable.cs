using System.Numerics;
using System.Runtime.CompilerServices;

namespace Kesh.Core.Amf3;

/// <summary>
/// Gives each text of a message a number, in the order of first use. Callers pass the text's hash, because it is
/// already stored with each key. Tables are large and short-lived, so each thread keeps one for its next message.
/// </summary>
internal sealed class StringTable
{
    private const int LargestKept = 1 << 14;

    [ThreadStatic]
    private static StringTable? _spare;

    private Entry[] _entries = new Entry[64];
    private int[] _buckets = new int[64];
    private int _lastKey;

    public int Count { get; private set; }

    public static StringTable Rent()
    {
        var table = _spare ?? new StringTable();
        _spare = null;
        return table;
    }

    public void Return()
    {
        if (_entries.Length > LargestKept)
        {
            return;
        }

        // Clear only the entries that were used, so that a small message isn't slowed down by an earlier large one.
        Array.Clear(_entries, 0, Count);
        var used = Math.Max(64, (int)BitOperations.RoundUpToPowerOf2((uint)Count));
        _buckets = used == _buckets.Length ? _buckets : new int[used];
        Array.Clear(_buckets);
        Count = 0;
        _lastKey = 0;
        _spare = this;
    }

    /// <summary>
    /// Like <see cref="FindOrAdd"/>, but faster if the keys come in the same order as before, as they mostly do in a
    /// list of records.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public int FindOrAddKey(string key, int hash)
    {
        var entries = _entries;
        var guess = entries[_lastKey].Follower;
        if (ReferenceEquals(entries[guess].Text, key))
        {
            _lastKey = guess;
            return guess;
        }

        return FindOrAddOtherKey(key, hash);
    }

    private int FindOrAddOtherKey(string key, int hash)
    {
        var found = FindOrAdd(key, hash);
        var index = found < 0 ? Count - 1 : found;
        _entries[_lastKey].Follower = index;
        _lastKey = index;
        return found;
    }

    /// <summary>Returns the text's number, or -1 if the text is new. A new text gets the next number.</summary>
    public int FindOrAdd(string text, int hash)
    {
        var entries = _entries;
        for (var i = _buckets[hash & (_buckets.Length - 1)] - 1; i >= 0; i = entries[i].Next)
        {
            ref var entry = ref entries[i];
            if (entry.Hash == hash && (ReferenceEquals(entry.Text, text) || entry.Text == text))
            {
                return i;
            }
        }

        if (Count == _entries.Length)
        {
            Array.Resize(ref _entries, Count * 2);
        }

        _entries[Count] = new Entry { Text = text, Hash = hash };
        if (Count == _buckets.Length)
        {
            _buckets = new int[Count * 2];
            for (var i = 0; i < Count; i++)
            {
                Link(i);
            }
        }

        Link(Count++);
        return -1;
    }

    private void Link(int at)
    {
        ref var bucket = ref _buckets[_entries[at].Hash & (_buckets.Length - 1)];
        _entries[at].Next = bucket - 1;
        bucket = at + 1;
    }

    private struct Entry
    {
        public string Text;
        public int Hash;
        public int Next;

        /// <summary>Index of the key that most recently came after this one.</summary>
        public int Follower;
    }
}
