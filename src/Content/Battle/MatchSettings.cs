namespace Kesh.Content.Battle;

/// <summary>How opponents are found. Durations are the ends of a draw, in seconds.</summary>
[SettingsTemplate(56, "matchSettings")]
public sealed partial class MatchSettings : ContentEntity
{
    public int DuelBotSearchDuration;
    public bool MatchingDuelOnlyBots;

    /// <summary>Always asks the server at once, whatever the other fields say.</summary>
    public bool DuelAlwaysUser;
    public int SearchDuration;
    public bool MatchingCoopOnlyBots;
    public int PhotonPingsUpdateCooldown;
}
