using System.Diagnostics.CodeAnalysis;
using System.Text.Json;
using System.Text.Json.Serialization;
using System.Text.RegularExpressions;
using Kesh.Runtime;

namespace Kesh.Core.Text;

/// <summary>Formatting and the forms of identifiers. Cutting texts is in <see cref="CutUtils"/>.</summary>
public static partial class TextUtils
{
    private static readonly JsonSerializerOptions EnumsByName = new() { Converters = { new JsonStringEnumConverter() } };

    /// <summary>Fills "{0}", "{1:00}" and so on. An author's text that asks for more stays as it is, and is logged.</summary>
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

    /// <summary>battle_pass_window becomes BattlePassWindow.</summary>
    public static string CamelCase(this string? format) =>
        string.Concat((format ?? "").Split('_', StringSplitOptions.RemoveEmptyEntries).Select(ToUpperFirst));

    /// <summary>_value becomes Value; a text without the underscore stays.</summary>
    public static string CamelCaseFromPrivateToPublic(this string str) =>
        str.Length >= 2 && str[0] == '_' ? ToUpperFirst(str[1..]) : str;

    public static string ToLowerCamelCase(this string str) => char.ToLowerInvariant(str[0]) + str[1..];

    /// <summary>BattlePassWindow becomes Battle Pass Window.</summary>
    public static string SplitWords(this string format) => InnerCapital().Replace(format, " $1");

    /// <summary>A JSON array; members of enumerations stand there by name.</summary>
    public static string ToJson<T>(this IReadOnlyList<T> list) => JsonSerializer.Serialize(list, EnumsByName);

    public static bool ContainsIgnoreCase(
        this string? source, string toCheck, StringComparison comp = StringComparison.InvariantCultureIgnoreCase) =>
        source?.Contains(toCheck, comp) == true;

    private static string ToUpperFirst(string part) => char.ToUpperInvariant(part[0]) + part[1..];

    [GeneratedRegex(@"(\B[A-Z])")]
    private static partial Regex InnerCapital();
}
