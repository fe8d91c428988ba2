using Kesh.Core.Text;

namespace Kesh.Client.Ui.Phrases;

/// <summary>
/// Finds phrases of the content server. They are downloaded when they are first needed, and all instances share them.
/// </summary>
public sealed class StorageLocalizationProvider : ILocalizationProvider
{
    private static readonly Lazy<PhraseContainer> Container = new();

    public static bool Contains(string code) => Container.Value.Contains(code);

    public static void Refresh() => Container.Value.Refresh();

    public string GetPhrase(string? key, string? defaultValue) => key.IsEmpty()
        ? "EMPTY_CODE"
        : Container.Value.Get(key, defaultValue.IsEmpty() ? $"!{key}!" : defaultValue);
}
