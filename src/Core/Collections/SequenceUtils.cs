using System.Diagnostics.CodeAnalysis;

namespace Kesh.Core.Collections;

public static class SequenceUtils
{
    /// <summary>Returns the element with the greatest key. If several are equal, it is the first one.</summary>
    public static T? FindMax<T, TKey>(this IEnumerable<T> sequence, Func<T, TKey> key) => Best(sequence, key, 1);

    /// <summary>Returns the element with the smallest key. If several are equal, it is the first one.</summary>
    public static T? FindMin<T, TKey>(this IEnumerable<T> sequence, Func<T, TKey> key) => Best(sequence, key, -1);

    public static T? GetFirst<T>(this IEnumerable<T> sequence) => sequence.FirstOrDefault();

    public static T GetFirstOrDefault<T>(this IEnumerable<T> sequence, T defaultValue) =>
        sequence.FirstOrDefault(defaultValue);

    public static T? GetLast<T>(this IEnumerable<T> sequence) => sequence.LastOrDefault();

    public static bool HasIndex<T>(this IEnumerable<T>? sequence, int index) =>
        sequence != null && index >= 0 && index < sequence.Count();

    public static bool IsNullOrEmpty<T>([NotNullWhen(false)] this IEnumerable<T>? sequence) =>
        sequence == null || !sequence.Any();

    public static void AddRange<T>(this HashSet<T> set, IEnumerable<T> sequence) => set.UnionWith(sequence);

    /// <summary>Whether the item equals one of the candidates. Always false for null.</summary>
    public static bool IsOneOf<T>(this T item, params ReadOnlySpan<T> candidates)
    {
        if (item is null)
        {
            return false;
        }

        foreach (var candidate in candidates)
        {
            if (EqualityComparer<T>.Default.Equals(item, candidate))
            {
                return true;
            }
        }

        return false;
    }

    public static void DisposeAndSetNull<T>(ref T? field)
        where T : class, IDisposable
    {
        field?.Dispose();
        field = null;
    }

    private static T? Best<T, TKey>(IEnumerable<T> sequence, Func<T, TKey> key, int sign)
    {
        T? best = default;
        TKey? bestKey = default;
        var any = false;
        foreach (var item in sequence)
        {
            var itemKey = key(item);
            if (!any || Comparer<TKey>.Default.Compare(itemKey, bestKey!) * sign > 0)
            {
                (best, bestKey, any) = (item, itemKey, true);
            }
        }

        return best;
    }
}
