namespace Kesh.Content.App;

[SettingsTemplate(47, "settings")]
public sealed partial class Settings : ContentEntity
{
    public TimeSpan ServerMaxRequestTrustTime;
    public bool ServerSafeReconnectionEnabled;
    public int EffRegMinTime;
    public int EffRegMaxTime;
    public int MaxLagWithoutReconnect;

    /// <summary>Time for which players can take back their request to delete their account, in seconds.</summary>
    [AtLeast(1)] public int AccountDeletionTime;
}

[SettingsTemplate(64, "coreSettings")]
public sealed partial class CoreSettings : ContentEntity
{
    /// <summary>
    /// Time for which a client waits for a battle to start, or for a silent master to answer, in seconds. After that,
    /// it continues without the other players. It waits twice as long for the start if all players are still in the
    /// room.
    /// </summary>
    [Above(0)] public float FallbackTimer;
}

/// <summary>The limits that decide whether a movement of the finger counts as a swipe.</summary>
[SettingsTemplate(63, "uiSettings")]
public sealed partial class UiSettings : ContentEntity
{
    /// <summary>Maximum angle between a swipe and the horizontal, as a share of a right angle.</summary>
    [Above(0)] public float MaxSwipeHorizontalOffset;
    [Above(0)] public float MaxSwipeDuration;

    /// <summary>Minimum length of a swipe, as a share of the screen's width.</summary>
    [Share] public float MinSwipeLength;
}

[SettingsTemplate(49, "statSettings")]
public sealed partial class StatSettings : ContentEntity
{
    public int QlikVideoErrorsStatCooldown;
}
