using Kesh.Engine.Scenes;

namespace Kesh.Client.Ui.Screens;

/// <summary>An entry in a scene's list of screens.</summary>
public sealed class ScreenData
{
    public ScreenType Screen { get; init; }

    /// <summary>
    /// Whether the screen is always drawn above screens without this flag. Among the screens that have it, the one with
    /// the highest <see cref="SortingOrder"/> is on top.
    /// </summary>
    public bool OverrideSorting { get; init; }

    public int SortingOrder { get; init; }

    /// <summary>
    /// Whether the screen is built before the others when the player comes from a battle. This happens behind the
    /// splash screen.
    /// </summary>
    public bool PreloadUnderSplash { get; init; }

    /// <summary>
    /// Whether the screen is built only when it first opens. This is for screens that most players never see.
    /// </summary>
    public bool IsBuiltLater { get; init; }

    /// <summary>The windows of the screen. Entries with the same template share one window.</summary>
    public List<Template> Elements { get; init; } = [];
}
