using Kesh.Client.DevTools;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Screens;

namespace Kesh.Desktop.Ui;

/// <summary>Takes a picture of home's tabs and of each screen there that opens by itself.</summary>
internal static class HomeSheet
{
    public static void Draw(string picture, string language, int width, int height)
    {
        using var sheet = new PictureSheet();
        using var game = new PaintedGame(width, height, language);
        foreach (var tab in new[] { MainMenuTabs.Bank, MainMenuTabs.Deck, MainMenuTabs.Home })
        {
            tab.Activate();
            game.Take(sheet, $"{tab}", 1.5f);
        }

        ScreenType[] skipped = [ScreenType.Base, ScreenType.Home, ScreenType.Deck, ScreenType.Bank, ScreenType.NewVersion, ScreenType.TechWorks];
        var rows = game.Scene.Get<TemplateLibrary>().GetInstaller("BaseScreenInstaller").Screens.Where(static row => row.Elements.Any());
        foreach (var screen in rows.Select(static row => row.Screen).Except(skipped))
        {
            DebugLogConsole.Run($"open {screen}");
            game.Game.Step(0.1f);
            if (screen.IsOpened())
            {
                game.Take(sheet, $"{screen}", 1.5f);
                screen.Close();
                game.Game.Step(0.3f);
            }
            else
            {
                // The notice that it needs to be told what to show would lie over the next pictures.
                game.Scene.Get<UiSharedPool>().ReleaseAll();
            }
        }

        sheet.Save(picture);
    }
}
