using System.Globalization;
using System.Numerics;

namespace Kesh.Client.Ui.Markup;

/// <summary>
/// An element of a markup file, such as that of a window. Its attributes keep their order. Objects of this class never
/// change.
/// </summary>
/// <param name="use">The "use" element through which another file includes this element; null if there is none.</param>
public sealed class MarkupElement(
    string name, string file, int line, KeyValuePair<string, string>[] attributes, MarkupElement[] children,
    MarkupElement? use = null)
{
    /// <summary>
    /// Maximum number of members of an enumeration that an error message lists. If there are more, the message lists
    /// none.
    /// </summary>
    private const int MaxNamed = 12;

    public string Name => name;

    /// <summary>Path of the file in the folder of screens.</summary>
    public string File => file;

    public int Line => line;

    public IReadOnlyList<KeyValuePair<string, string>> Attributes => attributes;

    public IReadOnlyList<MarkupElement> Children => children;

    /// <summary>The attribute's text, or null.</summary>
    public string? this[string attribute]
    {
        get
        {
            foreach (var (key, value) in attributes)
            {
                if (key == attribute)
                {
                    return value;
                }
            }

            return null;
        }
    }

    public bool Has(string attribute) => this[attribute] != null;

    public string Required(string attribute) => this[attribute] ?? throw Fault($"<{name}> needs {attribute}=\"…\"");

    public bool Is(string attribute, bool otherwise = false) => this[attribute] is { } text ? ReadBool(text) : otherwise;

    public float Number(string attribute, float otherwise = 0f) => this[attribute] is { } text ? ReadNumber(text) : otherwise;

    public float[]? Numbers(string attribute) => this[attribute] is { } text ? ReadNumbers(text) : null;

    /// <summary>
    /// Reads the attribute as a member of an enumeration. Returns <paramref name="otherwise"/> if the attribute is
    /// missing.
    /// </summary>
    public T Member<T>(string attribute, T otherwise = default)
        where T : struct, Enum => this[attribute] is { } text ? ReadMember<T>(text) : otherwise;

    public bool ReadBool(string text) => text switch
    {
        "true" => true,
        "false" => false,
        _ => throw Fault($"\"{text}\" should be true or false"),
    };

    public float ReadNumber(ReadOnlySpan<char> text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var value) && float.IsFinite(value)
            ? value
            : throw Fault($"\"{text}\" is no number");

    public float[] ReadNumbers(string text)
    {
        var words = Words(text);
        var numbers = new float[words.Length];
        for (var i = 0; i < words.Length; i++)
        {
            numbers[i] = ReadNumber(words[i]);
        }

        return numbers;
    }

    /// <summary>Reads two numbers. A single number is used for both.</summary>
    public Vector2 ReadPair(string text) => ReadNumbers(text) switch
    {
        [var both] => new Vector2(both),
        [var x, var y] => new Vector2(x, y),
        _ => throw Fault($"\"{text}\" should be two numbers"),
    };

    /// <summary>
    /// Reads the distances for left, top, right and bottom. One number applies to all four. With two numbers, the first
    /// applies to left and right, the second to top and bottom.
    /// </summary>
    public Vector4 ReadEdges(string text) => ReadNumbers(text) switch
    {
        [var all] => new Vector4(all),
        [var sides, var ends] => new Vector4(sides, ends, sides, ends),
        [var left, var top, var right, var bottom] => new Vector4(left, top, right, bottom),
        _ => throw Fault($"\"{text}\" should be one, two or four numbers"),
    };

    /// <summary>
    /// Reads a member of an enumeration. Its words may be joined with hyphens, so "top-left" is TopLeft.
    /// </summary>
    public T ReadMember<T>(string text)
        where T : struct, Enum
    {
        // The runtime would compile the generic methods of Enum for each enumeration, which takes time at the start.
        var kind = typeof(T);
        if (Enum.TryParse(kind, text, out var value) && Enum.IsDefined(kind, value) && !char.IsAsciiDigit(text[^1]))
        {
            return (T)value;
        }

        return Enum.TryParse(kind, text.Replace("-", ""), ignoreCase: true, out value) && Enum.IsDefined(kind, value) && !int.TryParse(text, out _)
            ? (T)value
            : throw NoMember(kind, text);
    }

    public MarkupException NoMember(Type kind, string text)
    {
        var known = Enum.GetNames(kind);
        var hint = known.Length <= MaxNamed ? $", only {string.Join(", ", known)}" : "";
        return Fault($"{kind.Name} has no {text}{hint}");
    }

    public static string[] Words(string text) => text.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    /// <summary>
    /// Creates an error that names the element's file and line, and any "use" elements through which the file is
    /// included.
    /// </summary>
    public MarkupException Fault(string problem) =>
        use?.Fault($"in {file}:{line}: {problem}") ?? new MarkupException(file, line, problem);

    public override string ToString() => $"{file}:{line}: <{name}>";
}
