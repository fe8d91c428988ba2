/*
 * Times frames of a user interface with 500 controls and prints the speed and the allocated memory
 * for three cases. Run sets up one stage and hands an action for each case to Measure, which warms
 * it up before timing it. The order of the cases matters: the first leaves its last page on the
 * stage and that page's label in counter, and the other two work with them.
 */
using System.Diagnostics;
using System.Numerics;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Engine.Ui.Layout;
using Kesh.Runtime;

namespace Kesh.Benchmarks.Ui;

/// <summary>Measures a screen of 500 controls: at rest, with one text that changes, and when it opens.</summary>
internal static class UiMeasures
{
    private const double Frame = 1.0 / 60.0;

    public static void Run()
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 562, 1000);
        Label counter = null!;
        Measure("opening 500 controls", 50, () =>
        {
            // Removing the old page is part of the measured time. Without it, pages would pile up
            // and each opening would be slower than the last. The loop runs over a copy, so it
            // doesn't depend on how DestroyNow changes the children.
            foreach (var old in stage.Root.Children.ToArray())
            {
                old.DestroyNow();
            }

            counter = Build(stage);
            loop.Step(Frame);
        });

        // Read after the page is open, so the difference printed below covers the warm-up second
        // as well as the 200,000 measured frames.
        var layouts = stage.Layout.RebuildCount;
        Measure("nothing changes", 200_000, () => loop.Step(Frame));
        Console.WriteLine($"layouts run meanwhile: {stage.Layout.RebuildCount - layouts}");

        var number = 0;
        // Twelve characters are enough for any int, as the longest, -2147483648, has eleven.
        // Reusing the buffer avoids a new string for each number.
        var buffer = new char[12];
        Measure("one text changes", 5_000, () =>
        {
            (++number).TryFormat(buffer, out var length);
            counter.SetText(buffer.AsSpan(0, length));
            loop.Step(Frame);
        });
    }

    private static void Measure(string what, int frames, Action frame)
    {
        // Runs the action for a second first, so that the compiler can finish optimising it.
        for (var start = Stopwatch.GetTimestamp(); Stopwatch.GetElapsedTime(start).TotalSeconds < 1.0;)
        {
            frame();
        }

        var bytes = GC.GetAllocatedBytesForCurrentThread();
        var begin = Stopwatch.GetTimestamp();
        for (var i = 0; i < frames; i++)
        {
            frame();
        }

        var seconds = Stopwatch.GetElapsedTime(begin).TotalSeconds;
        bytes = GC.GetAllocatedBytesForCurrentThread() - bytes;
        // For example, 50 frames in 0.1 seconds give 500 frames a second and 2,000 µs each. The
        // bytes are divided as whole numbers, so a total smaller than the number of frames shows
        // as 0.
        Console.WriteLine($"{what}: {frames / seconds:N0} frames a second, {seconds / frames * 1e6:N1} µs and {bytes / frames:N0} bytes each");
    }

    /// <summary>
    /// Returns the label of the last button. The remainders 3 and 4 both make buttons, so there are
    /// 200 of them and 100 of each other kind; the last control, 499, has the remainder 4 and the
    /// text "No. 499".
    /// </summary>
    private static Label Build(Stage stage)
    {
        var canvas = UiRect.Create("Canvas", stage.Root).Node.Add(new Canvas()).Node;
        var page = UiRect.Create("Page", canvas).Stretch().Node;
        page.Add(new GridLayout { Cell = new Vector2(70, 24), Spacing = new Vector2(4, 2) });
        Label last = null!;
        for (var i = 0; i < 500; i++)
        {
            var cell = UiRect.Create("Control", page).Node;
            cell.Add(new Image());
            switch (i % 5)
            {
                case 0:
                    cell.Add(new Toggle { Mark = UiRect.Create("Mark", cell).Node });
                    break;
                case 1:
                    cell.Add(new Slider { Fill = UiRect.Create("Fill", cell).Stretch(), Value = 0.5f });
                    break;
                case 2:
                    cell.Add(new ScrollArea { Content = UiRect.Create("Content", cell) });
                    break;
                default:
                    cell.Add(new Button());
                    last = UiRect.Create("Text", cell).Stretch().Node.Add(new Label { Text = $"No. {i}" });
                    break;
            }
        }

        return last;
    }
}
