using Kesh.Client.DevTools.UiTests;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Facts;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Scripted tests.</summary>
internal static class TestifyCommands
{
    public static void Register()
    {
        ConsoleCommands.Add("show_testify", "show testify window", Show);
        ConsoleCommands.Add("testify", "run testify module, all of them without a name", static (string moduleName) => Run([moduleName]));
        ConsoleCommands.Add("testify_bulk", "run testify modules, separated by ;", static (string moduleNames) =>
            Run(moduleNames.Split(';', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries)));
    }

    private static void Show()
    {
        if (ScreenType.Console.IsOpened())
        {
            ScreenType.Console.Close();
        }

        ScreenType.Testify.Open();
    }

    private static async Task Run(string[] moduleNames)
    {
        if (!await ConsoleCommands.Get<DB>().GetFirst<Testify>().RunTestsAndUploadEach(moduleNames))
        {
            throw new CommandRefused("Tests failed: see above");
        }
    }
}
