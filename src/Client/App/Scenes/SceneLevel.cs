using Kesh.Client.App.Startup;
using Kesh.Client.Foundation.Container;
using Kesh.Engine.Tree;

namespace Kesh.Client.App.Scenes;

/// <summary>On a scene's root: keeps the scene's objects as long as the scene stands.</summary>
/// <param name="project">Gives the level above.</param>
/// <param name="install">Binds the scene's objects; gets the scene's root.</param>
public sealed class SceneLevel(ProjectInstaller project, Action<Bindings, Node> install) : Component
{
    public Level? Level { get; private set; }

    protected override void Awake() =>
        Level = new Level(project.Level, Stage.Loop, bindings => install(bindings, Node));

    protected override void OnDestroy() => Level?.Dispose();
}
