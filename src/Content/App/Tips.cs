namespace Kesh.Content.App;

/// <summary>Shown while an opponent is sought.</summary>
[DictionaryTemplate(25, "tips", "Tips", "Подсказки")]
public sealed partial class Tips : ContentEntity
{
    /// <summary>The league from which the tip may show.</summary>
    public partial Leagues? LeagueId { get; }
    [Localized, Required] public string Text;
}

[SettingsTemplate(62, "tipsSettings")]
public sealed partial class TipsSettings : ContentEntity
{
    /// <summary>Seconds that a tip stays.</summary>
    [AtLeast(1)] public int Duration;
}
