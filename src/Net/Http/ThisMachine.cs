using System.Net;
using System.Net.Sockets;

namespace Kesh.Net.Http;

/// <summary>Recognises the addresses and names of the machine on which the game runs.</summary>
public static class ThisMachine
{
    /// <summary>
    /// Whether the machine has this address. Takes a few microseconds, while a list of all its addresses takes
    /// milliseconds.
    /// </summary>
    public static bool Has(IPAddress address)
    {
        if (IPAddress.IsLoopback(address))
        {
            return true;
        }

        try
        {
            // The system lets programs use only the machine's own addresses. This sends nothing.
            using var socket = new Socket(address.AddressFamily, SocketType.Stream, ProtocolType.Tcp);
            socket.Bind(new IPEndPoint(address, 0));
            return true;
        }
        catch (SocketException)
        {
            return false;
        }
    }

    /// <summary>
    /// Whether the address leads to this machine. Doesn't ask a name server, because that can take seconds. So it only
    /// knows the names that the machine has without one.
    /// </summary>
    public static bool IsAt(Uri address)
    {
        var host = address.IdnHost;
        return address.IsLoopback || (IPAddress.TryParse(host, out var ip)
            ? Has(ip)
            : Array.Exists([Environment.MachineName, $"{Environment.MachineName}.local", Dns.GetHostName()],
                name => name.Equals(host, StringComparison.OrdinalIgnoreCase)));
    }
}
