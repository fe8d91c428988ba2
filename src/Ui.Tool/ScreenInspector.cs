/*
 * Starts a painted game, opens one window twice and prints the time and memory of each opening,
 * then lists what the window holds. Run does the work in that order, because the second opening
 * must stay open for Describe, which walks the window's references recursively. The exit code is 1
 * if the name is unknown or the window didn't open, otherwise 0.
 */
using System.Diagnostics;
using Kesh.Client.DevTools;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Content;

namespace Kesh.Ui.Tool;

/// <summary>Measures what opening a window costs, and lists the views in it that code and tests can use.</summary>
internal static class ScreenInspector
{
    private const double Megabyte = 1 << 20;

    public static int Run(string name)
    {
        // TryParse also accepts numbers, so IsDefined is needed to turn down one that belongs to
        // no screen.
        if (!Enum.TryParse<ScreenType>(name, ignoreCase: true, out var screen) || !Enum.IsDefined(screen))
        {
            Console.Error.WriteLine($"There is no screen {name}");
            return 1;
        }

        using var game = new PaintedGame(562, 1000, "en");
        if (!screen.Exists())
        {
            var fight = DebugLogConsole.ExecuteCommand("pve");
            game.Game.Until(() => fight.IsCompleted && ScreenType.HudNew.IsOpened(), "the battle");
            game.Game.Step(1);
        }

        foreach (var time in (string[])["first", "second"])
        {
            // Count only the memory that this thread allocates, because the game runs on it.
            var (memory, clock) = (GC.GetAllocatedBytesForCurrentThread(), Stopwatch.StartNew());
            var opening = DebugLogConsole.ExecuteCommand($"open {screen}");
            // A step of zero seconds runs a frame without moving the game's time. The measurement
            // ends here, so waiting for the command to complete isn't counted.
            game.Stage.Loop.Step(0);
            Console.WriteLine(
                $"{time} opening: {clock.Elapsed.TotalMilliseconds:0.0} ms, {(GC.GetAllocatedBytesForCurrentThread() - memory) / Megabyte:0.0} MB");
            game.Game.Until(() => opening.IsCompleted, "the screen");
            if (time == "first" && Window.GetWindow(screen) != null)
            {
                // Only the first opening is undone, so that the second starts from a closed
                // window.
                screen.Close();
                game.Game.Step(1);
            }
        }

        if (Window.GetWindow(screen) is not { } window)
        {
            Console.WriteLine($"{screen} doesn't open by itself: it must be told what to show.");
            return 1;
        }

        game.Game.Step(1);
        Describe(window.Refs, "");
        var languages = game.Game.Project.Level.Get<Storage>().Languages.Values.Select(static language => language.Title);
        Console.WriteLine($"Languages: {string.Join(", ", languages)}");
        return 0;
    }

    /// <summary>
    /// The indent grows by two spaces with each inner reference. Items of containers and rows of
    /// lists are marked with [] and not descended into.
    /// </summary>
    private static void Describe(ReferenceView view, string indent)
    {
        foreach (var inner in view.InnerRefs)
        {
            Console.WriteLine($"{indent}{inner.Role}: {inner.InnerRef.Node.Name}");
            Describe(inner.InnerRef, indent + "  ");
        }

        foreach (var container in view.Containers)
        {
            foreach (var item in container.Container.Instances.Where(static item => item.IsActive))
            {
                Console.WriteLine($"{indent}{container.Role}[]: {item.Name}");
            }
        }

        foreach (var list in view.Scrollers)
        {
            foreach (var row in list.Data)
            {
                Console.WriteLine($"{indent}{list.Role}[]: {row.Role}");
            }
        }
    }
}
