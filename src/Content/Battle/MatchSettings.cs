namespace Kesh.Content.Battle;

/// <summary>How opponents are found. Durations are the ends of a draw, in seconds.</summary>
[SettingsTemplate(56, "matchSettings")]
public sealed partial class MatchSettings : ContentEntity
{
    [AtLeast(1)] public int DuelBotSearchDuration;
    public bool MatchingDuelOnlyBots;

    /// <summary>Always asks the server at once, whatever the other fields say.</summary>
    public bool DuelAlwaysUser;
    [AtLeast(1)] public int SearchDuration;
    public bool MatchingCoopOnlyBots;
    [AtLeast(1)] public int PhotonPingsUpdateCooldown;
}
