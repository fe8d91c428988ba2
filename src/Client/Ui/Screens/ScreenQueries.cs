namespace Kesh.Client.Ui.Screens;

/// <summary>Asks for a screen to be opened.</summary>
public readonly record struct ScreenQuery(object? Context, ScreenType ScreenType, Action<ScreenInfo>? Callback = null);

/// <summary>A screen has opened, which took that long.</summary>
public readonly record struct ScreenOpeningInfo(TimeSpan Duration, ScreenType Screen);
