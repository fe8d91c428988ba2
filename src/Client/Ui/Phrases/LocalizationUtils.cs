namespace Kesh.Client.Ui.Phrases;

/// <summary>Texts for tools, which run without the game's content. Screens take theirs from their view.</summary>
public static class LocalizationUtils
{
    private static ILocalizationProvider? _provider;

    public static string GetPhrase(string key, string? defaultValue = null) =>
        (_provider ??= FindLocalizationProvider()).GetPhrase(key, defaultValue);

    /// <summary>With a server to ask its phrases, else one that knows none.</summary>
    public static ILocalizationProvider FindLocalizationProvider() =>
        PhraseContainer.ServerUrl == "" ? new LocalizationProvider() : new StorageLocalizationProvider();
}

public interface ILocalizationProvider
{
    string GetPhrase(string key, string? defaultValue);
}

/// <summary>Gives the codes back.</summary>
public sealed class LocalizationProvider : ILocalizationProvider
{
    public string GetPhrase(string key, string? defaultValue) => key;
}
