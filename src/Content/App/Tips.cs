namespace Kesh.Content.App;

/// <summary>A tip that the player sees while the game searches for an opponent.</summary>
[DictionaryTemplate(25, "tips", "Tips", "Подсказки")]
public sealed partial class Tips : ContentEntity
{
    /// <summary>The lowest league whose players see the tip; null for all.</summary>
    public partial Leagues? LeagueId { get; }
    [Localized, Required] public string Text;
}

[SettingsTemplate(62, "tipsSettings")]
public sealed partial class TipsSettings : ContentEntity
{
    /// <summary>Time for which a tip is shown, in seconds.</summary>
    [AtLeast(1)] public int Duration;
}
