namespace Kesh.Client.Ui.Links;

internal static class RoleNames
{
    /// <summary>
    /// Reads a text such as "ButtonRole.Ok". Returns <paramref name="value"/> if the text isn't valid.
    /// </summary>
    public static T Read<T>(string text, T value)
        where T : struct, Enum
    {
        var prefix = typeof(T).Name + ".";
        return text.StartsWith(prefix, StringComparison.Ordinal) && Enum.TryParse(typeof(T), text[prefix.Length..], out var read) ? (T)read : value;
    }
}
