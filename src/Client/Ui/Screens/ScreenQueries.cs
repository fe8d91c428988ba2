namespace Kesh.Client.Ui.Screens;

/// <summary>A request to open a screen.</summary>
public readonly record struct ScreenQuery(object? Context, ScreenType ScreenType, Action<ScreenInfo>? Callback = null);

/// <summary>Reports that a screen has opened, and how long that took.</summary>
public readonly record struct ScreenOpeningInfo(TimeSpan Duration, ScreenType Screen);
