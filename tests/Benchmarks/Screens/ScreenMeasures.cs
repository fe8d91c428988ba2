/*
 * Runs the client's screens on a stage without the game, from markup held in memory, and prints
 * the average time and allocated memory of each action. Run sets up the frame loop, the stage and
 * two nested levels, measures the large Home screen and then hands the loop to MeasureList, which
 * compares a scroller with a plain container. Frames pass only when the code calls Step on the
 * loop, so each measured action decides itself how many frames it includes. Each screen is closed
 * before the next one opens, so that it doesn't add to the next figure.
 */
using System.Diagnostics;
using System.Numerics;
using System.Text;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Sounds;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui.Controls;
using Kesh.Runtime;

namespace Kesh.Benchmarks.Screens;

/// <summary>
/// Measures a screen of 300 elements while it is built, opened and at rest, and a list of 10,000 rows that scrolls.
/// </summary>
internal static class ScreenMeasures
{
    private const double Frame = 1.0 / 60.0;
    /// <summary>
    /// Both kinds of list use this number and the same row markup, so that their figures can be
    /// compared.
    /// </summary>
    private const int Rows = 10_000;

    /// <summary>
    /// Markup by path, which ScreenFiles reads instead of the disk. A path that isn't a key here
    /// throws. The sources in screens.xml name these files without their extension.
    /// </summary>
    private static readonly Dictionary<string, string> Files = new()
    {
        ["style.xml"] = "<style><font name='h1' size='24'/><color role='AllyBlue' value='#0000ff'/></style>",
        ["list.xml"] = "<window><list role='Items' gap='8'><row role='Item' src='row'/></list></window>",
        ["row.xml"] = """
            <item size="700 90" color="#223344">
              <text role="Title" stretch="90 10" font="h1" text="Row"/> <text role="Count" at="right" size="80 60" font="h1"/>
              <button role="Ok" at="left" size="60 60" color="AllyBlue"/>
              <state role="Even"><color on="row" to="AllyBlue"/></state>
            </item>
            """.Replace("on=\"row\"", ""),
        ["plain.xml"] = """
            <window><scroll id="area" mask="true" content="rows"><container id="rows" role="Items" item="row" at="top" layout="column gap 8"/></scroll></window>
            """,
        ["screens.xml"] = "<screens lazy='true'><screen type='Home' src='big'/><screen type='Quests' src='list'/><screen type='Deck' src='plain'/></screens>",
        ["big.xml"] = BigScreen(),
    };

    public static void Run()
    {
        // Prints errors only, so that a mistake in the markup shows up between the results.
        using var silence = Log.AddSink((level, line) =>
        {
            if (level == LogLevel.Error)
            {
                Console.WriteLine(line);
            }
        });
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 562, 1000);
        ResourceManagerExt.Source = new GameAssets(stage, System.AppContext.BaseDirectory);
        var files = new ScreenFiles(path => Files[path]);
        using var process = new Level(null, loop, bindings =>
        {
            bindings.Instance(stage);
            bindings.Instance(new Client.Foundation.AppContext());
            bindings.Slot(new Slot<Storage>());
            bindings.Instance(new BattleSettings());
            bindings.Instance(new Node("Pool", stage.Root).Add(new UiSharedPool()));
            bindings.Instance(files);
        });
        // The scene is a child of the process level and is declared after it, so it is disposed
        // first, and the stage and the loop last.
        using var scene = new Level(process, loop, bindings => bindings.AddScreens(stage.Root, "screens"));
        var big = scene.Get<TemplateLibrary>().GetWindow("big");
        // Includes destroying the elements again, but no frame, so nothing here waits for a step
        // of the loop.
        Measure("building 300 elements", 100, () => big.Create().DestroyNow());
        // Covers two frames, one after opening and one after closing, so that each repetition
        // starts with a closed screen.
        Measure("opening them, first frame included", 200, () =>
        {
            ScreenType.Home.Open();
            loop.Step(Frame);
            ScreenType.Home.Close();
            loop.Step(Frame);
        });

