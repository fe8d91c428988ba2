using Kesh.Engine.Skeletons;
using SkiaSharp;

namespace Kesh.Art.Tool;

/// <summary>Draws the animations of a single skeleton, each as a row of frames.</summary>
internal static class FigureStrip
{
    private const int Frames = 8;
    private const int Height = 160;

    /// <param name="animations">Names of the animations; empty for all of them.</param>
    /// <returns>A message for each fault.</returns>
    public static IReadOnlyList<string> Draw(string file, string picture, string[] animations)
    {
        try
        {
            var skeleton = new SkeletonReader(File.ReadAllText).Read(file);
            using var strip = new SkeletonStrip(skeleton, File.ReadAllText);
            var names = animations.Length > 0 ? animations : [.. skeleton.AnimationNames];
            using var image = strip.Draw(names, Frames, Height);
            using var png = image.Encode(SKEncodedImageFormat.Png, 100);
            using var output = File.Create(picture);
            png.SaveTo(output);
            Console.WriteLine($"From top to bottom: {string.Join(", ", names.Select(n => $"{n} {skeleton.GetDuration(n):0.##} s"))}");
            return [.. names.Where(n => !skeleton.HasAnimation(n)).Select(n => $"{file}: no animation is called \"{n}\""),
                .. strip.UnusedParts.Select(p => $"{file}: the drawing's \"{p}\" is in no \"parts\" list, so it never shows")];
        }
        catch (Exception error) when (error is FormatException or IOException)
        {
            return [error.Message];
        }
    }
}
