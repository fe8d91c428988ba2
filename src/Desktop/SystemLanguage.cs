using System.Runtime.InteropServices;

namespace Kesh.Desktop;

/// <summary>
/// Finds the language and country of the player's system. The .NET runtime can't do this here, because the game is
/// built without culture data.
/// </summary>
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

    /// <summary>Returns the English name of the language, or "English" if it is unknown.</summary>
    public static string Find() => Names.GetValueOrDefault(FindLocale().Language, "English");

    /// <summary>Returns the country's two-letter code, or an empty string if it is unknown.</summary>
    public static string FindCountry() => FindLocale().Country;

    /// <summary>Returns the codes of the preferred language and its country; both can be empty.</summary>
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
