using System.Collections;

namespace Kesh.Content.Records;

/// <summary>
/// The records for a list of ids. Each is looked up when it is used, and is null if it doesn't exist. A foreach loop
/// over the list allocates nothing.
/// </summary>
public readonly struct RefList<T>(int[] ids, Dictionary<int, T>? records) : IReadOnlyList<T?>
    where T : ContentEntity
{
    public ReadOnlySpan<int> Ids => ids;

    public int Count => ids.Length;

    public T? this[int index] => records?.GetValueOrDefault(ids[index]);

    public Enumerator GetEnumerator() => new(this);

    IEnumerator<T?> IEnumerable<T?>.GetEnumerator() => GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    public struct Enumerator(RefList<T> list) : IEnumerator<T?>
    {
        private int _at = -1;

        public readonly T? Current => list[_at];

        readonly object? IEnumerator.Current => Current;

        public bool MoveNext() => ++_at < list.Count;

        public void Reset() => _at = -1;

        public readonly void Dispose()
        {
        }
    }
}
