using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;

namespace Kesh.Desktop;

/// <summary>Checks addresses on the command line, and describes what to write instead of a wrong one.</summary>
internal static class Addresses
{
    /// <summary>How to let in other machines, with the addresses that this machine has in its networks.</summary>
    public static string Advice => FindOwn() switch
    {
        [] => "use --address and this machine's address in its network, such as --address 192.168.1.5",
        [var only] => $"use --address {only}",
        var several => $"use --address and the one of these addresses that is in their network: {string.Join(", ", several)}",
    };

    /// <summary>
    /// Reads the address of another server, such as http://192.168.1.5:7070. Returns null and a message if the text is
    /// no such address.
    /// </summary>
    public static string? ReadServer(string text, out string problem)
    {
        problem = "";
        if (!Uri.TryCreate(text, UriKind.Absolute, out var address))
        {
            address = null;
        }

        // Without a port the game would use port 80, at which no server listens unless its host wants that.
        var hasPort = address is { IsDefaultPort: false } || text.TrimEnd('/').EndsWith(":80", StringComparison.Ordinal);
        if (address is { Scheme: "http", UserInfo: "", PathAndQuery: "/", Fragment: "", HostNameType: not UriHostNameType.IPv6, Port: > 0 } && hasPort)
        {
            return address.GetLeftPart(UriPartial.Authority);
        }

        problem = address is { Scheme: "https" }
            ? "The connection to a server isn't encrypted, so its address begins with http:// instead of https://. In a network of strangers, use a VPN"
            : $"\"{text}\" can't be a server's address. Write it as its host sees it, such as http://192.168.1.5:7070";
        return null;
    }

    /// <summary>
    /// Returns the addresses under which other machines could reach this one; empty if the system doesn't tell them.
    /// </summary>
    private static IPAddress[] FindOwn()
    {
        try
        {
            return
            [
                .. NetworkInterface.GetAllNetworkInterfaces()
                    .Where(static network => network.OperationalStatus != OperationalStatus.Down)
                    .SelectMany(static network => network.GetIPProperties().UnicastAddresses)
                    .Select(static place => place.Address)
                    .Where(static address => address.AddressFamily == AddressFamily.InterNetwork && !IPAddress.IsLoopback(address)),
            ];
        }
        catch (NetworkInformationException)
        {
            return [];
        }
    }
}
