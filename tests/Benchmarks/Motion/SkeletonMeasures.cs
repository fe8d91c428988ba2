/*
 * Builds two stages, one with walking skeletons and one with still sprites, and races a frame of
 * each. The skeletons come first, because the number of quads they draw decides how many sprites
 * the other stage gets. Both go through the same Show, so the difference lies in what they
 * contain.
 */
using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Benchmarks.Motion;

/// <summary>
/// Measures how long a frame with 40 walking fighters takes. For comparison, also measures a frame with as many plain
/// sprites as the fighters have parts. Needs no window.
/// </summary>
internal static class SkeletonMeasures
{
    private const int Fighters = 40;

    public static void Run()
    {
        // Sorting makes the choice of fighters independent of the order in which the file system
        // lists the folders.
        var files = Directory.GetDirectories(AssetFolder.Path("art", "units"))
            .Select(folder => $"units/{Path.GetFileName(folder)}/front.skel.json")
            .Where(file => File.Exists(AssetFolder.Path("art", file)))
            .Order().ToArray();
        using var moving = new Show();
        for (var i = 0; i < Fighters; i++)
        {
            // The remainder starts again at the first file when there are fewer than 40: with 15
            // files, fighter 15 gets file 0.
            moving.Add(new WorldSkeleton { Data = moving.Stage.Skeletons.Get(files[i % files.Length]) }).Play("walk", loop: true);
        }

        // Runs one frame first, because the quads are counted from the draw list below.
        moving.Frame();
        using var still = new Show();
        var parts = moving.Stage.DrawList.QuadCount;
        for (var i = 0; i < parts; i++)
        {
            still.Add(new SpriteRenderer { Sprite = still.Stage.Art.Find("units/hen/front") });
        }

        var result = Stopclock.Race(200, still.Frame, moving.Frame);
        Console.WriteLine($"{parts} plain sprites:                {result[0].Nanoseconds / 1e3:F0} µs a frame");
        Console.WriteLine(
            $"{Fighters} skeletons with {parts} parts: {result[1].Nanoseconds / 1e3:F0} µs a frame, {result[1].Bytes:F0} bytes (under 1000 µs and 0 wanted)");
    }

    private sealed class Show : IDisposable
    {
        private readonly FrameLoop _loop = new();

        public Show() => Stage = new Stage(_loop, 562, 1000);

        public Stage Stage { get; }

        public T Add<T>(T component)
            where T : Component => new Node("", Stage.Root) { LocalPosition = new Vector2(281, 500) }.Add(component);

        public void Frame()
        {
            // Marks the stage before each step, so that the still sprites count as changed too.
            Stage.MarkChanged();
            _loop.Step(1.0 / 60.0);
        }

        public void Dispose()
        {
            Stage.Dispose();
            _loop.Dispose();
        }
    }
}
