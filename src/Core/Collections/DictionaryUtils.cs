namespace Kesh.Core.Collections;

/// <summary>
/// Lookups by value or condition. Entries are searched in the order in which they were added. After a removal, the
/// order can differ.
/// </summary>
public static class DictionaryUtils
{
    /// <summary>Adds to the number under the key. A missing key counts as 0.</summary>
    public static void AddValueAlways<TKey>(this Dictionary<TKey, int> dict, TKey key, int value)
        where TKey : notnull => dict[key] = dict.GetValueOrDefault(key) + value;

    public static void SetValueAlways<TKey, TValue>(this Dictionary<TKey, TValue> dict, TKey key, TValue value)
        where TKey : notnull => dict[key] = value;

    public static TValue GetValueAlways<TKey, TValue>(
        this IReadOnlyDictionary<TKey, TValue> dict, TKey key, TValue defaultValue) =>
        dict.TryGetValue(key, out var value) ? value : defaultValue;

    public static TKey? FindKey<TKey, TValue>(this IReadOnlyDictionary<TKey, TValue> dictionary, TValue value) =>
        dictionary.FirstOrDefault(entry => EqualityComparer<TValue>.Default.Equals(entry.Value, value)).Key;

    public static TKey? FindKey<TKey, TValue>(
        this IReadOnlyDictionary<TKey, TValue> dictionary, Func<TKey, bool> pred) =>
        dictionary.FirstOrDefault(entry => pred(entry.Key)).Key;

    public static TKey? FindKey<TKey, TValue>(
        this IReadOnlyDictionary<TKey, TValue> dictionary, Func<TValue, bool> pred) =>
        dictionary.FirstOrDefault(entry => pred(entry.Value)).Key;

    public static TValue? FindValue<TKey, TValue>(
        this IReadOnlyDictionary<TKey, TValue> dictionary, Func<TKey, bool> pred) =>
        dictionary.FirstOrDefault(entry => pred(entry.Key)).Value;

    public static TValue? FindValue<TKey, TValue>(
        this IReadOnlyDictionary<TKey, TValue> dictionary, Func<TValue, bool> pred) =>
        dictionary.Values.FirstOrDefault(pred);

    public static List<TValue> FindValues<TKey, TValue>(
        this IReadOnlyDictionary<TKey, TValue> dictionary, Func<TValue, bool> pred) =>
        [.. dictionary.Values.Where(pred)];

    /// <summary>Returns the greatest value. If several are equal, it is the first one.</summary>
    public static TValue? FindMaxValue<TKey, TValue>(this IReadOnlyDictionary<TKey, TValue> dictionary)
        where TValue : IComparable<TValue> => dictionary.Values.FindMax(value => value);

    public static TValue? FirstOrDefaultValue<TKey, TValue>(this IReadOnlyDictionary<TKey, TValue> dictionary) =>
        dictionary.Values.FirstOrDefault();

    public static TValue? FirstOrDefaultValue<TKey, TValue>(
        this IReadOnlyDictionary<TKey, TValue> dictionary, Func<TValue, bool> pred) =>
        dictionary.Values.FirstOrDefault(pred);
}
