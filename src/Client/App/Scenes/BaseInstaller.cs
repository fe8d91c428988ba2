using Kesh.Client.App.Container;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Tree;

namespace Kesh.Client.App.Scenes;

/// <summary>Home and everything between battles.</summary>
public static class BaseInstaller
{
    // The order counts: it is that of all calls which the objects get.
    public static void InstallBindings(Bindings bindings, Node scene)
    {
        bindings.AddScreens(scene, "BaseScreenInstaller");
        bindings.Single<BaseSceneController>(atOnce: true);
    }
}
