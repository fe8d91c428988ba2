namespace Kesh.Client.Ui.Phrases;

/// <summary>
/// Finds texts for developers' tools, even without the game's content. Windows get their texts from their view or
/// storage instead.
/// </summary>
public static class LocalizationUtils
{
    private static ILocalizationProvider? _provider;

    public static string GetPhrase(string key, string? defaultValue = null) =>
        (_provider ??= FindLocalizationProvider()).GetPhrase(key, defaultValue);

    /// <summary>
    /// Uses the content server's phrases if its address is known. Otherwise the texts are just the keys.
    /// </summary>
    public static ILocalizationProvider FindLocalizationProvider() =>
        PhraseContainer.ServerUrl == "" ? new LocalizationProvider() : new StorageLocalizationProvider();
}

public interface ILocalizationProvider
{
    string GetPhrase(string key, string? defaultValue);
}

/// <summary>Returns the keys themselves as texts.</summary>
public sealed class LocalizationProvider : ILocalizationProvider
{
    public string GetPhrase(string key, string? defaultValue) => key;
}
