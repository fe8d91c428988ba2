using Kesh.Engine.Scenes;

namespace Kesh.Client.Ui.Screens;

/// <summary>A row of a scene's screen list.</summary>
public sealed class ScreenData
{
    public ScreenType Screen { get; init; }

    /// <summary>Stands above all screens without it, by <see cref="SortingOrder"/>.</summary>
    public bool OverrideSorting { get; init; }

    public int SortingOrder { get; init; }

    /// <summary>Is built first, under the splash, when the scene follows a battle.</summary>
    public bool PreloadUnderSplash { get; init; }

    /// <summary>Is only built when it first opens, since it hardly ever does.</summary>
    public bool IsBuiltLater { get; init; }

    /// <summary>The windows that make up the screen. Rows with the same template share one window.</summary>
    public List<Template> Elements { get; init; } = [];
}
