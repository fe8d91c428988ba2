using System.Globalization;
using System.Net;
using System.Net.Sockets;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>
/// Not a test of its own: opens many connections to a port of this machine and sends nothing. It runs in a process that
/// <see cref="CrowdTrial"/> starts.
/// </summary>
public sealed class IdleCrowd
{
    /// <summary>
    /// Environment variable that marks this process. The process reads the port and the number of connections from its
    /// input.
    /// </summary>
    public const string Mark = "KESH_IS_CROWD";

    /// <summary>Beginning of the line that reports the number of open connections.</summary>
    public const string Ready = "crowd ";

    private const int AtOnce = 50;

    [Fact(Explicit = true)]
    public async Task Stand()
    {
        if (Environment.GetEnvironmentVariable(Mark) == null || Console.ReadLine()?.Split(' ') is not [var port, var count])
        {
            return;
        }

        var place = new IPEndPoint(IPAddress.Loopback, int.Parse(port, CultureInfo.InvariantCulture));
        var sockets = new Socket[int.Parse(count, CultureInfo.InvariantCulture)];
        await Parallel.ForAsync(0, sockets.Length, new ParallelOptions { MaxDegreeOfParallelism = AtOnce }, async (i, stop) =>
        {
            sockets[i] = new Socket(SocketType.Stream, ProtocolType.Tcp);
            try
            {
                await sockets[i].ConnectAsync(place, stop);
            }
            catch (SocketException error) when (error.SocketErrorCode == SocketError.ConnectionReset)
            {
                // The server has already closed this connection to make room for the next ones.
            }
        });
        Console.WriteLine($"\n{Ready}{sockets.Length}");

        // Waits until the trial is over.
        Console.ReadLine();
        Array.ForEach(sockets, static socket => socket.Dispose());
    }
}
