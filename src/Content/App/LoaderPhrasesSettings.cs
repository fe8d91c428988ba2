namespace Kesh.Content.App;

/// <summary>The texts and the timing of the loading screen.</summary>
[SettingsTemplate(65, "loaderPhrasesSettings")]
public sealed partial class LoaderPhrasesSettings : ContentEntity
{
    /// <summary>Has no effect. The game shows <see cref="ProgressbarPhrasesText"/>.</summary>
    [CodeOf<Phrases>(nameof(Phrases.Code))] public List<string> ProgressbarPhrases;

    /// <summary>The texts of the loading screen, one on each line.</summary>
    [Localized] public string ProgressbarPhrasesText;

    /// <summary>Time for which the game waits after the login before it loads the home screen, in seconds.</summary>
    public float LoadingFinishDelay;
}
