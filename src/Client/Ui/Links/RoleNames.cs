namespace Kesh.Client.Ui.Links;

internal static class RoleNames
{
    /// <summary>Reads "ButtonRole.Ok"; what names no member leaves the value as it was.</summary>
    public static T Read<T>(string text, T value)
        where T : struct, Enum
    {
        var prefix = typeof(T).Name + ".";
        return text.StartsWith(prefix, StringComparison.Ordinal) && Enum.TryParse(text[prefix.Length..], out T read) ? read : value;
    }
}
