using System.Diagnostics.CodeAnalysis;
using System.Text.Json;
using System.Text.Json.Serialization;
using System.Text.RegularExpressions;
using Kesh.Runtime;

namespace Kesh.Core.Text;

/// <summary>Formats texts and identifiers. <see cref="CutUtils"/> cuts texts.</summary>
public static partial class TextUtils
{
    private static readonly JsonSerializerOptions EnumsByName = new() { Converters = { new JsonStringEnumConverter() } };

    /// <summary>
    /// Replaces placeholders such as "{0}" and "{1:00}" with the values. If there are too few values, this is logged
    /// and the text stays unchanged.
    /// </summary>
    public static string F(this string format, params ReadOnlySpan<object?> args)
    {
        try
        {
            return string.Format(null, format, args);
        }
        catch (FormatException)
        {
            Log.Error($"This text can't be filled with {args.Length} values: {format}");
            return format;
        }
    }

    public static bool IsEmpty([NotNullWhen(false)] this string? s) => string.IsNullOrEmpty(s);

    /// <summary>Converts "battle_pass_window" to "BattlePassWindow".</summary>
    public static string CamelCase(this string? format) =>
        string.Concat((format ?? "").Split('_', StringSplitOptions.RemoveEmptyEntries).Select(ToUpperFirst));

    /// <summary>Converts "_value" to "Value". Texts that don't start with an underscore stay unchanged.</summary>
    public static string CamelCaseFromPrivateToPublic(this string str) =>
        str.Length >= 2 && str[0] == '_' ? ToUpperFirst(str[1..]) : str;

    public static string ToLowerCamelCase(this string str) => char.ToLowerInvariant(str[0]) + str[1..];

    /// <summary>Converts "BattlePassWindow" to "Battle Pass Window".</summary>
    public static string SplitWords(this string format) => InnerCapital().Replace(format, " $1");

    /// <summary>Converts the list to a JSON array, with enumerations by name.</summary>
    public static string ToJson<T>(this IReadOnlyList<T> list) => JsonSerializer.Serialize(list, EnumsByName);

    public static bool ContainsIgnoreCase(
        this string? source, string toCheck, StringComparison comp = StringComparison.InvariantCultureIgnoreCase) =>
        source?.Contains(toCheck, comp) == true;

    private static string ToUpperFirst(string part) => char.ToUpperInvariant(part[0]) + part[1..];

    [GeneratedRegex(@"(\B[A-Z])")]
    private static partial Regex InnerCapital();
}
