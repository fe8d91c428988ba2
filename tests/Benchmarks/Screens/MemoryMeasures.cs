using System.Diagnostics;
using System.Globalization;
using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;
using Kesh.Runtime;

namespace Kesh.Benchmarks.Screens;

/// <summary>
/// Starts the real game in a virtual window, waits at home, lets it play battles and prints how much memory it takes.
/// Runs only on Linux, because the goals include a renderer without a graphics card.
/// </summary>
/// <remarks>
/// Build the game before, for example with <c>./play --help</c>. The first game draws the pictures and makes the
/// sounds. The goals only apply to the second one, which is what players have every day. Both take some minutes.
/// </remarks>
internal static partial class MemoryMeasures
{
    private const int Battles = 6;
    private const int WantedAtHome = 330;
    private const int WantedInBattles = 400;

    public static void Run()
    {
        var data = Directory.CreateTempSubdirectory("kesh-memory").FullName;
        try
        {
            Console.WriteLine("First start:");
            Play(data, isFirst: true);
            Console.WriteLine("Later start:");
            Play(data, isFirst: false);
        }
        finally
        {
            PatientFile.DeleteFolder(data);
        }
    }

    private static void Play(string data, bool isFirst)
    {
        const string Script = """
            source scripts/display.sh
            start_display --virtual
            trap stop_display EXIT
            artifacts/bin/Desktop/debug/Kesh.Desktop "$@"
            """;
        var size = Program.Window.Width > Program.Window.Height ? Program.Window : new System.Drawing.Size(1600, 900);
        var start = new ProcessStartInfo("bash", [
            "-c", Script, "game", "--dev", "--size", $"{size.Width}x{size.Height}", "--seconds", "1",
            "--command", $"log_memory {Battles}",
        ])
        {
            WorkingDirectory = FindRoot(), RedirectStandardOutput = true, RedirectStandardError = true,
        };
        start.Environment["XDG_DATA_HOME"] = data;
        using var game = Process.Start(start)!;
        game.ErrorDataReceived += (_, line) => Report(line.Data, isFirst);
        game.BeginErrorReadLine();
        while (game.StandardOutput.ReadLine() is { } line)
        {
            Report(line, isFirst);
        }

        game.WaitForExit();
    }

    private static string FindRoot([CallerFilePath] string file = "") => Path.GetFullPath(Path.Combine(Path.GetDirectoryName(file)!, "../../.."));

    private static void Report(string? line, bool isFirst)
    {
        if (line != null && Memory().Match(line) is { Success: true } match)
        {
            var wanted = match.Groups[1].Value == "Home" ? WantedAtHome : WantedInBattles;
            var isMet = int.Parse(match.Groups[2].Value, CultureInfo.InvariantCulture) <= wanted;
            Console.WriteLine($"  {match.Value}{(isFirst ? "" : $" (at most {wanted} resident wanted{(isMet ? "" : ": NOT MET")})")}");
        }
    }

    [GeneratedRegex(@"(Home|Battle \d+): (\d+) MB resident.*")]
    private static partial Regex Memory();
}
