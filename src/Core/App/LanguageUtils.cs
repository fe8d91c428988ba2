namespace Kesh.Core.App;

/// <summary>A device's language and the code by which servers and texts know it.</summary>
public static class LanguageUtils
{
    private const string Default = "ru";

    // The servers' codes, some of them unusual ("sb", "iw", "in"): they are keys, not names.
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

    /// <summary>The code of a language named in English.</summary>
    public static string ToTwoLowerLetterIso(string language) => Codes.GetValueOrDefault(language, Default);

    /// <summary>The device's language if the game speaks it, else English.</summary>
    public static string GetSystemLanguageCode(string systemLanguage, IEnumerable<string> available)
    {
        var code = ToTwoLowerLetterIso(systemLanguage);
        return available.Contains(code) ? code : "en";
    }

    /// <summary>What the player chose, or else the device's language.</summary>
    public static string GetLanguageCode(string? chosen, string systemLanguage, IEnumerable<string> available) =>
        chosen ?? GetSystemLanguageCode(systemLanguage, available);
}
