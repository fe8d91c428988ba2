namespace Kesh.Content.Battle;

/// <summary>Settings for the search for an opponent. Durations are in seconds.</summary>
/// <remarks>
/// If only bots are allowed, the game usually doesn't search. Instead, it shows the search window for a random time,
/// which is below <see cref="DuelBotSearchDuration"/> for duels and below <see cref="SearchDuration"/> for co-op
/// battles. If <see cref="DuelAlwaysUser"/> is set, the game always searches.
/// </remarks>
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
