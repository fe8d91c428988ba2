/*
 * Holds an array as plain objects, with a part by position and a part by key that are stored
 * separately, and renders it as text. The int indexer reaches the first part and the string
 * indexer the second. AsString calls itself for nested arrays.
 */
using System.Globalization;
using System.Text;

namespace Kesh.Core.Amf3;

/// <summary>
/// An array as plain objects. Its values are strings, booleans, 32-bit integers, doubles, further arrays or null.
/// </summary>
public sealed class CMixArray(int fixedSize, int dynamicSize)
{
    /// <summary>
    /// The length is set on construction and the elements are null until assigned, whereas
    /// dynamicSize only reserves capacity.
    /// </summary>
    public object?[] Fixed { get; } = new object?[fixedSize];

    /// <summary>The values with keys, in the order in which they were added.</summary>
    public Dictionary<string, object?> Dynamic { get; } = new(dynamicSize);

    public int FixedLength => Fixed.Length;

    public object? this[int index]
    {
        get => Fixed[index];
        set => Fixed[index] = value;
    }

    public object? this[string key]
    {
        // Reading a missing key throws; assigning adds or replaces it.
        get => Dynamic[key];
        set => Dynamic[key] = value;
    }

    public static string AsString(object? value)
    {
        if (value is not CMixArray mix)
        {
            return value == null ? "NULL" : Convert.ToString(value, CultureInfo.InvariantCulture) ?? "";
        }

        var text = new StringBuilder();
        // Keyed values take precedence: if there are any, the list isn't shown. One entry a with 1
        // gives "{ a=1;  }".
        if (mix.Dynamic.Count > 0)
        {
            text.Append("{ ");
            foreach (var (key, child) in mix.Dynamic)
            {
                text.Append(key).Append('=').Append(AsString(child)).Append("; ");
            }

            return text.Append(" }").ToString();
        }

        if (mix.Fixed.Length == 0)
        {
            return "";
        }

        text.Append("[ ");
        foreach (var child in mix.Fixed)
        {
            text.Append(AsString(child)).Append("; ");
        }

        return text.Append(" ]").ToString();
    }

    /// <summary>
    /// Null gives 0, but a text that isn't a whole number throws.
    /// </summary>
    public int Int(int index) => Convert.ToInt32(Fixed[index], CultureInfo.InvariantCulture);

    public CMixArray? Ary(int index) => Fixed[index] as CMixArray;

    public override string ToString() => AsString(this);
}
