using Kesh.Runtime;

namespace Kesh.Client.DevTools;

/// <summary>What the log has told last, as one text for whoever looks for a fault.</summary>
public static class LogHistory
{
    /// <summary>Servers take texts of up to a megabyte, and a letter may need two bytes.</summary>
    private const int MostLetters = 500_000;

    private static readonly Queue<string> Lines = [];
    private static readonly Lock Gate = new();
    private static int _letters;
    private static IDisposable? _listening;

    public static string GetText()
    {
        lock (Gate)
        {
            return string.Join('\n', Lines);
        }
    }

    internal static void Start()
    {
        _listening?.Dispose();
        _listening = Log.AddSink((_, line) => Keep(line));
    }

    private static void Keep(string line)
    {
        line = line.Length > MostLetters ? line[..MostLetters] : line;
        lock (Gate)
        {
            Lines.Enqueue(line);
            _letters += line.Length + 1;
            while (_letters > MostLetters && Lines.Count > 1)
            {
                _letters -= Lines.Dequeue().Length + 1;
            }
        }
    }
}
