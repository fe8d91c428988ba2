using System.Globalization;

namespace Kesh.Server.Game;

/// <summary>
/// The number of files and connections that the server relies on being able to open. On Linux, this is the system's
/// limit for the process, but at most <see cref="UpperLimit"/>.
/// </summary>
internal static class OpenHandles
{
    /// <summary>
    /// Maximum number of files and connections that the server relies on, even if the system allows more. On systems
    /// other than Linux, this number is always used.
    /// </summary>
    private const int UpperLimit = 8192;

    private const string Limits = "/proc/self/limits";
    private const string Line = "Max open files";

    public static int Most { get; } = Find();

    private static int Find()
    {
        if (!File.Exists(Limits))
        {
            return UpperLimit;
        }

        var words = File.ReadLines(Limits).FirstOrDefault(static line => line.StartsWith(Line, StringComparison.Ordinal))?[Line.Length..]
            .Split(' ', StringSplitOptions.RemoveEmptyEntries);
        return words is [var most, ..] && int.TryParse(most, CultureInfo.InvariantCulture, out var number) ? Math.Min(number, UpperLimit) : UpperLimit;
    }
}
