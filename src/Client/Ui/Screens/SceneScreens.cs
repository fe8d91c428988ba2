using Kesh.Client.Foundation.Container;
using Kesh.Client.Ui.Markup;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Screens;

/// <summary>What every scene binds for its screens.</summary>
public static class SceneScreens
{
    /// <param name="bindings">Of the scene's level.</param>
    /// <param name="scene">The canvas comes under it.</param>
    /// <param name="installer">The file that lists the scene's screens, such as "BaseScreenInstaller".</param>
    /// <param name="unseen">These open and show nothing: what their windows need isn't there.</param>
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
