using Kesh.Core.Text;

namespace Kesh.Client.Ui.Phrases;

/// <summary>The phrases of the content server, downloaded when they are first needed. All of its kind share them.</summary>
public sealed class StorageLocalizationProvider : ILocalizationProvider
{
    private static readonly Lazy<PhraseContainer> Container = new();

    public static bool Contains(string code) => Container.Value.Contains(code);

    public static void Refresh() => Container.Value.Refresh();

    public string GetPhrase(string? key, string? defaultValue) => key.IsEmpty()
        ? "EMPTY_CODE"
        : Container.Value.Get(key, defaultValue.IsEmpty() ? $"!{key}!" : defaultValue);
}
