using Kesh.Content.Facts;
using Kesh.Engine.Scenes;

namespace Kesh.Client.Ui.Screens;

/// <summary>The screens of one scene. Its id is how links name the scene.</summary>
public sealed class ScreenInstaller : Fact
{
    public string Name { get; init; } = "";

    /// <summary>In the order in which they are built ahead.</summary>
    public List<ScreenData> Screens { get; init; } = [];

    /// <summary>Windows that stand in the scene as long as it does, outside the stack of screens.</summary>
    public List<Template> Always { get; init; } = [];

    public UiConfig UiConfig { get; init; } = new();
}
