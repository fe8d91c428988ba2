using Kesh.Core.Amf3;
using Kesh.Runtime;

namespace Kesh.Client.Foundation.Assets;

/// <summary>
/// The texts that are shipped with the program. They are available even before the content is loaded.
/// </summary>
public static class BuiltinStorage
{
    private const string PhrasesTemplate = "phrases";

    private static Dictionary<string, string>? _phrases;
    private static string? _phrasesLanguage;

    /// <summary>
    /// Returns the code of the player's language. It is English until the game replaces this function.
    /// </summary>
    public static Func<string> GetLanguageCode
    {
        get;
        set => (field, _phrases) = (value, null);
    } = static () => "en";

    public static Amf? LoadTemplate(string templateName, string language)
    {
        var bytes = ResourceManagerExt.LoadBinaryFromResources($"Storage/shr/a/{language}/{templateName}.amf", isNullable: true);
        if (bytes == null)
        {
            return null;
        }

        Log.Info($"{templateName}/{language} data length: {bytes.Length}");
        return Amf.Decode(bytes);
    }

    public static List<string> GetAvailableLanguageCodes()
    {
        if (LoadTemplate("languages", "en") is { } languages && !languages.IsEmpty())
        {
            return [.. languages.Content.Keys];
        }

        Log.Error("#ui# The program comes without a list of its languages");
        return ["ru", "en"];
    }

    /// <summary>Returns the text, or the code itself if there is no such text.</summary>
    public static string GetPhrase(string code)
    {
        var language = GetLanguageCode();
        if (_phrases == null || _phrasesLanguage != language)
        {
            (_phrases, _phrasesLanguage) = (ReadPhrases(language), language);
        }

        return _phrases.GetValueOrDefault(code, code);
    }

    /// <summary>For tests: drops the loaded texts, so that they are loaded again when needed.</summary>
    internal static void Forget() => _phrases = null;

    private static Dictionary<string, string> ReadPhrases(string language)
    {
        var phrases = new Dictionary<string, string>();
        foreach (var (code, phrase) in LoadTemplate(PhrasesTemplate, language)?.Content ?? Amf.EmptyDictionary)
        {
            phrases[code] = phrase.GetString("title").Replace("\\n", "\n");
        }

        return phrases;
    }
}
