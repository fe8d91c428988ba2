namespace Kesh.Content.App;

/// <summary>The texts of the loading screen.</summary>
[SettingsTemplate(65, "loaderPhrasesSettings")]
public sealed partial class LoaderPhrasesSettings : ContentEntity
{
    [CodeOf<Phrases>(nameof(Phrases.Code))] public List<string> ProgressbarPhrases;
    [Localized] public string ProgressbarPhrasesText;

    /// <summary>Minimum time for which the loading screen stays after the login, in seconds.</summary>
    public float LoadingFinishDelay;
}
