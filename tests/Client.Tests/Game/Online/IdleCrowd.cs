using System.Globalization;
using System.Net;
using System.Net.Sockets;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>
/// Opens many connections to a port of this machine and sends nothing. This isn't a real test, but runs in processes
/// that <see cref="CrowdTrial"/> starts.
/// </summary>
public sealed class IdleCrowd
{
    /// <summary>
    /// Environment variable that tells the process to open connections. Without it, <see cref="Stand"/> does nothing.
    /// </summary>
    public const string Mark = "KESH_IS_CROWD";

    /// <summary>Beginning of the line in which the process reports how many connections it has opened.</summary>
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
                // The server has closed this connection already, to make room for others. That is right.
            }
        });
        Console.WriteLine($"\n{Ready}{sockets.Length}");

        // Keeps the connections open until the trial closes this process's input.
        Console.ReadLine();
        Array.ForEach(sockets, static socket => socket.Dispose());
    }
}
