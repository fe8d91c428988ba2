using Kesh.Client.App.Startup;
using Kesh.Client.Battle.Match;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Scene;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;

namespace Kesh.Client.App.Scenes;

/// <summary>
/// Registers the game's scenes. Each scene has its own <see cref="Level"/>, a container of objects, which an installer
/// fills.
/// </summary>
public static class GameScenes
{
    public static void Register(SceneManager scenes, ProjectInstaller project)
    {
        Add(SceneNames.Loader, LoaderInstaller.InstallBindings);
        Add(SceneNames.Base, BaseInstaller.InstallBindings);
        Add(SceneNames.CoreGameplay, (bindings, scene) => BattleInstaller.InstallBindings(
            bindings, scene, project.Level.Get<BattleContext>(), project.Level.Get<GameOptions>().IsUnwatched));

        void Add(string name, Action<Bindings, Node> install) =>
            scenes.Register(new Template(name, root => root.Add(new SceneLevel(project, install))));
    }
}
