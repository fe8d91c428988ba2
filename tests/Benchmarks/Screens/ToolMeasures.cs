/*
 * Compares the processor time of a home screen frame with a developers' tool off and on. Run goes
 * through the table of tools and has Measure time both states in every round, then prints the
 * median and the range of the differences. The tools share one game and global switches, so the
 * off action runs before the next tool's turn.
 */
using Kesh.Client.DevTools;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Testing;
using Kesh.Ui.Tool;

namespace Kesh.Benchmarks.Screens;

/// <summary>
/// Measures the time that developers' tools add to a frame of the home screen. It must be short, or the tools would
/// distort what they show.
/// </summary>
internal static class ToolMeasures
{
    private const int Frames = 600;
    private const int Rounds = 7;

    private static readonly Dictionary<string, Action<bool>> Tools = new()
    {
        ["The overlay (under 0.3 ms wanted)"] = static isOn => Tweaks.Instance.DisableDebugInfo = !isOn,
        ["The overlay with the frame rates"] = static isOn =>
        {
            Tweaks.Instance.DisableDebugInfo = !isOn;
            Streams.Raise(DebugEvent.ShowFps, isOn);
        },
        ["A terminal that was closed again (nothing wanted)"] = static isOn =>
        {
            // Nothing has to happen for false, because the terminal is already closed again when
            // the call with true returns.
            if (isOn)
            {
                DebugController.ToggleConsoleWindow();
                ScreenType.Console.Close();
            }
        },
    };

    public static void Run()
    {
        using var game = new PaintedGame(562, 1000, "en", 1f / 60f);
        game.WaitForArt();
        foreach (var (name, use) in Tools)
        {
            var added = new List<double>();
            for (var round = 0; round < Rounds; round++)
            {
                var without = Measure(game, use, isOn: false);
                added.Add(Measure(game, use, isOn: true) - without);
            }

            use(false);
            // Sorting puts the median of the seven differences at index 7 / 2 = 3, with three on
            // either side.
            added.Sort();
            Console.WriteLine($"{name}: {added[Rounds / 2]:F3} ms of processor time a frame ({added[0]:F3} to {added[^1]:F3})");
        }
    }

    private static double Measure(PaintedGame game, Action<bool> use, bool isOn)
    {
        use(isOn);
        // The switch and this step come before the clock is read, so their cost isn't counted.
        game.Game.Step(1f);
        var start = CpuClock.Milliseconds;
        for (var i = 0; i < Frames; i++)
        {
            game.Game.Step();
        }

        return (CpuClock.Milliseconds - start) / Frames;
    }
}
