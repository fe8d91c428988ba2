using System.Diagnostics;
using Kesh.Engine.Art;
using Kesh.Engine.Drawing;
using Kesh.Runtime;

namespace Kesh.Benchmarks.Engine;

/// <summary>
/// Measures how long a battle's pictures take to load on a first start and later from disk, and how much memory they
/// need.
/// </summary>
internal static class ArtMeasures
{
    private const int Rounds = 5;

    private static readonly TimeSpan Frame = TimeSpan.FromSeconds(1 / 60.0);

    private static readonly string[] Groups = ["field-hearth", "battle", "units"];

    public static void Run()
    {
        foreach (var scale in new[] { 0.75f, 1f, 1.5f, ArtLoader.LargestScale })
        {
            var (first, again, pages) = (double.MaxValue, double.MaxValue, 0L);
            for (var round = 0; round < Rounds; round++)
            {
                var cache = Directory.CreateTempSubdirectory("kesh-art").FullName;
                first = Math.Min(first, Load(cache, scale, out _));
                again = Math.Min(again, Load(cache, scale, out pages));
                PatientFile.DeleteFolder(cache);
            }

            Console.WriteLine($"scale {scale:0.##}: drawn {first:0} ms, from the disk {again:0} ms, pages {pages / 1048576.0:0.0} MB");
        }
    }

    /// <summary>
    /// Loads a battle's pictures while the game runs at 60 frames a second. Returns the time until all of them can be
    /// shown, in milliseconds.
    /// </summary>
    private static double Load(string cache, float scale, out long bytes)
    {
        using var loop = new FrameLoop();
        var library = new ArtLibrary(AssetFolder.Path("art"));
        var start = Stopwatch.GetTimestamp();
        using var loader = new ArtLoader(library, loop.Main, cache, scale);
        var all = Task.WhenAll(Groups.Select(library.Load));
        while (!all.IsCompleted)
        {
            loop.Step(Frame.TotalSeconds);
            Task.Delay(Frame).Wait();
        }

        var time = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        var pages = new HashSet<TexturePage>();
        foreach (var group in Groups)
        {
            foreach (var file in Directory.EnumerateFiles(Path.Combine(library.Folder, group), "*.svg", SearchOption.AllDirectories))
            {
                var name = Path.ChangeExtension(Path.GetRelativePath(library.Folder, file), null).Replace('\\', '/');
                pages.Add(library.Find(name).Page);
            }
        }

        bytes = pages.Sum(static p => 4L * p.Width * p.Height);
        return time;
    }
}
