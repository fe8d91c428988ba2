using System.Globalization;
using System.Text;
using Kesh.Engine.Skeletons;

namespace Kesh.Art.Tool;

/// <summary>
/// Writes the lengths of all units' animations to a file. The code that runs fights can't load skeletons, so it reads
/// the lengths from this file.
/// </summary>
internal static class AnimationLengths
{
    /// <param name="art">The folder of all art. Its subfolder "units" has a folder for each unit.</param>
    /// <param name="output">Path of the file to write.</param>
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
