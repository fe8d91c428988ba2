using System.Globalization;
using System.Text;
using Kesh.Engine.Skeletons;

namespace Kesh.Art.Tool;

/// <summary>
/// Writes down how long the animations of all fighters last. Fights take these numbers from the file, never from a
/// skeleton, so that machines without a display calculate the same.
/// </summary>
internal static class AnimationLengths
{
    /// <param name="art">The folder of all art; its "units" hold a folder for each fighter.</param>
    /// <param name="output">The file to write.</param>
    public static void Write(string art, string output)
    {
        var lines = Directory.EnumerateDirectories(Path.Combine(art, "units"))
            .Where(folder => File.Exists(Front(folder)))
            .Order(StringComparer.Ordinal)
            .Select(folder => $"  \"units/{Path.GetFileName(folder)}\": {{ {Lengths(Front(folder))} }}");
        File.WriteAllText(output, $"{{\n{string.Join(",\n", lines)}\n}}\n", new UTF8Encoding(false));
    }

    private static string Front(string folder) => Path.Combine(folder, "front.skel.json");

    private static string Lengths(string file)
    {
        var skeleton = new SkeletonReader(File.ReadAllText).Read(file);
        return string.Join(", ", skeleton.AnimationNames.Order(StringComparer.Ordinal).Select(name =>
            $"\"{name}\": {skeleton.GetDuration(name).ToString("0.###", CultureInfo.InvariantCulture)}"));
    }
}
