using Kesh.Client.DevTools.Overlay;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Tree;

namespace Kesh.Client.App.Scenes;

/// <summary>Objects of the loader, the first scene. Every reload returns to it.</summary>
public static class LoaderInstaller
{
    public static void InstallBindings(Bindings bindings, Node scene)
    {
        bindings.AddScreens(scene, "LoaderScreenInstaller");
        bindings.Single<LoadingController>(atOnce: true);
        bindings.Single<UiCanvasView>(atOnce: true);
    }
}
