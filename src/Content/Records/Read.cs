using System.Globalization;
using Kesh.Core.Amf3;

namespace Kesh.Content.Records;

/// <summary>The rules for reading values, which generated readers use.</summary>
public static class Read
{
    /// <summary>
    /// An empty object that is used in place of each missing one. It is shared, so readers must not change it.
    /// </summary>
    private static readonly Amf Nothing = new();

    public static string Text(Amf data, string key) => LineBreaks(data.GetString(key, ""));

    public static string RawText(Amf data, string key) => data.GetString(key, "");

    /// <summary>Replaces each backslash followed by n with a line break.</summary>
    public static string LineBreaks(string text) => text.Contains('\\') ? text.Replace("\\n", "\n") : text;

    public static float Float(Amf data, string key) => (float)data.GetDouble(key, 0);

    public static bool Flag(Amf data, string key) => data.GetInt(key, 0) > 0;

    public static TimeSpan Seconds(Amf data, string key) => TimeSpan.FromSeconds(data.GetInt(key, 0));

    public static TimeSpan Minutes(Amf data, string key) => TimeSpan.FromMinutes(data.GetInt(key, 0));

    public static DateTime Date(Amf data, string key) => DateTime.UnixEpoch.AddSeconds(data.GetDouble(key, 0));

    public static T Enum<T>(Amf data, string key, T none)
        where T : struct, Enum => Enum(data.GetString(key, ""), none);

    /// <summary>
    /// Parses the exact name or the number of a member. Numbers that no member has are accepted, too. Returns
    /// <paramref name="none"/> if the text can't be parsed.
    /// </summary>
    public static T Enum<T>(string text, T none)
        where T : struct, Enum => System.Enum.TryParse(typeof(T), text, out var value) ? (T)value : none;

    public static Amf Child(Amf data, string key) => data.Content.TryGetValue(key, out var child) ? child : Nothing;

    /// <summary>
    /// Reads all entries that have keys. If there are none, it reads the indexed entries instead. Null entries are left
    /// out.
    /// </summary>
    public static List<T> List<T>(Storage storage, Amf data, Func<Storage, Amf, T> create)
    {
        var list = new List<T>(Size(data));
        if (!data.IsEmpty())
        {
            foreach (var entry in data)
            {
                if (!IsNone(entry.Value))
                {
                    list.Add(create(storage, entry.Value));
                }
            }
        }

        return list;
    }

    public static List<int> Ints(Amf data) => List(null!, data, static (_, entry) => entry.IntValue());

    public static List<string> Texts(Amf data) => List(null!, data, static (_, entry) => entry.StringValue());

    public static List<float> Floats(Amf data) => List(null!, data, static (_, entry) => Single(entry));

    public static List<T> Enums<T>(Amf data, T none)
        where T : struct, Enum
    {
        var list = new List<T>(Size(data));
        foreach (var text in Texts(data))
        {
            list.Add(Enum(text, none));
        }

        return list;
    }

    /// <summary>Reads ids of other records. Throws if the data has keys.</summary>
    public static int[] Ids(Amf data)
    {
        if (data.AssocSize() > 0)
        {
            throw new InvalidCastException("A list of ids must be dense, not a map");
        }

        var size = data.IndexedSize();
        if (size == 0)
        {
            return [];
        }

        var ids = new int[size];
        for (var i = 0; i < size; i++)
        {
            ids[i] = data[i].IntValue();
        }

        return ids;
    }

    public static Dictionary<string, int> Refill(Dictionary<string, int>? map, Amf data) =>
        Refill(map, data, static key => key, static value => value.IntValue());

    public static Dictionary<string, float> Refill(Dictionary<string, float>? map, Amf data) =>
        Refill(map, data, static key => key, Single);

    public static Dictionary<string, string> Refill(Dictionary<string, string>? map, Amf data) =>
        Refill(map, data, static key => key, static value => value.StringValue());

    public static Dictionary<int, int> Refill(Dictionary<int, int>? map, Amf data) =>
        Refill(map, data, IntKey, static value => value.IntValue());

    public static Dictionary<int, float> Refill(Dictionary<int, float>? map, Amf data) =>
        Refill(map, data, IntKey, Single);

    public static Dictionary<int, string> Refill(Dictionary<int, string>? map, Amf data) =>
        Refill(map, data, IntKey, static value => value.StringValue());

    /// <summary>Clears the map and fills it again, so that existing references see the new values.</summary>
    private static Dictionary<TKey, TValue> Refill<TKey, TValue>(
        Dictionary<TKey, TValue>? map, Amf data, Func<string, TKey> key, Func<Amf, TValue> value)
        where TKey : notnull
    {
        map ??= [];
        map.Clear();
        if (data.AssocSize() == 0 && data.IndexedSize() > 0)
        {
            throw new InvalidCastException("A map must have keys, not a dense list");
        }

        foreach (var entry in data.Content)
        {
            map.Add(key(entry.Key), value(entry.Value));
        }

        return map;
    }

    private static int IntKey(string key) =>
        int.TryParse(key, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var number) ? number : int.MinValue;

    private static float Single(Amf value) => value.IsString()
        ? float.Parse(value.StringValue(), NumberStyles.Float, CultureInfo.InvariantCulture)
        : (float)value.DoubleValue();

    private static int Size(Amf data) => data.AssocSize() > 0 ? data.AssocSize() : data.IndexedSize();

    private static bool IsNone(Amf? entry) => entry is null || entry.GetAmfType() is AmfType.Null or AmfType.Undefined;
}
