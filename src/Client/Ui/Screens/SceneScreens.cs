using Kesh.Client.Foundation.Container;
using Kesh.Client.Ui.Markup;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Screens;

/// <summary>Gives a scene its canvas, its windows and the services that manage them.</summary>
public static class SceneScreens
{
    /// <param name="scene">Node that becomes the canvas's parent.</param>
    /// <param name="installer">Name of the file that lists the scene's windows, such as "BaseScreenInstaller".</param>
    /// <param name="unseen">
    /// Screens that show nothing when they are opened, because the scene lacks what their windows need.
    /// </param>
    public static void AddScreens(this Bindings bindings, Node scene, string installer, params ScreenType[] unseen)
    {
        var canvas = UiRect.Create("Canvas", scene).Node.Add(new Canvas());
        canvas.Node.Add(new ScreenKeys());
        bindings.Instance(canvas);
        bindings.Single<TemplateLibrary>();
        bindings.Single(level => level.Get<TemplateLibrary>().GetInstaller(installer));
        bindings.Single(level => level.Get<ScreenInstaller>().Screens.ConvertAll(
            row => unseen.Contains(row.Screen) ? new ScreenData { Screen = row.Screen } : row));
        bindings.Single(level => level.Get<ScreenInstaller>().UiConfig);
        bindings.Single<UIController>();
    }
}
