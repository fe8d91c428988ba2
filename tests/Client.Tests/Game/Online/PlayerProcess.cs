using System.Diagnostics;
using System.Globalization;
using System.Text;
using Kesh.Content;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>Runs a player's game in its own process, so that it has its own event bus and a test can kill it.</summary>
public sealed class PlayerProcess : IDisposable
{
    /// <summary>Beginning of the output lines with which the game reports something to the test.</summary>
    public const string Mark = "@ ";

    /// <summary>Default time limit for waiting, in real seconds. It is long enough for a busy machine.</summary>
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
        // Turn off an optimisation that slows down the start. It hardly pays off, because usually few battles follow.
        start.Environment["DOTNET_TieredPGO"] = "0";
        _process = Process.Start(start)!;
        _process.OutputDataReceived += (_, line) =>
        {
            if (line.Data is { } text)
            {
                lock (_lines)
                {
                    // The first line may follow a colour code of the test runner.
                    var at = text.IndexOf(Mark, StringComparison.Ordinal);
                    _lines.Add(at < 0 ? $"? {text}" : text[(at + Mark.Length)..]);
                    _report.AppendLine(CultureInfo.InvariantCulture, $"{_clock.Elapsed.TotalSeconds,6:F1}  {_lines[^1]}");
                }
            }
        };
        _process.BeginOutputReadLine();
    }

    /// <summary>Number that identifies this game in the clock that all processes share.</summary>
    public int Number { get; }

    /// <summary>
    /// Lines that the process has printed so far. Those that aren't reports of the game begin with "? ".
    /// </summary>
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

    /// <summary>Whether this game has created the room of a battle, and so became the room's first master.</summary>
    public bool IsMaster => Lines.Any(static line => line.StartsWith("room OnCreatedRoom", StringComparison.Ordinal));

    public void Fight(FightMode mode = FightMode.Duel) => _process.StandardInput.WriteLine(mode);

    public bool HasExited => _process.HasExited;

    /// <summary>Whether <see cref="Sleep"/> has stopped the process.</summary>
    public bool IsAsleep { get; private set; }

    /// <summary>Ends the process at once, as if the machine had lost power.</summary>
    public void Kill()
    {
        _process.Kill();
        _process.WaitForExit();
    }

    /// <summary>All lines that the process has printed, each with the number of seconds since its start.</summary>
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

    /// <summary>Returns how many lines so far begin with the given text.</summary>
    public int Count(string begin) => Lines.Count(line => line.StartsWith(begin, StringComparison.Ordinal));

    /// <summary>
    /// Waits for a line that begins with the given text, and returns it. If <paramref name="time"/> is 2, this is the
    /// second such line since the start of the game, and so on.
    /// </summary>
    public string WaitFor(string begin, int time = 1, double seconds = Patience)
    {
        string? found = null;
        WaitUntil(
            begin,
            () => (found = Lines.Where(line => line.StartsWith(begin, StringComparison.Ordinal)).Skip(time - 1).FirstOrDefault()) != null,
            seconds);
        return found!;
    }

    /// <param name="time">1 for the first time that the player is at home, right after the start.</param>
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

    /// <summary>Stops the process until it is woken, as if a laptop's lid were closed.</summary>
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
