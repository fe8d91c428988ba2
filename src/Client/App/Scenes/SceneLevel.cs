using Kesh.Client.App.Startup;
using Kesh.Client.Foundation.Container;
using Kesh.Engine.Tree;

namespace Kesh.Client.App.Scenes;

/// <summary>
/// Creates the scene's <see cref="Level"/>, the container of its objects, and disposes it with the scene. This
/// component is on the scene's root.
/// </summary>
/// <param name="project">Provides the parent container of the scene's container.</param>
/// <param name="install">Declares the scene's objects. Its second argument is the scene's root.</param>
public sealed class SceneLevel(ProjectInstaller project, Action<Bindings, Node> install) : Component
{
    public Level? Level { get; private set; }

    protected override void Awake() =>
        Level = new Level(project.Level, Stage.Loop, bindings => install(bindings, Node));

    protected override void OnDestroy() => Level?.Dispose();
}
