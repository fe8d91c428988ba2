using System.Diagnostics;
using Kesh.Content;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>A player whose game runs in a process of its own, since one process has one event bus.</summary>
public sealed class PlayerProcess : IDisposable
{
    /// <summary>Begins the lines that are for us.</summary>
    public const string Mark = "@ ";

    private readonly Process _process;
    private readonly List<string> _lines = [];

    public PlayerProcess(PlayerOrders orders)
    {
        var start = new ProcessStartInfo(Environment.ProcessPath!)
        {
            RedirectStandardOutput = true, RedirectStandardInput = true,
        };
        if (Path.GetFileNameWithoutExtension(Environment.ProcessPath) == "dotnet")
        {
            start.ArgumentList.Add(typeof(PlayerProcess).Assembly.Location);
        }

        foreach (var argument in (string[])["-method", $"{typeof(PlayerGame).FullName}.{nameof(PlayerGame.Play)}", "-explicit", "only"])
        {
            start.ArgumentList.Add(argument);
        }

        orders.Write(start.Environment);
        _process = Process.Start(start)!;
        _process.OutputDataReceived += (_, line) =>
        {
            if (line.Data is { } text)
            {
                lock (_lines)
                {
                    // The first one may stand behind a colour of the runner.
                    var at = text.IndexOf(Mark, StringComparison.Ordinal);
                    _lines.Add(at < 0 ? $"? {text}" : text[(at + Mark.Length)..]);
                }
            }
        };
        _process.BeginOutputReadLine();
    }

    /// <summary>What the game has told so far.</summary>
    public string[] Lines
    {
        get
        {
            lock (_lines)
            {
                return [.. _lines];
            }
        }
    }

    /// <summary>He was the first in the last battle's room.</summary>
    public bool IsMaster => Lines.Any(static line => line.StartsWith("room OnCreatedRoom", StringComparison.Ordinal));

    public void Fight(FightMode mode = FightMode.Duel) => _process.StandardInput.WriteLine(mode);

    /// <summary>As when the machine loses its power.</summary>
    public void Kill() => _process.Kill();

    /// <summary>Waits for the line that begins so, the given time that it comes.</summary>
    public string WaitFor(string begin, int time = 1, double seconds = 60)
    {
        var wait = Stopwatch.StartNew();
        while (true)
        {
            if (Lines.Where(line => line.StartsWith(begin, StringComparison.Ordinal)).Skip(time - 1).FirstOrDefault() is { } found)
            {
                return found;
            }

            Assert.True(wait.Elapsed.TotalSeconds < seconds && !_process.HasExited, $"Waited in vain for \"{begin}\":\n{string.Join('\n', Lines)}");
            Thread.Sleep(5);
        }
    }

    public void Dispose()
    {
        if (!_process.HasExited)
        {
            _process.Kill();
        }

        _process.WaitForExit();
        _process.Dispose();
    }
}
