/*
 * Reads one skeleton, draws its chosen animations into a single PNG and prints their names and
 * durations in row order. Exit code 2 means too few arguments, 1 a FormatException or IOException,
 * 0 success. Unused parts only cause a note and leave the exit code alone.
 */
#:project ../src/Engine/Engine.csproj
#:property PublishAot=false
#:property EnforceCodeStyleInBuild=false
// Draws a skeleton's animations as strips of frames:
//   dotnet run scripts/strip.cs -- assets/art/…/imp.skel.json strip.png [--only idle,walk] [--frames 8] [--height 160]
using System.IO;
using Kesh.Engine.Skeletons;
using SkiaSharp;

if (args.Length < 2)
{
    Console.Error.WriteLine("usage: dotnet run scripts/strip.cs -- NAME.skel.json OUT.png [--only idle,walk] [--frames 8] [--height 160]");
    return 2;
}

// IndexOf gives -1 for a missing option, and index 0 is the skeleton's path, so both yield the
// default, as does an option without a value after it.
string Option(string name, string otherwise) =>
    Array.IndexOf(args, name) is var at and > 0 && at + 1 < args.Length ? args[at + 1] : otherwise;

try
{
    var data = new SkeletonReader(File.ReadAllText).Read(args[0]);
    using var strip = new SkeletonStrip(data, File.ReadAllText);
    foreach (var part in strip.UnusedParts)
    {
        Console.WriteLine($"note: the drawing's \"{part}\" is in no \"parts\" list, so it never shows");
    }

    var only = Option("--only", "");
    var names = only == "" ? data.AnimationNames.ToArray() : only.Split(',');
    // Checked before drawing, so a wrong name creates no picture. Split doesn't trim: "idle, walk"
    // looks for " walk".
    if (names.FirstOrDefault(n => !data.HasAnimation(n)) is { } missing)
    {
        throw new FormatException($"no animation is called \"{missing}\"; there are: {string.Join(", ", data.AnimationNames)}");
    }

    using var picture = strip.Draw(names.Length == 0 ? ["rest"] : names, int.Parse(Option("--frames", "8")), int.Parse(Option("--height", "160")));
    using var png = picture.Encode(SKEncodedImageFormat.Png, 100);
    using var file = File.Create(args[1]);
    png.SaveTo(file);
    Console.WriteLine($"{args[1]}, from top to bottom: {string.Join(", ", names.Select(n => $"{n} {data.GetDuration(n):0.##}s"))}");
    return 0;
}
catch (Exception error) when (error is FormatException or IOException)
{
    Console.Error.WriteLine(error.Message);
    return 1;
}
