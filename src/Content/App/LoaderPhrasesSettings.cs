namespace Kesh.Content.App;

/// <summary>What the loading screen says.</summary>
[SettingsTemplate(65, "loaderPhrasesSettings")]
public sealed partial class LoaderPhrasesSettings : ContentEntity
{
    [CodeOf<Phrases>(nameof(Phrases.Code))] public List<string> ProgressbarPhrases;
    [Localized] public string ProgressbarPhrasesText;

    /// <summary>Seconds after the login.</summary>
    public float LoadingFinishDelay;
}
