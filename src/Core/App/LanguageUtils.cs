namespace Kesh.Core.App;

/// <summary>Finds the codes that the servers and the game's texts use for languages.</summary>
public static class LanguageUtils
{
    private const string Default = "ru";

    // Keep unusual codes such as "sb", "iw" and "in". Content in these languages must use the same codes.
    private static readonly Dictionary<string, string> Codes = new()
    {
        ["Afrikaans"] = "af", ["Arabic"] = "ar", ["Basque"] = "eu", ["Belarusian"] = "ru", ["Bulgarian"] = "bg",
        ["Catalan"] = "ca", ["Chinese"] = "zhs", ["Czech"] = "cs", ["Danish"] = "da", ["Dutch"] = "nl",
        ["English"] = "en", ["Estonian"] = "et", ["Faroese"] = "fo", ["Finnish"] = "fi", ["French"] = "fr",
        ["German"] = "de", ["Greek"] = "el", ["Hebrew"] = "iw", ["Hungarian"] = "hu", ["Icelandic"] = "is",
        ["Indonesian"] = "in", ["Italian"] = "it", ["Japanese"] = "ja", ["Korean"] = "ko", ["Latvian"] = "lv",
        ["Lithuanian"] = "lt", ["Norwegian"] = "no", ["Polish"] = "pl", ["Portuguese"] = "pt", ["Romanian"] = "ro",
        ["Russian"] = "ru", ["Serbo-Croatian"] = "sh", ["Slovak"] = "sk", ["Slovenian"] = "sl", ["Spanish"] = "es",
        ["Swedish"] = "sb", ["Thai"] = "th", ["Turkish"] = "tr", ["Ukrainian"] = "ru", ["Vietnamese"] = "vi",
        ["Chinese Simplified"] = "zhs", ["Chinese Traditional"] = "zht",
    };

    /// <summary>Returns the code for the English name of a language, or "ru" if it is unknown.</summary>
    public static string ToTwoLowerLetterIso(string language) => Codes.GetValueOrDefault(language, Default);

    /// <summary>Returns the English name of a language with this code, or null if the code is unknown.</summary>
    public static string? FindName(string code) => Codes.FirstOrDefault(language => language.Value == code).Key;

    /// <summary>
    /// Returns the result of <see cref="ToTwoLowerLetterIso"/> for the device's language, or "en" if that code isn't
    /// available.
    /// </summary>
    public static string GetSystemLanguageCode(string systemLanguage, IEnumerable<string> available)
    {
        var code = ToTwoLowerLetterIso(systemLanguage);
        return available.Contains(code) ? code : "en";
    }

    /// <summary>
    /// Returns the code of the language that the player has chosen. If they haven't chosen one, returns the result of
    /// <see cref="GetSystemLanguageCode"/>.
    /// </summary>
    public static string GetLanguageCode(string? chosen, string systemLanguage, IEnumerable<string> available) =>
        chosen ?? GetSystemLanguageCode(systemLanguage, available);
}
