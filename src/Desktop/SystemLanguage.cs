using System.Runtime.InteropServices;

namespace Kesh.Desktop;

/// <summary>The language that the player's system speaks, and its country. The runtime can't tell: it comes without culture data.</summary>
internal static class SystemLanguage
{
    private static readonly Dictionary<string, string> Names = new()
    {
        ["af"] = "Afrikaans", ["ar"] = "Arabic", ["be"] = "Belarusian", ["bg"] = "Bulgarian", ["ca"] = "Catalan",
        ["cs"] = "Czech", ["da"] = "Danish", ["de"] = "German", ["el"] = "Greek", ["en"] = "English", ["es"] = "Spanish",
        ["et"] = "Estonian", ["eu"] = "Basque", ["fi"] = "Finnish", ["fo"] = "Faroese", ["fr"] = "French", ["he"] = "Hebrew",
        ["hr"] = "Serbo-Croatian", ["hu"] = "Hungarian", ["id"] = "Indonesian", ["is"] = "Icelandic", ["it"] = "Italian",
        ["ja"] = "Japanese", ["ko"] = "Korean", ["lt"] = "Lithuanian", ["lv"] = "Latvian", ["nb"] = "Norwegian",
        ["nl"] = "Dutch", ["nn"] = "Norwegian", ["no"] = "Norwegian", ["pl"] = "Polish", ["pt"] = "Portuguese",
        ["ro"] = "Romanian", ["ru"] = "Russian", ["sk"] = "Slovak", ["sl"] = "Slovenian", ["sr"] = "Serbo-Croatian",
        ["sv"] = "Swedish", ["th"] = "Thai", ["tr"] = "Turkish", ["uk"] = "Ukrainian", ["vi"] = "Vietnamese", ["zh"] = "Chinese",
    };

    /// <summary>In English; English too where the system doesn't say.</summary>
    public static string Find() => Names.GetValueOrDefault(FindLocale().Language, "English");

    /// <summary>Two letters, or none where the system doesn't say.</summary>
    public static string FindCountry() => FindLocale().Country;

    /// <summary>The one that the player prefers: two texts, of which the second may be missing.</summary>
    private static (string Language, string Country) FindLocale()
    {
        var locales = Sdl.GetPreferredLocales();
        if (locales == 0)
        {
            return ("", "");
        }

        var language = Marshal.PtrToStringUTF8(Marshal.ReadIntPtr(locales));
        var country = Marshal.PtrToStringUTF8(Marshal.ReadIntPtr(locales, nint.Size));
        Sdl.Free(locales);
        return (language ?? "", country ?? "");
    }
}
