using System.Diagnostics;
using System.Globalization;
using System.Net;
using Kesh.Runtime;
using Kesh.Server.Rooms;

namespace Kesh.Benchmarks.Net;

/// <summary>
/// Measures how long the rooms' server takes to pass messages on while many duels are running. On Linux and Windows,
/// the server has only one core.
/// </summary>
/// <remarks>
/// In each duel, ten messages a second go to both players. For comparison, the table also shows how long a plain packet
/// needs to the same process and back.
/// </remarks>
internal static class RoomMeasures
{
    public const string ServerName = "rooms-server";

    private const int Seconds = 10;

    private const int MeasuredDuels = 10;

    private const int TalkersOfThread = 1000;

    private static readonly int[] Duels = [200, 500, 1000, 2000];

    public static void Run()
    {
        foreach (var duels in Duels)
        {
            Measure(duels);
        }
    }

    /// <summary>Runs the rooms' server in this process until its input ends.</summary>
    public static void Serve(int duels)
    {
        using var quiet = Log.AddSink(static (_, _) => { });
        var guests = new RoomGuests(TimeProvider.System);
        using var server = new RoomServer(IPAddress.Loopback, guests, 10_000, TimeProvider.System);
        Console.WriteLine(PlainEcho.Serve());
        Console.WriteLine(server.Port);
        for (var duel = 0; duel < duels; duel++)
        {
            var (one, other) = (RoomTalker.UidOf(duel, 0), RoomTalker.UidOf(duel, 1));
            guests.Invite(RoomTalker.RoomOf(duel), one, other);
            Console.WriteLine(guests.Issue(one));
            Console.WriteLine(guests.Issue(other));
        }

        while (Console.ReadLine() != null)
        {
            Console.WriteLine(Process.GetCurrentProcess().TotalProcessorTime.TotalMilliseconds.ToString(CultureInfo.InvariantCulture));
        }
    }

    private static void Measure(int duels)
    {
        using var server = StartOnOneCore($"{ServerName} {duels}");
        using var echo = new PlainEcho(int.Parse(server.StandardOutput.ReadLine()!, CultureInfo.InvariantCulture));
        var port = int.Parse(server.StandardOutput.ReadLine()!, CultureInfo.InvariantCulture);
        RoomTalker[] talkers = [.. Enumerable.Range(0, duels * 2).Select(number =>
            new RoomTalker(port, number / 2, number % 2, server.StandardOutput.ReadLine()!))];
        var measured = talkers[..(MeasuredDuels * 2)];
        var others = talkers[(MeasuredDuels * 2)..];
        using var end = new CancellationTokenSource();
        Thread[] threads =
        [
            new(() => Talk(measured, echo, end.Token)),
            .. others.Chunk(TalkersOfThread).Select(part => new Thread(() => Talk(part, null, end.Token))),
        ];
        Array.ForEach(threads, static thread => thread.Start());

        // Wait until all players are in their rooms, and then five more seconds in which the compiler can optimise the
        // code.
        while (!talkers.All(static talker => talker.IsInside))
        {
            end.Token.WaitHandle.WaitOne(100);
        }

        end.Token.WaitHandle.WaitOne(5000);
        Array.ForEach(measured, static talker => talker.Forget());
        echo.Forget();
        var (before, heard, clock) = (ReadProcessorTime(server), talkers.Sum(static talker => talker.Heard), Stopwatch.StartNew());
        end.Token.WaitHandle.WaitOne(Seconds * 1000);
        var (used, passed) = (ReadProcessorTime(server) - before, clock.Elapsed);
        heard = talkers.Sum(static talker => talker.Heard) - heard;
        end.Cancel();
        Array.ForEach(threads, static thread => thread.Join());
        double[] delays = [.. measured.SelectMany(static talker => talker.Delays).Order()];
        double[] bare = [.. echo.Delays.Order()];
        Console.WriteLine(
            $"{duels,4} duels: {heard / passed.TotalSeconds,7:N0} messages a second delivered, {used / passed.TotalMilliseconds,4:P0} of one core; " +
            $"from saying to hearing {At(delays, 0.5):F2} ms, bare {At(bare, 0.5):F2} ms; " +
            $"at the 99th percentile {At(delays, 0.99):F2} ms, bare {At(bare, 0.99):F2} ms");
        Array.ForEach(talkers, static talker => talker.Dispose());
        server.StandardInput.Close();
        server.WaitForExit();
    }

    private static double At(double[] delays, double part) => delays[(int)(delays.Length * part)];

    /// <summary>
    /// Starts this program again in a process that uses only one core, if the system supports this. The new process
    /// inherits this limit, so the current process sets it for itself for a moment.
    /// </summary>
    private static Process StartOnOneCore(string arguments)
    {
        var start = new ProcessStartInfo(Environment.ProcessPath!, arguments) { RedirectStandardInput = true, RedirectStandardOutput = true };
        if (!OperatingSystem.IsLinux() && !OperatingSystem.IsWindows())
        {
            Console.WriteLine("This system gives the service more than one core");
            return Process.Start(start)!;
        }

        using var self = Process.GetCurrentProcess();
        var all = self.ProcessorAffinity;
        self.ProcessorAffinity = 1 << (Environment.ProcessorCount - 1);
        try
        {
            return Process.Start(start)!;
        }
        finally
        {
            self.ProcessorAffinity = all;
        }
    }

    private static double ReadProcessorTime(Process server)
    {
        server.StandardInput.WriteLine();
        return double.Parse(server.StandardOutput.ReadLine()!, CultureInfo.InvariantCulture);
    }

    /// <param name="talkers">Players that this thread runs.</param>
    /// <param name="echo">
    /// Sends plain packets for comparison; null for players who aren't measured. Measured players check for messages
    /// all the time, the others every few milliseconds.
    /// </param>
    /// <param name="end">Cancelled when the measurement is over.</param>
    private static void Talk(RoomTalker[] talkers, PlainEcho? echo, CancellationToken end)
    {
        while (!end.IsCancellationRequested)
        {
            foreach (var talker in talkers)
            {
                talker.Update();
                echo?.Update();
            }

            if (echo == null)
            {
                end.WaitHandle.WaitOne(3);
            }
        }
    }
}
