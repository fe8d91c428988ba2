using Kesh.Content.Facts;
using Kesh.Engine.Scenes;

namespace Kesh.Client.Ui.Screens;

/// <summary>The screens of one scene. Links to UI elements contain this object's id.</summary>
public sealed class ScreenInstaller : Fact
{
    public string Name { get; init; } = "";

    /// <summary>The screens. Normally, they are built in this order when the scene starts.</summary>
    public List<ScreenData> Screens { get; init; } = [];

    /// <summary>
    /// Windows that are shown for as long as the scene exists. They aren't part of the stack of screens.
    /// </summary>
    public List<Template> Always { get; init; } = [];

    public UiConfig UiConfig { get; init; } = new();
}
