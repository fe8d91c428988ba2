/*
 * Compares the layout of a window that was resized with that of one opened at the final size, for
 * each real screen. Open and Resize set the size of the stage and return the boxes of all elements
 * through Look, and Compare collects differences in a shared list. The calls within the loop
 * depend on their order, because Resize acts on whichever window was opened last.
 */
using System.Numerics;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Tools;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Client.Tests.Ui;

public sealed class ReshapeTests
{
    private static readonly Vector2 Tall = new(562f, 1000f);
    private static readonly Vector2 Wide = new(1600f, 900f);
    private static readonly Vector2 NearlySquare = new(1000f, 850f);

    [Fact]
    public void Every_screen_looks_as_if_it_had_been_opened_in_the_new_shape_of_the_window()
    {
        using var log = new CapturedLog();
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 1, 1);
        var folder = AssetFolder.Path("screens");
        var files = new ScreenFiles(folder);
        using var preview = new ScreenPreview(stage, files, Path.Combine(System.AppContext.BaseDirectory, "content"));
        var faults = new List<string>();
        // The fixed order keeps the list of faults the same on every machine.
        foreach (var file in Directory.EnumerateFiles(folder, "*.xml", SearchOption.AllDirectories).Order(StringComparer.Ordinal))
        {
            // The name is the relative path without its last four characters, ".xml".
            var name = Path.GetRelativePath(folder, file)[..^4];
            if (files.Get(name).Name != "window" || name.StartsWith("dev") || name.StartsWith("examples"))
            {
                continue;
            }

            // Opening a window takes the most time, so open none in the nearly square shape. Instead, compare the two
            // that were opened in other shapes.
            var tall = Open(name, Tall);
            // This and the next call resize the window that was opened tall. Its results must be
            // taken before the wide one is opened.
            var square = Resize(NearlySquare);
            var changed = Resize(Wide);
            var wide = Open(name, Wide);
            Compare($"{name}, wide", wide, changed);
            // From here on the resized window is the one opened wide, so its nearly square layout
            // is compared with the one reached from the tall window.
            Compare($"{name}, nearly square", square, Resize(NearlySquare));
            Compare($"{name}, tall again", tall, Resize(Tall));
            Compare($"{name}, wide again", wide, Resize(Wide));
        }

        // All screens are examined before the test fails, so one run lists every fault.
        Assert.True(faults.Count == 0, string.Join('\n', faults));

        List<(string Name, Box Box)> Open(string name, Vector2 size)
        {
            stage.Size = size;
            preview.Show(name);
            return Look();
        }

        List<(string Name, Box Box)> Resize(Vector2 size)
        {
            stage.Size = size;
            return Look();
        }

        List<(string Name, Box Box)> Look()
        {
            // Some elements need the sizes that others get in the first frame.
            loop.Step(0);
            // The second frame uses the sizes found in the first. Both take no time, so animations
            // don't advance.
            loop.Step(0);
            var rects = new List<UiRect>();
            preview.Canvas.GetAllInChildren(rects);
            return [.. rects.Select(static rect => ($"{rect.Node}", rect.WorldBox))];
        }

        void Compare(string what, List<(string Name, Box Box)> expected, List<(string Name, Box Box)> actual)
        {
            // The distances of both corners are added: 0.3 for each makes 0.6 and is a fault. Zip
            // stops at the end of the shorter list, so the counts are compared separately below.
            var wrong = expected.Zip(actual).FirstOrDefault(static pair => pair.First.Name != pair.Second.Name
                || Vector2.Distance(pair.First.Box.Min, pair.Second.Box.Min) + Vector2.Distance(pair.First.Box.Max, pair.Second.Box.Max) > 0.5f);
            if (wrong != default || expected.Count != actual.Count)
            {
                faults.Add($"{what}: {actual.Count} elements instead of {expected.Count}; {wrong.Second} instead of {wrong.First}");
            }
        }
    }
}
