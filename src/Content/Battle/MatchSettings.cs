namespace Kesh.Content.Battle;

/// <summary>
/// Settings for the search for an opponent. If only bots are allowed, the game usually just pretends to search, for a
/// random time below the given duration, in seconds.
/// </summary>
[SettingsTemplate(56, "matchSettings")]
public sealed partial class MatchSettings : ContentEntity
{
    [AtLeast(1)] public int DuelBotSearchDuration;
    public bool MatchingDuelOnlyBots;

    /// <summary>Whether the game always asks the server for an opponent, even if only bots are allowed.</summary>
    public bool DuelAlwaysUser;
    [AtLeast(1)] public int SearchDuration;
    public bool MatchingCoopOnlyBots;
    [AtLeast(1)] public int PhotonPingsUpdateCooldown;
}
