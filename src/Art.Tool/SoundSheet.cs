/*
 * Makes each requested sound, or all if no names are given, writes every take as a WAV file and
 * prints one table row per sound. A sound that fails becomes a fault, and the loop goes on with
 * the next.
 */
using System.Diagnostics;
using Kesh.Engine.Audio;

namespace Kesh.Art.Tool;

/// <summary>Writes the game's sounds as WAV files and prints their measurements.</summary>
internal static class SoundSheet
{
    public static IReadOnlyList<string> Write(string folder, string[] names)
    {
        var faults = new List<string>();
        Console.WriteLine("sound                        s     ms   peak  loud  bright");
        foreach (var name in names.Length > 0 ? names : [.. SoundRecipe.NamesOfAll()])
        {
            try
            {
                // Times the making of all takes together, without writing the files.
                var start = Stopwatch.GetTimestamp();
                var takes = SoundRecipe.MakeAll(name);
                var time = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
                for (var i = 0; i < takes.Length; i++)
                {
                    // The first take has the plain name, the second gets "~2". A name may contain
                    // folders, hence the directory is created per file.
                    var path = Path.Combine(folder, name + (i == 0 ? "" : $"~{i + 1}") + ".wav");
                    Directory.CreateDirectory(Path.GetDirectoryName(path)!);
                    using var file = File.Create(path);
                    WavWriter.Write(takes[i], file);
                }

                // Only the first take is measured.
                var sound = SoundFigures.Of(takes[0]);
                Console.WriteLine($"{name,-26}{takes[0].Length,6:0.00}{time,7:0}{sound.Peak,7:0.00}{sound.Loudness,6:0.0}{sound.Brightness,8:0}");
            }
            catch (Exception error) when (error is FormatException or IOException)
            {
                faults.Add($"{name}: {error.Message}");
            }
        }

        return faults;
    }
}