        ScreenType.Home.Open();
        // Lets the work that follows opening finish, so that it isn't counted as work at rest.
        Steps(loop, 10);
        // The difference printed below also includes the frames that Measure runs to warm up, so
        // it covers more than 100,000 frames.
        var layouts = stage.Layout.RebuildCount;
        Measure("the open screen at rest", 100_000, () => loop.Step(Frame));
        Console.WriteLine($"layouts run meanwhile: {stage.Layout.RebuildCount - layouts}");
        ScreenType.Home.Close();
        MeasureList(loop);
    }

    private static void MeasureList(FrameLoop loop)
    {
        ScreenType.Quests.Open();
        var list = UIController.GetScreenInfo(ScreenType.Quests)!.Views[0].GetScroller(ScrollerRole.Items)!;
        // One delegate serves all rows: it captures nothing and takes the number from the row's
        // data, so adding rows doesn't allocate a closure for each.
        Action<ScrollerRow<int>> fill = static row => row.View!.SetText(TextRole.Count, row.Data);
        for (var i = 0; i < Rows; i++)
        {
            list.AddItem(ScrollerItemRole.Item, i, fill);
        }

        // Called once after all rows are added, not once for each row.
        list.ReloadData();
        Steps(loop, 10);
        var position = 0f;
        // Rows are 90 high with a gap of 8, so 40 a frame moves on by one row about every two and
        // a half frames. The remainder brings the position back to the start at the end of the
        // list.
        Measure($"a list of {Rows:N0} rows scrolls", 20_000, () =>
        {
            position = (position + 40f) % list.Scroller.ScrollSize;
            list.Scroller.ScrollPosition = position;
            loop.Step(Frame);
        });
        ScreenType.Quests.Close();

        ScreenType.Deck.Open();
        var rows = UIController.GetScreenInfo(ScreenType.Deck)!.Views[0];
        rows.GetContainer(ContainerRole.Items)!.FillWithItems(Enumerable.Range(0, Rows), (view, row) => view.SetText(TextRole.Count, row));
        Steps(loop, 2);
        var area = rows.Node.GetInChildren<ScrollArea>()!;
        // Repeats only 50 times instead of 20,000, and the result is still an average for one
        // frame.
        Measure("the same as plain items", 50, () =>
        {
            // The offset wraps at 10,000, which is the height of about 102 rows of 98, so this
            // moves through only a small part of the content.
            area.Offset = new Vector2(0f, (area.Offset.Y + 40f) % 10_000f);
            loop.Step(Frame);
        });
    }

    private static void Steps(FrameLoop loop, int count)
    {
        for (var i = 0; i < count; i++)
        {
            loop.Step(Frame);
        }
    }

    /// <summary>
    /// Prints the averages for one run of the action. Whatever the action changes while warming up
    /// stays changed, so a scroll position goes on from there. Only memory allocated on this thread
    /// is counted: 2,500 bytes in 50 runs print as 50.0.
    /// </summary>
    private static void Measure(string what, int times, Action action)
    {
        // Runs the action for a second first, so that the compiler can finish optimising it.
        for (var start = Stopwatch.GetTimestamp(); Stopwatch.GetElapsedTime(start).TotalSeconds < 1.0;)
        {
            action();
        }

        // The bytes are read before the clock starts and again after it is read, so that these
        // calls stay out of the time.
        var bytes = GC.GetAllocatedBytesForCurrentThread();
        var begin = Stopwatch.GetTimestamp();
        for (var i = 0; i < times; i++)
        {
            action();
        }

        var microseconds = Stopwatch.GetElapsedTime(begin).TotalMicroseconds / times;
        bytes = GC.GetAllocatedBytesForCurrentThread() - bytes;
        Console.WriteLine($"{what}: {microseconds:N1} µs, {(double)bytes / times:N1} bytes");
    }

    /// <summary>
    /// Returns the markup of a screen with a state and a grid of 60 cells. Each cell consists of five elements.
    /// </summary>
    private static string BigScreen()
    {
        var text = new StringBuilder("<window initial='Reset' localize='true'><panel layout='grid cell 140 80 gap 4'>");
        for (var i = 0; i < 60; i++)
        {
            text.Append($"""
                <panel id="cell{i}" size="140 80" color="#334455">
                  <image role="Icon" at="left" size="40 40" color="AllyBlue"/>
                  <text role="Title" phrase="code{i}" font="h1" stretch="40 0 0 40"/> <text role="Count" font="h1" stretch="40 40 0 0" text="{i}"/>
                  <button role="Ok" at="right" size="30 30" color="#ffffff"/>
                </panel>
                """);
        }

        // The state refers to ids that the loop above creates, and its role is the one the window
        // names as initial, so these names must change together.
        text.Append("</panel><state role='Reset' show='cell1 cell2'/>");
        return text.Append("</window>").ToString();
    }
}
