using System.Diagnostics;
using Kesh.Client.Battle.View;
using Kesh.Desktop;
using Kesh.Engine.Art;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Simulation;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;

namespace Kesh.Benchmarks.Fight;

/// <summary>
/// Measures the time, memory and draw calls of each frame of a displayed fight with all its bullets and effects. Only
/// frames with at least 30 units count. For comparison, the same fight runs without a display.
/// </summary>
/// <remarks>Needs a display.</remarks>
internal static class FightMeasures
{
    private const int Units = 40;
    private const int WarmUpRounds = 2;
    private const int Crowd = 30;
    private const int Frames = 1200;
    private const int Runs = 4;

    public static void Run()
    {
        using var window = new Window();
        window.Run();
    }

    private static void Measure(GraphicsDevice device, int width, int height)
    {
        var runs = new Frame[Runs][];
        for (var i = 0; i < Runs; i++)
        {
            runs[i] = Play(device, width, height);
        }

        // All runs show the same fights. For each frame, the best time of all runs counts, because other work on the
        // machine rarely disturbs the same frame each time.
        var times = Enumerable.Range(0, Frames).Select(i => runs.Min(run => run[i].Milliseconds)).Order().ToArray();
        var frames = runs[^1];
        var still = frames.Count(frame => frame.Bytes <= frame.BareBytes) * 100 / Frames;
        Console.WriteLine(
            $"{width} × {height}, {frames.Average(frame => frame.Units):F0} units: {times[Frames / 2]:F2} ms a frame, " +
            $"{times[Frames * 99 / 100]:F2} ms at the 99th percentile (under 2 wanted); the display takes no memory in {still} % of " +
            $"the frames; {frames.Max(frame => frame.DrawCalls)} draw calls at most (under 30 wanted)");
    }

    private static Frame[] Play(GraphicsDevice device, int width, int height)
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, width, height);
        using var renderer = new DrawListRenderer(device);
        var cache = Path.Combine(Path.GetTempPath(), "kesh-benchmark-art");
        using var art = new ArtLoader(stage.Art, loop.Main, cache, height / 1334f);
        stage.Typesetter = new Typesetter(FontLibrary.Packaged, art.Letters, Typesetter.IconsOf(stage.Art));
        var show = new Node("Fight", stage.Root).Add(new FightShow(seed: 3, firstSquad: Units / 2));
        while (art.IsLoading)
        {
            loop.Step(0);
            Task.Delay(5).Wait();
        }

        // The first rounds aren't measured, because the compiler is still busy and pools are still being filled. After
        // them, only frames with many fighting units count.
        var frames = new List<Frame>(Frames);
        FightSim? bare = null;
        while (frames.Count < Frames)
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            var start = Stopwatch.GetTimestamp();
            loop.Step(1.0 / 60.0);
            var time = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            var bytes = GC.GetAllocatedBytesForCurrentThread() - before;
            renderer.Draw(stage.DrawList);
            if (show.Rounds <= WarmUpRounds || show.Fight is not { IsOver: false } fight)
            {
                bare = null;
                continue;
            }

            bare ??= new FightSim(show.Input!);
            before = GC.GetAllocatedBytesForCurrentThread();
            while (bare.Frame < fight.Frame)
            {
                bare.Step();
            }

            var bareBytes = GC.GetAllocatedBytesForCurrentThread() - before;
            if (fight.Frame > 60 && fight.Units.Count >= Crowd)
            {
                frames.Add(new Frame(time, bytes, bareBytes, renderer.DrawCalls, fight.Units.Count));
            }
        }

        return [.. frames];
    }

    private readonly record struct Frame(double Milliseconds, long Bytes, long BareBytes, int DrawCalls, int Units);

    private sealed class Window : Game
    {
        public Window() => _ = new GraphicsDeviceManager(this) { GraphicsProfile = GraphicsProfile.HiDef };

        protected override void Draw(GameTime gameTime)
        {
            Measure(GraphicsDevice, 562, 1000);
            Measure(GraphicsDevice, 1440, 2560);
            Exit();
        }
    }
}
