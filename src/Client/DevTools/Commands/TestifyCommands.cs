/*
 * Registers commands that open the test window or run test modules. Both run commands end in Run,
 * which awaits the tests and turns a failure into a refused command.
 */
using Kesh.Client.DevTools.UiTests;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Facts;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Commands that run scripted tests.</summary>
internal static class TestifyCommands
{
    public static void Register()
    {
        ConsoleCommands.Add("show_testify", "Show testify window", Show, ConsoleCategory.Common, ConsoleSection.Tools);
        ConsoleCommands.Add("testify", "Runs testify with module name, if empty run all modules", static (string moduleName) => Run([moduleName]));
        // Blank parts are dropped, so "a; ;b" runs a and b. If nothing remains, as with ";", a
        // single empty name is passed, which is also what testify passes for an empty argument.
        ConsoleCommands.Add("testify_bulk", "Runs testify with module names separated by semicolon", static (string moduleNames) =>
            Run(moduleNames.Split(';', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries) is { Length: > 0 } names ? names : [""]));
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
