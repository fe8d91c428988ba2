namespace Kesh.Content.App;

[SettingsTemplate(47, "settings")]
public sealed partial class Settings : ContentEntity
{
    public TimeSpan ServerMaxRequestTrustTime;
    public bool ServerSafeReconnectionEnabled;
    public int EffRegMinTime;
    public int EffRegMaxTime;
    public int MaxLagWithoutReconnect;

    /// <summary>Seconds between the request and the deletion.</summary>
    [AtLeast(1)] public int AccountDeletionTime;
}

[SettingsTemplate(64, "coreSettings")]
public sealed partial class CoreSettings : ContentEntity
{
    /// <summary>Seconds that a battle has to start its first round.</summary>
    [Above(0)] public float FallbackTimer;
}

/// <summary>What counts as a swipe.</summary>
[SettingsTemplate(63, "uiSettings")]
public sealed partial class UiSettings : ContentEntity
{
    /// <summary>From the horizontal, as a part of a right angle.</summary>
    public float MaxSwipeHorizontalOffset;
    [Above(0)] public float MaxSwipeDuration;

    /// <summary>As a part of the screen's width.</summary>
    [Share] public float MinSwipeLength;
}

[SettingsTemplate(49, "statSettings")]
public sealed partial class StatSettings : ContentEntity
{
    public int QlikVideoErrorsStatCooldown;
}
