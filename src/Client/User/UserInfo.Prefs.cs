using System.Text.Json;
using Kesh.Client.Foundation.Assets;
using Kesh.Core.App;
using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Client.User;

/// <content>Preferences that are stored on this device.</content>
public sealed partial class UserInfo
{
    /// <summary>The English name of the device's language.</summary>
    public string SystemLanguage { get; init; } = "English";

    /// <summary>
    /// Whether the player is in an adventure run that has used up a treasure map. Stays true if the game is closed
    /// during the run, so that its next start can tell the player that the run is over.
    /// </summary>
    public bool IsInMapRun
    {
        get => PrefsData.MapRunOf > 0 && PrefsData.MapRunOf == Id.Value;
        set
        {
            if (IsInMapRun != value)
            {
                PrefsData.MapRunOf = value ? Id.Value : 0;
                SavePrefs();
            }
        }
    }

    /// <summary>Reads the stored preferences. Returns null if there are none or if they can't be read.</summary>
    public static PrefsData? GetPrefsData(PersistentSettings settings)
    {
        var text = settings.GetString(PREFS_KEY);
        if (text.Length == 0)
        {
            return null;
        }

        try
        {
            return JsonSerializer.Deserialize(text, PrefsJson.Default.PrefsData);
        }
        catch (JsonException error)
        {
            Log.Error($"#app# Can't read the local preferences, starting with new ones: {error.Message}");
            return null;
        }
    }

    public void SavePrefs()
    {
        settings.SetString(PREFS_KEY, JsonSerializer.Serialize(PrefsData, PrefsJson.Default.PrefsData));
        settings.Save();
    }

    /// <summary>Sets whether the player has seen the card. If not, it is marked as new.</summary>
    public void MarkAsViewed(int cardId, bool isViewed) => Mark(PrefsData.ViewedCardIds, cardId, isViewed);

    public bool IsMarkedAsViewed(int cardId) => PrefsData.ViewedCardIds.Contains(cardId);

    public void MarkAsViewedVideo(int cardId, bool isViewed) => Mark(PrefsData.ViewedVideoCardIds, cardId, isViewed);

    public bool IsMarkedAsViewedVideo(int cardId) => PrefsData.ViewedVideoCardIds.Contains(cardId);

    public void SetCardVideoExpanded(bool isExpanded)
    {
        if (PrefsData.CardVideoExpanded != isExpanded)
        {
            PrefsData.CardVideoExpanded = isExpanded;
            Streams.Raise(UiEvent.SaveUserPrefs);
        }
    }

    /// <summary>Whether to show the card's video. A video that the player hasn't seen yet is always shown.</summary>
    public bool GetCardVideoExpanded(int cardId) => PrefsData.CardVideoExpanded || !IsMarkedAsViewedVideo(cardId);

    public void MarkTipAsViewed(int tipId) => Mark(PrefsData.ViewedTipIds, tipId, isMarked: true);

    public bool IsTipViewed(int tipId) => PrefsData.ViewedTipIds.Contains(tipId);

    private static void Mark(List<int> marked, int id, bool isMarked)
    {
        if (marked.Contains(id) == isMarked)
        {
            return;
        }

        if (isMarked)
        {
            marked.Add(id);
        }
        else
        {
            marked.Remove(id);
        }

        Streams.Raise(UiEvent.SaveUserPrefs);
    }

    private void LoadPrefs()
    {
        PrefsData = GetPrefsData(settings) ?? PrefsData;
        PrefsData.Repair();
        var languages = BuiltinStorage.GetAvailableLanguageCodes();
        if (PrefsData.Lang is not { } chosen || !languages.Contains(chosen))
        {
            PrefsData.Lang = LanguageUtils.GetSystemLanguageCode(SystemLanguage, languages);
        }
    }
}
