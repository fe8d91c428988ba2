namespace Kesh.Content.App;

/// <summary>The texts and the timing of the loading screen.</summary>
[SettingsTemplate(65, "loaderPhrasesSettings")]
public sealed partial class LoaderPhrasesSettings : ContentEntity
{
    [CodeOf<Phrases>(nameof(Phrases.Code))] public List<string> ProgressbarPhrases;
    [Localized] public string ProgressbarPhrasesText;

    /// <summary>Time for which the game waits after the login before it loads the home screen, in seconds.</summary>
    public float LoadingFinishDelay;
}
