using Kesh.Client.Foundation.Assets;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Engine.Ui.Controls;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>
/// Covers the screen while the game starts. Shows a progress bar and a text that changes with the progress.
/// </summary>
[UiScreen(ScreenType.MainLoadingSplashScreen)]
public sealed class MainLoadingSplashScreen : Window
{
    private Slider? _progressSlider;
    private string[] _hints = [];

    /// <summary>Loads the texts in the player's language. If there are none, the previous ones stay.</summary>
    public void SetHints()
    {
        var settings = BuiltinStorage.LoadTemplate("loaderPhrasesSettings", BuiltinStorage.GetLanguageCode());
        if (settings == null)
        {
            Log.Error("Missing template loaderPhrasesSettings. Perform 'Tools - Storage - Save to resources'.");
            return;
        }

        if (settings.ContainsKey("progressbarPhrasesText"))
        {
            _hints = settings.GetString("progressbarPhrasesText").Replace("\\n", "\n").Split('\n');
        }
    }

    /// <param name="part">The progress, from 0 to 1.</param>
    public string GetTip(float part)
    {
        for (var i = 0; i < _hints.Length - 1; i++)
        {
            if ((i + 1f) / _hints.Length > part)
            {
                return _hints[i];
            }
        }

        return _hints.Length == 0 ? "" : _hints[^1];
    }

    public void OnElementLoaded(float part)
    {
        if (_progressSlider != null)
        {
            _progressSlider.Value = part;
        }

        SetText(TextRole.Tip, GetTip(part));
    }

    protected override void OnOpen(object? context)
    {
        _progressSlider = GetSlider(SliderRole.Progress);
        SetHints();
        Streams.Subscribe<float>(SyncEvent.StorageElementLoaded, OnElementLoaded).AddTo(WhileOpened);
        SetState(StateRole.Tip);
        OnElementLoaded(context as float? ?? 0f);
    }
}
