using Kesh.Client.App.Container;
using Kesh.Client.App.Startup;
using Kesh.Client.Battle.Match;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;

namespace Kesh.Client.App.Scenes;

/// <summary>The game's scenes by name. Each has a level of its own, which its installer fills.</summary>
public static class GameScenes
{
    public const string Loader = "Loader";
    public const string Base = "Base";
    public const string CoreGameplay = "CoreGameplay";

    public static void Register(SceneManager scenes, ProjectInstaller project)
    {
        Add(Loader, LoaderInstaller.InstallBindings);
        Add(Base, BaseInstaller.InstallBindings);
        Add(CoreGameplay, (bindings, scene) => BattleInstaller.InstallBindings(
            bindings, scene, project.Level.Get<BattleContext>().FightMode, project.Level.Get<GameOptions>().IsUnwatched));

        void Add(string name, Action<Bindings, Node> install) =>
            scenes.Register(new Template(name, root => root.Add(new SceneLevel(project, install))));
    }
}
