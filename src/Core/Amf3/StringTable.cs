namespace Kesh.Core.Amf3;

/// <summary>Numbers texts in the order in which they first come. Callers bring the hash: keys know theirs.</summary>
internal sealed class StringTable
{
    private (string Text, int Hash, int Next)[] _entries = new (string, int, int)[16];
    private int[] _buckets = new int[16];
    private int _count;

    /// <summary>The text's number, or -1 if it is new; then it gets the next one.</summary>
    public int FindOrAdd(string text, int hash)
    {
        for (var i = _buckets[hash & (_buckets.Length - 1)] - 1; i >= 0; i = _entries[i].Next)
        {
            ref var entry = ref _entries[i];
            if (entry.Hash == hash && entry.Text == text)
            {
                return i;
            }
        }

        if (_count == _entries.Length)
        {
            Grow();
        }

        _entries[_count] = (text, hash, 0);
        Link(_count++);
        return -1;
    }

    private void Grow()
    {
        Array.Resize(ref _entries, _count * 2);
        _buckets = new int[_count * 2];
        for (var i = 0; i < _count; i++)
        {
            Link(i);
        }
    }

    private void Link(int at)
    {
        ref var bucket = ref _buckets[_entries[at].Hash & (_buckets.Length - 1)];
        _entries[at].Next = bucket - 1;
        bucket = at + 1;
    }
}
