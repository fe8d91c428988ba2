using System.Diagnostics.CodeAnalysis;

namespace Kesh.Core.Collections;

public static class ListUtils
{
    public static T? Find<T>(this IReadOnlyList<T> list, Func<T, bool> predicate)
    {
        TryFindValue(list, predicate, out var result);
        return result;
    }

    public static List<T> FindAll<T>(this IReadOnlyList<T> list, Func<T, bool> predicate) => [.. list.Where(predicate)];

    public static bool TryFindValue<T>(
        this IReadOnlyList<T> list, Func<T, bool> predicate, [MaybeNullWhen(false)] out T result)
    {
        for (var i = 0; i < list.Count; i++)
        {
            if (predicate(list[i]))
            {
                result = list[i];
                return true;
            }
        }

        result = default;
        return false;
    }

    public static bool TryGetValue<T>(this IReadOnlyList<T> list, int index, [MaybeNullWhen(false)] out T result)
    {
        var found = index >= 0 && index < list.Count;
        result = found ? list[index] : default;
        return found;
    }

    public static bool IsFirst<T>(this IReadOnlyList<T> list, T item) => IndexOf(list, item) == 0;

    public static bool IsLast<T>(this IReadOnlyList<T> list, T item) => IndexOf(list, item) + 1 == list.Count;

    /// <summary>
    /// Returns the element that follows the item's first occurrence, or the default if there is none. If the item isn't
    /// in the list, returns the first element.
    /// </summary>
    public static T? NextItem<T>(this IReadOnlyList<T> list, T item)
    {
        list.TryGetValue(IndexOf(list, item) + 1, out var next);
        return next;
    }

    public static T? PrevItem<T>(this IReadOnlyList<T> list, T item)
    {
        list.TryGetValue(IndexOf(list, item) - 1, out var previous);
        return previous;
    }

    public static T? GetLast<T>(this IReadOnlyList<T>? list) => list is { Count: > 0 } ? list[^1] : default;

    public static HashSet<T> ToHashset<T>(this IReadOnlyList<T> list) => [.. list];

    /// <summary>
    /// Sorts the first <paramref name="length"/> elements of a short list without allocating memory. The comparer
    /// returns whether its first argument must come before the second. Equal elements keep their order.
    /// </summary>
    public static void InsertionSort<T>(this IList<T> list, int length, Func<T, T, bool> comparer)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan(length, list.Count);
        for (var i = 1; i < length; i++)
        {
            var item = list[i];
            var j = i;
            for (; j > 0 && comparer(item, list[j - 1]); j--)
            {
                list[j] = list[j - 1];
            }

            list[j] = item;
        }
    }

    private static int IndexOf<T>(IReadOnlyList<T> list, T item)
    {
        for (var i = 0; i < list.Count; i++)
        {
            if (EqualityComparer<T>.Default.Equals(list[i], item))
            {
                return i;
            }
        }

        return -1;
    }
}
