/*
 * Builds skeleton data for the tests, either from figure files found relative to the calling
 * source file or from texts held in memory.
 */
using System.Runtime.CompilerServices;
using Kesh.Engine.Skeletons;

namespace Kesh.Engine.Tests.Skeletons;

/// <summary>Reads the example figures beside the tests, and files that a test makes up.</summary>
internal static class SkeletonFiles
{
    /// <summary>
    /// The file is read and parsed anew on each access.
    /// </summary>
    public static SkeletonData Imp => new SkeletonReader(File.ReadAllText).Read(Path("imp.skel.json"));

    public static SkeletonData Imps => new SkeletonReader(File.ReadAllText).Read(Path("imps.skel.json"));

    public static SkeletonData Read(string path, params (string Path, string Text)[] files)
    {
        var texts = files.ToDictionary(f => f.Path, f => f.Text);
        // A path that wasn't handed in fails like a missing file on disk.
        return new SkeletonReader(p => texts.TryGetValue(p, out var text) ? text : throw new FileNotFoundException("no such file")).Read(path);
    }

    public static string Path(string name, [CallerFilePath] string here = "") =>
        System.IO.Path.Combine(System.IO.Path.GetDirectoryName(here)!, "Figures", name);
}
