using System.Diagnostics;
using System.Globalization;
using System.Text;
using Kesh.Client.App.Login;
using Kesh.Net.Http;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>
/// Opens thousands of idle connections to a server that may have only 1,024 files open. Two players must still be able
/// to finish their battle, and others to log in. Runs on Linux only.
/// </summary>
/// <remarks>KESH_CROWD=20000 sets the number of connections to each of the server's TCP ports.</remarks>
public sealed class CrowdTrial() : OnlineFixture(TimeSpan.FromHours(1))
{
    private const int MaxHandles = 1024;

    /// <summary>
    /// Maximum number of connections that one process opens. The operating system limits how many a process may have.
    /// </summary>
    private const int MaxOfProcess = 10_000;

    private static readonly int Crowd = int.Parse(Environment.GetEnvironmentVariable("KESH_CROWD") ?? "20000", CultureInfo.InvariantCulture);

    /// <summary>
    /// The processes that open the connections. They must start before the test limits the number of its own open
    /// files, because they would inherit the limit.
    /// </summary>
    private readonly Process[] _crowd = GatherCrowd();

    [Fact(Explicit = true)]
    public async Task Thousands_of_idle_connections_neither_disturb_battles_nor_keep_players_out()
    {
        var (anna, ben) = (Start("anna"), Start("ben"));
        anna.WaitFor("home");
        ben.WaitFor("home");
        Meet(anna, ben);
        anna.WaitFor("fight");
        var clock = Stopwatch.StartNew();
        var ports = (int[])[new Uri(Server.WebAddress).Port, Server.SocketPort];
        for (var i = 0; i < _crowd.Length; i++)
        {
            await _crowd[i].StandardInput.WriteLineAsync($"{ports[i % 2]} {Crowd / (_crowd.Length / 2)}");
        }

        var standing = Task.WhenAll(_crowd.Select(WaitUntilItStands));
        using var http = Request.CreateClient();
        var (logins, refused, mostHandles) = (0, 0, 0);
        while (!standing.IsCompleted)
        {
            (logins, refused) = await LogIn(http) ? (logins + 1, refused) : (logins, refused + 1);
            mostHandles = Math.Max(mostHandles, CountHandles());
            await Task.Delay(20);
        }

        Report($"{(await standing).Sum()} connections after {clock.Elapsed.TotalSeconds:F0} s; {mostHandles} handles at most, {CountHandles()} now");
        Report($"{logins} logins while they came, {refused} refused");
        Assert.True(await LogIn(http));
        Assert.Equal(anna.WaitFor("result"), ben.WaitFor("result"));

        // While the remaining idle connections stay open, a new player logs in, and the first two play another duel.
        Start("carla").WaitFor("home");
        anna.WaitFor("home", 2);
        ben.WaitFor("home", 2);
        Meet(anna, ben);
        Assert.Equal(anna.WaitFor("result", 2), ben.WaitFor("result", 2));
        Assert.Equal(0, anna.Count("bot for") + ben.Count("bot for") + anna.Count("lost") + ben.Count("lost"));
        AssertNoErrors([anna, ben]);
        Report($"Two duels were played, the second with {CountHandles()} handles");
        Array.ForEach(_crowd, static part => part.StandardInput.Close());
    }

    private static Process[] GatherCrowd()
    {
        var start = TestProcess.Describe(typeof(IdleCrowd), nameof(IdleCrowd.Stand));
        start.Environment[IdleCrowd.Mark] = "1";
        var parts = Enumerable.Range(0, 2 * ((Crowd + MaxOfProcess - 1) / MaxOfProcess)).Select(_ => Process.Start(start)!).ToArray();
        using var limit = Process.Start("prlimit", ["--pid", $"{Environment.ProcessId}", $"--nofile={MaxHandles}:{MaxHandles}"]);
        limit.WaitForExit();
        Assert.Equal(0, limit.ExitCode);
        return parts;
    }

    private static async Task<int> WaitUntilItStands(Process part)
    {
        var told = new StringBuilder();
        while (await part.StandardOutput.ReadLineAsync() is { } line)
        {
            told.AppendLine(line);
            if (line.StartsWith(IdleCrowd.Ready, StringComparison.Ordinal))
            {
                return int.Parse(line[IdleCrowd.Ready.Length..], CultureInfo.InvariantCulture);
            }
        }

        throw new InvalidOperationException($"A part of the crowd broke off:\n{told}");
    }

    private static int CountHandles() => Directory.GetFiles("/proc/self/fd").Length;

    private static void Report(string line) => Console.Error.WriteLine(line);

    private async Task<bool> LogIn(HttpClient http)
    {
        try
        {
            await new Request(http).SendRequest(
                $"{Server.AuthUrl}?action={LoginRequest.Login}", """{"auth": {"mob": {"device_id": "somebody"}}}""", TimeSpan.FromSeconds(30));
            return true;
        }
        catch (HttpRequestFailed)
        {
            return false;
        }
    }
}
