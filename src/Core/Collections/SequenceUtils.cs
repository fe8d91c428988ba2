using System.Diagnostics.CodeAnalysis;

namespace Kesh.Core.Collections;

public static class SequenceUtils
{
    /// <summary>The element with the greatest key, the earliest of equal ones.</summary>
    public static T? FindMax<T, TKey>(this IEnumerable<T> sequence, Func<T, TKey> key) => Best(sequence, key, 1);

    /// <summary>The element with the smallest key, the earliest of equal ones.</summary>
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

    /// <summary>False for null, even if null is among the candidates.</summary>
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
