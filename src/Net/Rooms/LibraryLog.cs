using LiteNetLib;

namespace Kesh.Net.Rooms;

/// <summary>
/// Switches off the network library's log. The library would write a line to the console for each foreign packet, so
/// strangers could fill a server's log. It also reports everything important to its listeners.
/// </summary>
public sealed class LibraryLog : INetLogger
{
    private LibraryLog()
    {
    }

    public static void Silence() => NetDebug.Logger = new LibraryLog();

    public void WriteNet(NetLogLevel level, string str, params object[] args)
    {
    }
}
