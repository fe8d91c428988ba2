using Kesh.Client.App.Container;
using Kesh.Client.App.Startup;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;

namespace Kesh.Client.App.Scenes;

/// <summary>The game's scenes by name. Each has a level of its own, which its installer fills.</summary>
public static class GameScenes
{
    public const string Loader = "Loader";
    public const string Base = "Base";
    public const string CoreGameplay = "CoreGameplay";

    private static readonly (string Name, Action<Bindings, Node> Install)[] Installers =
    [
        (Loader, LoaderInstaller.InstallBindings),
        (Base, BaseInstaller.InstallBindings),
        (CoreGameplay, BattleInstaller.InstallBindings),
    ];

    public static void Register(SceneManager scenes, ProjectInstaller project)
    {
        foreach (var (name, install) in Installers)
        {
            scenes.Register(new Template(name, root => root.Add(new SceneLevel(project, install))));
        }
    }
}
