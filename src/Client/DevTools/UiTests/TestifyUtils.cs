/*
 * Waits for windows on behalf of test steps and turns the results of a run into a report.
 * `WaitForWindowOpened` looks for the window at intervals until it appears or the time is up.
 * `GetLogAndReset` reads the results stored in the modules and then clears them, so a caller must
 * first take what it needs from them.
 */
using System.Globalization;
using System.Text;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Core.Events;
using Kesh.Core.Time;

namespace Kesh.Client.DevTools.UiTests;

internal static class TestifyUtils
{
    /// <summary>
    /// In seconds. With pauses of 0.25, the wait is given up after 10 / 0.25 = 40 pauses.
    /// </summary>
    private const float LongestWait = 10f;
    private const float Pause = 0.25f;

    public static async Task<bool> WaitForWindowOpened(ScreenType screen, CancellationToken stop)
    {
        // The window is looked for before the first pause, so one that is already open costs no
        // pause. `waited` adds up the pauses and isn't measured time.
        for (var waited = 0f; Window.GetWindow(screen) == null; waited += Pause)
        {
            if (waited >= LongestWait)
            {
                Streams.Raise(UiEvent.TestifyWaitWindowOpenedFailed, screen);
                return false;
            }

            await Waits.WaitSeconds(Pause, stop);
        }

        await Waits.WaitOneFrame(stop);
        return true;
    }

    /// <summary>Returns a report about a test run, and resets the tests' results.</summary>
    public static string GetLogAndReset(IEnumerable<TestifyModule> modules, string moduleName, TimeSpan duration)
    {
        var (total, failed, ignored) = (0, 0, 0);
        var listing = new StringBuilder();
        foreach (var module in modules)
        {
            for (var i = 0; i < module.Categories.Count; i++)
            {
                var category = module.Categories[i];
                listing.Append(CultureInfo.InvariantCulture, $"\n\n{i + 1}) Category \"{category.Name}\":\n");
                for (var j = 0; j < category.Cases.Count; j++)
                {
                    var entry = category.Cases[j];
                    // An ignored case counts only as ignored, even if it has an error.
                    var isIgnored = category.Ignore || entry.Ignore;
                    total++;
                    ignored += isIgnored ? 1 : 0;
                    failed += !isIgnored && entry.HasError ? 1 : 0;
                    listing.Append(CultureInfo.InvariantCulture, $"{j + 1}. {(isIgnored ? $"{entry.Case?.Name ?? "empty case"} - ignored\n" : entry.Log)}");
                }
            }

            // Must follow the listing, because it empties the texts that `entry.Log` returns.
            module.Reset();
        }

        var success = total - failed - ignored;
        return string.Create(
            CultureInfo.InvariantCulture,
            $"\nUID {ConsoleCommands.Get<UserInfo>().Id.Value}.\nModule {moduleName}.\nDuration: {duration:dd\\.hh\\:mm\\:ss}.\nTestify checked {total} cases, "
            + $"success: {success} ({(total == 0 ? 100 : Share(success))}%), failed: {failed} ({Share(failed)}%), "
            + $"ignored: {ignored} ({Share(ignored)}%)\n\nTestify cases log output: {listing}");

        // Rounds down, so 1 of 3 gives 33. `int.Max` prevents a division by zero when there are no
        // cases.
        int Share(int count) => count * 100 / int.Max(1, total);
    }
}
