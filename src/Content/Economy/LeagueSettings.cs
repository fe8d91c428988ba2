namespace Kesh.Content.Economy;

[SettingsTemplate(57, "leagueSettings")]
public sealed partial class LeagueSettings : ContentEntity
{
    /// <summary>The lowest league whose players take part in seasons.</summary>
    public partial Leagues? SeasonsStartLeague { get; }
    public DateTime SeasonsStartTime;
    [Within("value")] public TimeSpan SeasonDuration;
}
