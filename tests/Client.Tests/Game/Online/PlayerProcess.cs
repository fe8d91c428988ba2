using System.Diagnostics;
using System.Globalization;
using System.Text;
using Kesh.Content;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>A player whose game runs in a process of its own, since one process has one event bus.</summary>
public sealed class PlayerProcess : IDisposable
{
    /// <summary>Begins the lines that are for us.</summary>
    public const string Mark = "@ ";

    /// <summary>Real seconds, for a busy machine too.</summary>
    private const double Patience = 240;

    private readonly Process _process;
    private readonly List<string> _lines = [];
    private readonly StringBuilder _report = new();
    private readonly Stopwatch _clock = Stopwatch.StartNew();

    public PlayerProcess(PlayerOrders orders)
    {
        Number = orders.Number;
        var start = TestProcess.Describe(typeof(PlayerGame), nameof(PlayerGame.Play));
        orders.Write(start.Environment);
        start.Environment["DOTNET_TieredPGO"] = "0"; // It only lives for a few battles.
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
                    _report.AppendLine(CultureInfo.InvariantCulture, $"{_clock.Elapsed.TotalSeconds,6:F1}  {_lines[^1]}");
                }
            }
        };
        _process.BeginOutputReadLine();
    }

    /// <summary>See <see cref="PlayerOrders"/>.</summary>
    public int Number { get; }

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

    public bool HasExited => _process.HasExited;

    /// <summary>See <see cref="Sleep"/>.</summary>
    public bool IsAsleep { get; private set; }

    /// <summary>As when the machine loses its power.</summary>
    public void Kill()
    {
        _process.Kill();
        _process.WaitForExit();
    }

    /// <summary>The same for people, with the seconds since the game was started.</summary>
    public string Report
    {
        get
        {
            lock (_lines)
            {
                return $"{_report}";
            }
        }
    }

    /// <summary>Lines so far that begin so.</summary>
    public int Count(string begin) => Lines.Count(line => line.StartsWith(begin, StringComparison.Ordinal));

    /// <summary>Waits for the line that begins so, the given time that it comes.</summary>
    public string WaitFor(string begin, int time = 1, double seconds = Patience)
    {
        string? found = null;
        WaitUntil(begin, () => (found = Lines.Where(line => line.StartsWith(begin, StringComparison.Ordinal)).Skip(time - 1).FirstOrDefault()) != null, seconds);
        return found!;
    }

    /// <param name="time">The first one is that after the start.</param>
    public PlayerAtHome WaitForHome(int time) => PlayerAtHome.Read(WaitFor(PlayerAtHome.Begin, time));

    public void WaitUntil(string what, Func<bool> condition, double seconds = Patience)
    {
        var wait = Stopwatch.StartNew();
        while (!condition())
        {
            Assert.True(wait.Elapsed.TotalSeconds < seconds && (!_process.HasExited || condition()), $"Waited in vain for \"{what}\":\n{Report}");
            Thread.Sleep(5);
        }
    }

    /// <summary>The process stands still until it is woken, as when the lid is closed.</summary>
    public void Sleep()
    {
        IsAsleep = true;
        Signal("STOP");
    }

    public void Wake()
    {
        Signal("CONT");
        IsAsleep = false;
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

    private void Signal(string name)
    {
        using var sender = Process.Start("kill", [$"-{name}", $"{_process.Id}"]);
        sender.WaitForExit();
    }
}
