using Kesh.Engine.Scenes;

namespace Kesh.Client.Ui.Screens;

/// <summary>An entry in a scene's list of screens.</summary>
public sealed class ScreenData
{
    public ScreenType Screen { get; init; }

    /// <summary>
    /// Whether the screen is drawn above all screens without an order of their own. <see cref="SortingOrder"/> decides
    /// among several.
    /// </summary>
    public bool OverrideSorting { get; init; }

    public int SortingOrder { get; init; }

    /// <summary>
    /// Whether the screen is built first, behind the splash screen, when the scene comes after a battle.
    /// </summary>
    public bool PreloadUnderSplash { get; init; }

    /// <summary>Whether the screen is built only when it first opens, because it rarely does.</summary>
    public bool IsBuiltLater { get; init; }

    /// <summary>The windows of the screen. Entries with the same template share one window.</summary>
    public List<Template> Elements { get; init; } = [];
}
